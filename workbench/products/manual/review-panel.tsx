/*
 * Sums up how far the draft is and links to what is still open. It counts the steps without
 * issues, lists the steps before the review with their number of open issues, and shows the
 * messages themselves while `showMissing` is on. That flag belongs to the editor's view, so the
 * same switch also marks missing fields in the tables.
 */
import { REVIEW_STEP, steps } from "./draft-records";
import { useEditor } from "./use-draft-editor";

/**
 * With six open issues, four become links and the line below them says 另有 2 项.
 */
const SHOWN_ISSUES = 4;

export function ReviewPanel() {
  const { draft, data, skuCount, stepIssues, view, show, goto } = useEditor();
  // Each ready step adds 25% to the bar, so three ready steps fill 75% and four fill it.
  const readyCount = stepIssues.filter((issues) => !issues.length).length;
  const facts = [
    ["颜色 / 款式", data.skcs.length],
    ["商品规格", skuCount],
    ["素材图片", draft.assets.length],
  ];
  return (
    <aside className="mp-review">
      <header>
        <b>资料准备进度</b>
        <span>{`${readyCount} / ${REVIEW_STEP}`}</span>
      </header>
      <div className="mp-progress">
        <i style={{ width: `${readyCount * 25}%` }} />
      </div>
      <dl>
        {facts.map(([caption, value]) => (
          <div key={caption}>
            <dt>{caption}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
      {steps.slice(0, REVIEW_STEP).map((label, index) => {
        // `stepIssues` has to hold a list, if an empty one, for each step before the review.
        const issues = stepIssues[index]!;
        return (
          <div key={label}>
            <button type="button" className="mp-review-step" onClick={() => goto(index)}>
              <span>{label}</span>
              <small className={issues.length ? "is-open" : "is-done"}>{issues.length ? `待补 ${issues.length}` : "✓ 已就绪"}</small>
            </button>
            {view.showMissing &&
              issues.slice(0, SHOWN_ISSUES).map(({ message, field }) => (
                <button key={`${field} ${message}`} type="button" className="mp-link" onClick={() => goto(index, field)}>
                  {message}
                </button>
              ))}
            {view.showMissing && issues.length > SHOWN_ISSUES && (
              <p className="mp-more">{`另有 ${issues.length - SHOWN_ISSUES} 项，进入该步骤查看`}</p>
            )}
          </div>
        );
      })}
      <button type="button" className="mp-toggle" aria-expanded={view.showMissing} onClick={() => show({ showMissing: !view.showMissing })}>
        {view.showMissing ? "收起未完成项" : "查看未完成项"}
      </button>
      <p>草稿自动保存。已发布记录保留当时的资料快照。</p>
    </aside>
  );
}
