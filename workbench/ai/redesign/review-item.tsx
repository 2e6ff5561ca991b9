/*
 * Draws one image of a run, with its reference picture beside the candidate on show, and offers to
 * adopt the candidate, keep the original or generate again. The picked candidate, the ticks and
 * the busy state come from the shared review, so the card itself knows only whether its comparison
 * is open. Both decisions are sent through review.act together with the item's id and revision.
 */
import { Alert, Button, Checkbox, Modal, Select, Tag } from "antd";
import { useState } from "react";
import type { RedesignItem, RedesignRun } from "../../../contracts/core/redesign";
import { chooseImage } from "../../core-api/redesign";
import { providerName } from "./connection-rules";
import { ENTRY_TEXTS } from "./instruction-rules";
import { Picture, type ShownPicture } from "./picture";
import {
  candidateUrl, choiceMark, hasOriginal, imageName, isAdoptable, isPending, issueTexts, productName, sourceUrl, verdictLine,
} from "./review-rules";
import { isActive, stateLabel } from "./state-labels";
import type { RunReview } from "./use-run-review";

interface Props {
  item: RedesignItem;
  /**
   * Supplies the entry for an item that has none of its own, and with it the label for the source
   * of the instruction.
   */
  run: RedesignRun;
  review: RunReview;
  onZoom: (picture: ShownPicture) => void;
  onRegenerate: () => void;
}

export function ReviewItem({ item, run, review, onZoom, onRegenerate }: Props) {
  // Belongs to this card, so a comparison closes when paging or a filter removes the card.
  const [comparing, setComparing] = useState(false);
  const { busy } = review;
  // Can be missing. Then there is no verdict and no list of issues, the comparison is disabled and
  // adopt does nothing.
  const candidate = review.candidateOf(item);
  const verdict = candidate && verdictLine(candidate);
  const issues = candidate ? issueTexts(candidate) : [];
  const service = providerName(candidate?.metadata?.provider);
  // Found by object identity, as with selectable below, so the review's lists must hold the same
  // item objects that the cards are given.
  const ticked = review.ticked.includes(item);
  // Needed for keeping the original and for comparing. A stale item rules out the first, yet it
  // can still be compared.
  const original = hasOriginal(item);
  // Goes along with either choice. It names the revision this card was drawn from, which lets the
  // Core notice a decision made on an outdated view: an image shown at revision 1 sends
  // expected_revision 1.
  const expected = { item_id: item.id, expected_revision: item.revision };

  // The tick method takes the whole new set of ids, so the other ticks must be passed along or
  // they would be cleared. With A and B ticked, unticking B sends [A], and ticking C sends [A, B,
  // C].
  const toggle = (on: boolean) => {
    // The item's own id is removed in both cases, so ticking an image that is already ticked can't
    // list it twice.
    const others = review.ticked.map(({ id }) => id).filter((id) => id !== item.id);
    review.tick(on ? [...others, item.id] : others);
  };
  // Sends the candidate's id because an item can hold several versions, and the one on show
  // needn't be the newest.
  const adopt = () =>
    candidate && review.act(() => chooseImage({ ...expected, choice: "candidate", candidate_id: candidate.id }), "已采用新图");
  // Needs no candidate id, and so also works for an image whose generation produced nothing, as
  // long as it has an original.
  const keepOriginal = () => review.act(() => chooseImage({ ...expected, choice: "original" }), "已确认使用原图");

  return (
    <article className={`air-review ${ticked ? "is-chosen" : ""}`}>
      <header>
        <div className="air-review-title">
          <span className="muted-text" title={productName(item)}>{productName(item)}</span>
          <strong>{imageName(item)}</strong>
          <span className="muted-text">
            {`${stateLabel(item.state)} · ${ENTRY_TEXTS[item.entry ?? run.entry] ?? "独立指令"}${service ? ` · 候选服务商：${service}` : ""}`}
          </span>
        </div>
        <Tag key={choiceMark(item)} color={item.choice && !item.stale ? "green" : "default"}>{choiceMark(item)}</Tag>
        <Checkbox
          disabled={busy || !review.selectable.includes(item)}
          checked={ticked}
          onChange={(event) => toggle(event.target.checked)}
        >
          {isPending(item) ? "批量选择" : "已处理或暂不可选"}
        </Checkbox>
      </header>
      <div className="air-review-pictures">
        <Picture url={sourceUrl(item)} title="原始参考图" onZoom={onZoom} />
        <Picture url={candidateUrl(candidate)} title="新候选图" onZoom={onZoom} />
        <div className="air-review-side">
          {item.candidates.length > 1 && (
            <div className="air-field">
              <span className="air-field-label">候选版本</span>
              <Select
                aria-label="候选版本"
                value={candidate?.id ?? null}
                options={item.candidates.map((one, index) => ({ value: one.id, label: `第 ${index + 1} 次 · ${stateLabel(one.verdict)}` }))}
                onChange={(id: string) => review.pickCandidate(item.id, id)}
              />
            </div>
          )}
          {verdict && (verdict.isWarning ? <Alert type="warning" showIcon title={verdict.text} /> : <p className="air-hint">{verdict.text}</p>)}
          {issues.length > 0 && <ul>{issues.map((text) => <li key={text}>{text}</li>)}</ul>}
          {item.error && <Alert type="warning" showIcon title={item.error} />}
          <div className="air-review-actions">
            <Button type="primary" disabled={busy || item.stale || !isAdoptable(candidate)} onClick={adopt}>采用新图</Button>
            <Button disabled={busy || item.stale || !original} onClick={keepOriginal}>确认使用原图</Button>
            <Button disabled={busy || isActive(item.state)} onClick={onRegenerate}>修改要求重新生成</Button>
            <Button disabled={!candidate || !original} onClick={() => setComparing(true)}>原图对比</Button>
          </div>
        </div>
      </div>
      {comparing && (
        <Modal
          open
          centered
          width={1120}
          title={`${imageName(item)} 对比预览`}
          footer={<Button onClick={() => setComparing(false)}>关闭</Button>}
          onCancel={() => setComparing(false)}
        >
          <div className="air-compare">
            <Picture url={sourceUrl(item)} title="初始图片" onZoom={onZoom} />
            <Picture url={candidateUrl(candidate)} title="新生成图" onZoom={onZoom} />
          </div>
        </Modal>
      )}
    </article>
  );
}
