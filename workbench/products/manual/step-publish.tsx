/*
 * Takes a draft from its list of unfinished steps through a server preview to publication. Whether
 * the editor holds a preview decides which of two screens appears: the checklist, whose button
 * makes one, or the preview with its figures, issues and confirmation. Both reach the actions
 * through usePublication and share the editor's busy flag, which disables their buttons during an
 * operation.
 */
import { Button } from "antd";
import type { ManualPreview } from "../../../contracts/core/manual-products";
import { SectionTitle } from "./controls";
import { REVIEW_STEP, steps } from "./draft-records";
import { useEditor } from "./use-draft-editor";
import { usePublication } from "./use-publication";

export function StepPublish() {
  // Clearing the preview in the editor is enough to bring the checklist back; no separate screen
  // state has to be reset.
  const { preview } = useEditor();
  return (
    <>
      <SectionTitle title="检查并发布" text="先检查必填资料，再核对本次实际提交的内容。" />
      {preview ? <Preview preview={preview} /> : <Checklist />}
    </>
  );
}

function Checklist() {
  const { busy, missing, stepIssues, goto } = useEditor();
  const { makePreview } = usePublication();
  return (
    <>
      <div className="mp-checklist">
        {steps.slice(0, REVIEW_STEP).map((label, index) => {
          // The editor builds one issue list for each step before REVIEW_STEP, the same bound as
          // the slice above, so the list exists. With 2 issues, step index 0 shows the number 1
          // and a count of 2; with none it shows a tick.
          const count = stepIssues[index]!.length;
          return (
            <button key={label} type="button" onClick={() => goto(index)}>
              <i className={count ? "todo" : "done"}>{count ? index + 1 : "✓"}</i>
              <b>{label}</b>
              <small>{count ? `${count} 项待补充` : "初步检查已完成"}</small>
              <span aria-hidden="true">›</span>
            </button>
          );
        })}
      </div>
      <div className="mp-submit">
        <p>{missing.length ? "补充未完成项后，即可生成发布预览。" : "资料已填写，点击按钮检查平台规则并生成预览。"}</p>
        <Button type="primary" disabled={busy} onClick={() => void makePreview()}>
          检查并生成发布预览
        </Button>
      </div>
    </>
  );
}

/**
 * Shows the form as the preview returned it, not the draft being edited, so the figures are those
 * of the last check.
 */
function Preview({ preview }: { preview: ManualPreview }) {
  const { busy, dirty, storeName, confirmed, setConfirmed } = useEditor();
  const { makePreview, publish } = usePublication();
  const { form, validation } = preview.draft;
  // Pictures get their platform address at the submission, which checks the fields once more.
  const issues = validation.issues.filter(({ field }) => !field.includes("shein_image_url"));
  // Judged on the filtered issues, so an error about a picture's platform address alone doesn't
  // block publishing. Issues of other levels are listed but don't block either.
  const isBlocked = issues.some(({ level }) => level === "error");
  // An absent image count shows a dash, while a count of 0 is shown as 0.
  const figures = [
    ["发布店铺", storeName],
    ["发布货号", form.supplier_code],
    ["规格", `${preview.skcs} SKC / ${preview.skus} SKU`],
    ["图片上传用途", `${preview.image_count ?? "—"} 项`],
  ];

  // Publishing needs four things at once: the tick, no running operation, no unsaved edits and no
  // blocking issue. The tick belongs to one preview: the editor's takePreview removes it whenever
  // a preview is set or cleared, so a new check has to be confirmed anew.
  return (
    <>
      <dl className="mp-figures">
        {figures.map(([caption, value]) => (
          <div key={caption}>
            <dt>{caption}</dt>
            <dd title={value}>{value}</dd>
          </div>
        ))}
      </dl>
      <p className="mp-notice">提交时上传图片，随后重新执行平台字段检查。</p>
      {issues.length > 0 && (
        <ul className="mp-issues">
          {issues.map(({ level, location, message }, index) => (
            <li key={index} className={level === "error" ? "is-error" : ""}>
              {`${location ? `${location}：` : ""}${message}`}
            </li>
          ))}
        </ul>
      )}
      <div className="mp-table-frame">
        <table className="mp-table">
          <thead>
            <tr>
              <th>颜色 / 规格</th>
              <th>发布价格</th>
              <th>库存</th>
              <th>货号</th>
            </tr>
          </thead>
          <tbody>
            {form.skc_list.flatMap(({ sku_list }) =>
              sku_list.map(({ supplier_sku, color, size, currency, price, stock }) => (
                <tr key={supplier_sku}>
                  <td>{`${color} / ${size}`}</td>
                  <td>{`${currency} ${price}`}</td>
                  <td>{stock}</td>
                  <td>{supplier_sku}</td>
                </tr>
              )),
            )}
          </tbody>
        </table>
      </div>
      <div className="mp-submit">
        <label>
          <input type="checkbox" className="row-tick" checked={confirmed} onChange={({ target }) => setConfirmed(target.checked)} />
          我已核对店铺、资料、图片、价格和库存，确认提交。
        </label>
        <Button disabled={busy} onClick={() => void makePreview()}>
          重新检查
        </Button>
        <Button type="primary" disabled={!confirmed || busy || dirty || isBlocked} onClick={() => void publish()}>
          确认发布到该店铺
        </Button>
      </div>
    </>
  );
}
