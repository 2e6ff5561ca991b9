/*
 * Guides the seller through a submission whose result is unknown. The seller can confirm the
 * success by hand, ask the Core to check for a receipt, or load the original request and pass it
 * to the review dialog. Every action runs through one wrapper around the guarded operation, so
 * they share the busy state and the error box. After each wait an action asks whether it is still
 * current before it touches the screen. A confirmation or an accepted receipt also calls
 * onChanged, so that the parent can refresh the draft.
 */
import { App, Button } from "antd";
import { useRef, useState } from "react";
import type { PublicationOutcome, PublishDraft } from "../../../contracts/core/publication";
import {
  checkOutcome,
  confirmPublished,
  getManualConfirmation,
  getOutcomeReading,
  type ManualConfirmation,
  type OutcomeReading,
} from "./publication-outcome-api";
import { formatDateTime } from "../../shared/date-time";
import { errorMessageOr } from "../../shared/requests/error-message";
import { confirmWith } from "../../shared/page/confirm-with";
import { ErrorBox } from "../../shared/page/error-box";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import type { ReviewBundle } from "./original-publish-review";
import { OriginalPublishReviewButton } from "./original-publish-review-ui";
import "./publication-outcome-panel.css";

interface Props {
  draft: PublishDraft;
  /** Waited for after the draft's outcome has been settled. */
  onChanged?: () => unknown;
}

/** What to do about a submission whose result is unknown. It is never sent again from here. */
export function PublicationOutcomePanel({ draft, onChanged }: Props) {
  const outcome = draft.form?._publication_outcome;
  if (!outcome) return null;
  // Another draft starts with a panel of its own, and answers meant for the former one find nobody.
  return <OutcomePanel key={draft.id} draftId={draft.id} title={draft.form?.title} outcome={outcome} onChanged={onChanged} />;
}

interface PanelProps {
  draftId: string;
  title: string | undefined;
  outcome: PublicationOutcome;
  onChanged: Props["onChanged"];
}

