/*
 * Shows a batch's progress, the buttons that steer it and one page of its items. It keeps no
 * state: `busy`, the item offset and `steer` come from the hook that the dialog uses. Stopping and
 * resuming go through a question first and then hand the matching request to `steer`. Numbers and
 * labels are worked out by the helpers of the batch view, so the parts here only arrange them.
 */
import { App, Button } from "antd";
import type { PublicationBatch, PublicationBatchItem } from "../../../contracts/core/publication";
import { confirmWith } from "../../shared/page/confirm-with";
import { withoutCode } from "../../shared/requests/without-code";
import { resumePublicationBatch, stopPublicationBatch } from "./publication-batches-api";
import { CountedProgress } from "./counted-progress";
import { batchCaption, batchItemView, batchSummary, handledItems, isResumable } from "./publication-batch-view";
import { BATCH_ITEMS, type usePublicationBatches } from "./use-publication-batches";

/**
 * The state must come from the same hook call that supplied the batch; otherwise offset and
 * steering would concern another selection.
 */
interface Props {
  batch: PublicationBatch;
  state: ReturnType<typeof usePublicationBatches>;
}

/** Progress, steering and one page of the items of a batch. */
export function PublicationBatchDetail({ batch, state }: Props) {
  const { modal } = App.useApp();
  // `busy` locks stop, resume and refresh alike, so that no second one starts while one is under
  // way. Paging stays open.
  const { busy, itemOffset, setItemOffset, steer } = state;

  const askToStop = () =>
    confirmWith(modal, {
      title: "停止后续发布？",
      subject: batchCaption(batch),
      content: "仅停止尚未开始准备的商品，正在发布的任务继续。",
      // The request function itself is passed, not called: `steer` gets it once the question is
      // confirmed.
      onOk: () => steer(stopPublicationBatch),
    });
  const askToResume = () =>
    confirmWith(modal, {
      title: "继续未完成的商品？",
      subject: batchCaption(batch),
      content: "重新检查本批未完成项。已成功或仍在发布的商品不会重复发送；待核对商品须先确认结果。",
      okText: "确认继续",
      onOk: () => steer(resumePublicationBatch),
    });

  // Stopping needs queued items; missing counts disable it just as zero does. The pager appears
  // when the total exceeds one page. With 21 items at 20 to a page, offset 20 reads 20 / 20 + 1 =
  // 2 of ceil(21 / 20) = 2, and next is disabled because 20 + 20 reaches the total.
  return (
    <>
      <BatchProgress batch={batch} />
      <div className="publication-actions">
        <Button disabled={busy || !batch.counts?.queued} onClick={askToStop}>
          停止后续
        </Button>
        {isResumable(batch) && (
          <Button type="primary" disabled={busy} onClick={askToResume}>
            继续未完成
          </Button>
        )}
        <Button disabled={busy} onClick={state.refresh}>
          刷新
        </Button>
      </div>
      <ul className="publication-items">
        {batch.items.map((item) => (
          <BatchItem key={item.id} item={item} />
        ))}
      </ul>
      {batch.total > BATCH_ITEMS && (
        <nav className="publication-pages" aria-label="商品分页">
          <Button disabled={itemOffset === 0} onClick={() => setItemOffset(Math.max(0, itemOffset - BATCH_ITEMS))}>
            上一页
          </Button>
          <span>
            {itemOffset / BATCH_ITEMS + 1} / {Math.ceil(batch.total / BATCH_ITEMS)}
          </span>
          <Button disabled={itemOffset + BATCH_ITEMS >= batch.total} onClick={() => setItemOffset(itemOffset + BATCH_ITEMS)}>
            下一页
          </Button>
        </nav>
      )}
    </>
  );
}

function BatchProgress({ batch }: { batch: PublicationBatch }) {
  const summary = batchSummary(batch);
  const handled = handledItems(summary);
  // Items under review count as waiting in the tiles, so the first remark below says how many of
  // them there are.
  const tiles = [
    ["success", "成功", summary.success],
    ["failed", "失败", summary.failed],
    ["running", "进行中", summary.running],
    ["waiting", "待处理", summary.waiting + summary.review],
  ] as const;
  // A count of zero yields false and is filtered out. With 2 in review and 21 stopped, two remarks
  // are joined; with none the paragraph is left out.
  const remarks = [
    summary.review > 0 && `其中 ${summary.review} 项待核对`,
    summary.stopped > 0 && `已停止 ${summary.stopped} 项`,
    summary.skipped > 0 && `已跳过 ${summary.skipped} 项`,
  ].filter(Boolean);

  return (
    <section className="publication-progress" aria-label="发布执行进度">
      <header>
        <strong>共 {batch.total} 项</strong>
        <span>已处理 {handled} 项</span>
      </header>
      <CountedProgress label="本批处理进度" value={handled} total={batch.total} />
      <dl>
        {tiles.map(([kind, label, count]) => (
          <div key={kind} className={kind}>
            <dt>{label}</dt>
            <dd>{count}</dd>
          </div>
        ))}
      </dl>
      {remarks.length > 0 && <p>{remarks.join("，")}</p>}
    </section>
  );
}

/**
 * The kinds whose reason can be unfolded. A waiting item may have one too, such as its phase, but
 * it isn't shown.
 */
const EXPLAINED = ["failed", "review", "skipped"];

function BatchItem({ item }: { item: PublicationBatchItem }) {
  // `kind` is used twice: it decides whether the reason can be opened, and it is the class that
  // styles the label.
  const { kind, label, reason } = batchItemView(item);
  return (
    <li>
      <div className="publication-item-text">
        <strong title={item.title}>{item.title}</strong>
        <span className="muted-text">{item.store_name}</span>
        {reason && EXPLAINED.includes(kind) && (
          <details>
            <summary>查看原因</summary>
            <p>{withoutCode(reason)}</p>
            {kind === "review" && <p>请在发布记录中核对后处理。</p>}
          </details>
        )}
      </div>
      <span className={`publication-status ${kind}`}>{label}</span>
    </li>
  );
}