function OutcomePanel({ draftId, title, outcome, onChanged }: PanelProps) {
  const { message, modal } = App.useApp();
  const { busy, run } = useGuardedOperation();
  // A ref, since nothing rendered depends on it; the values are copied into the question when it
  // opens.
  const snapshot = useRef<ManualConfirmation>(undefined);
  // Lets the panel switch to its confirmed form at once, without waiting for a draft whose outcome
  // says manual_confirmed.
  const [confirmed, setConfirmed] = useState(false);
  const [reading, setReading] = useState<OutcomeReading>();
  const [checked, setChecked] = useState<"accepted" | "unknown">();
  const [error, setError] = useState("");

  // Clears the previous error, runs the action and shows its failure, unless the operation is no
  // longer current by then. Actions can simply throw.
  const act = (action: (isCurrent: () => boolean) => Promise<void>) =>
    run(async (isCurrent) => {
      setError("");
      try {
        await action(isCurrent);
      } catch (failure) {
        if (isCurrent()) setError(errorMessageOr(failure, "操作失败，请重试"));
      }
    });

  const confirmByHand = () =>
    act(async (isCurrent) => {
      // Read on the first press and reused when the seller cancels and asks again. A failed read
      // stores nothing, so the next press tries again.
      snapshot.current ??= await getManualConfirmation(draftId);
      if (!isCurrent()) return;
      const { group_count, fingerprint } = snapshot.current;
      // With a count of 3 the question speaks of all 3 colour groups; with 0 or 1 the phrase is
      // left out.
      const groups = group_count > 1 ? `的全部 ${group_count} 个颜色分组` : "";
      confirmWith(modal, {
        title: "确认这条商品已发布成功？",
        subject: title,
        content: `请确认已在 SHEIN 商家后台看到本条商品${groups}。只更新本机显示为“发布成功（人工确认）”，不重新发品、不改价格；原始报错保留，核价与上架状态以平台为准。`,
        okText: "已确认发布成功",
        okButtonProps: { danger: true },
        cancelText: "取消",
        // Opening the question ends the first operation, so agreeing starts a second one with its
        // own currency check. The fingerprint is the one read for this question, which ties the
        // confirmation to what the seller saw.
        onOk: () => act((stillCurrent) => record(fingerprint, stillCurrent)),
      });
    });

  // The confirmed state is set before onChanged is awaited, so a slow refresh by the parent does
  // not hold back the result.
  const record = async (fingerprint: string, isCurrent: () => boolean) => {
    await confirmPublished(draftId, fingerprint);
    if (!isCurrent()) return;
    message.success("已记录发布成功（人工确认）");
    setConfirmed(true);
    await onChanged?.();
  };

  // Does not wrap itself in act, because check calls it inside an operation that is already
  // running; the button adds the wrapper.
  const read = async (isCurrent: () => boolean) => {
    const answer = await getOutcomeReading(draftId);
    if (isCurrent()) setReading(answer);
  };

  // Loads the request data after either result, so the evidence below is filled in without a
  // second press. When the receipt was accepted, the parent is refreshed first.
  const check = () =>
    act(async (isCurrent) => {
      const { state } = await checkOutcome(draftId);
      if (!isCurrent()) return;
      setChecked(state);
      if (state === "accepted") {
        message.success("已恢复原请求成功回执；核价和上架仍需分别核对");
        await onChanged?.();
      }
      await read(isCurrent);
    });

  // The local flag covers the moment right after confirming, the outcome's state a draft that was
  // confirmed earlier.
  if (confirmed || outcome.state === "manual_confirmed") {
    return (
      <section className="publication-outcome is-confirmed" aria-label="发布成功（人工确认）">
        <h4>发布成功（人工确认）</h4>
        <p>已记录你的确认，不会重新发送商品。原始报错和回执保持不变，平台核价、审核与上架仍须分别查看。</p>
        {outcome.confirmed_at && <p>确认时间：{formatDateTime(outcome.confirmed_at)}</p>}
      </section>
    );
  }

  // The kept original wins over the candidate. It only needs its field names changed for the
  // review dialog, while a candidate already has the right shape; with neither, the dialog's
  // button is not shown.
  const original = reading?.original;
  const bundle: ReviewBundle | undefined = original
    ? { requestId: original.request_id, storeId: original.store_id, payload: original.payload }
    : reading?.candidate;
  return (
    <section className="publication-outcome" aria-label="原发布结果核对">
      <h4>提交结果待核对 · 禁止重复发送</h4>
      {outcome.message && <p>{outcome.message}</p>}
      <div>
        <Button type="primary" loading={busy} onClick={() => void confirmByHand()}>
          已确认发布成功
        </Button>
      </div>
      <ErrorBox message={error} />
      <details>
        <summary>高级核对与原始资料（可选）</summary>
        <div className="publication-outcome-evidence">
          <div className="publication-outcome-actions">
            <Button disabled={busy} onClick={() => void check()}>
              核对原请求结果
            </Button>
            <Button disabled={busy} onClick={() => void act(read)}>
              读取原请求资料
            </Button>
          </div>
          {checked === "unknown" && (
            <p>尚未取得可验证的成功回执。查询不到不等于发布失败；可以核对平台商品并交管理员复核。</p>
          )}
          {reading && !original && (
            <p>这是旧版历史记录，没有独立保存的原始回执。候选请求资料须由服务端核对摘要，不能仅凭平台有商品就改为成功。</p>
          )}
          {original && (
            <p>
              原请求编号：<code>{original.request_id}</code>
            </p>
          )}
          {bundle && (
            <div>
              <OriginalPublishReviewButton disabled={busy} initialBundle={bundle} />
            </div>
          )}
          {outcome.child_draft_ids?.length ? <p>请分别核对颜色分组：{outcome.child_draft_ids.join("、")}</p> : null}
        </div>
      </details>
    </section>
  );
}
