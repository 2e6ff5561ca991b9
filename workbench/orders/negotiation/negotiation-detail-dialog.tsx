/*
 * Shows one order in a dialog: its SKU prices, an operation already recorded for it, and the
 * actions still open. The detail hook owns the row, the loading flag and the error, and the page's
 * callbacks pass through to the inner component unchanged. A recorded operation is first reshaped
 * into a result record, so that it can be reconciled in the same way as one from this page.
 */
import { Button } from "antd";
import type { NegotiationRow } from "../../../contracts/core/price-negotiation";
import { bringIntoView } from "../../shared/document/bring-into-view";
import { LockedModal } from "../../shared/page/locked-modal";
import { ErrorState, LoadingState } from "../../shared/page/state-view";
import { SkuTable } from "./submit/negotiation-price-cells";
import { stateNames, statusNames, typeNames } from "./rules/negotiation-texts";
import { canOperate, canRequote, type NegotiationResult } from "./rules/price-negotiation-model";
import type { useNegotiationDetail } from "./use-negotiation-detail";

interface Props {
  detail: ReturnType<typeof useNegotiationDetail>;
  /** It makes room for the dialogs that follow from it. */
  hidden: boolean;
  /**
   * The page keeps its own message back while this dialog is in sight, so the error has to appear
   * here. The paragraph is keyed by its text: a different message mounts a new element, and the
   * ref scrolls to it again.
   */
  pageError: string;
  /**
   * Stops the actions and marks the dialog as busy while the page has an operation, a plan or
   * another dialog open.
   */
  locked: boolean;
  /**
   * Asked by store and not by order: one result still in doubt closes the actions on the store's
   * other orders too.
   */
  isUnresolved: (credentialId: string) => boolean;
  onAccept: (row: NegotiationRow) => void;
  onRequote: (row: NegotiationRow) => void;
  onReject: (row: NegotiationRow) => void;
  /**
   * Records built here have an empty plan id, so the receiver has to work from the attempt id.
   */
  onReconcile: (record: NegotiationResult) => void;
}

export function NegotiationDetailDialog({ detail, hidden, pageError, locked, ...actions }: Props) {
  // The two are independent, so a row already at hand stays visible while loading goes on.
  const { row, loading } = detail;
  return (
    <LockedModal
      open={detail.isOpen && !hidden}
      width={920}
      className="order-dialog"
      title="议价单详情"
      mask={{ closable: true }}
      busy={locked}
      cancelText="关闭详情"
      onCancel={detail.close}
      footer={(_, { CancelBtn }) => <CancelBtn />}
    >
      {loading && <LoadingState text="正在读取该店铺的议价单…" />}
      {detail.error && <ErrorState message={detail.error} onRetry={detail.retry} />}
      {pageError && (
        <p key={pageError} ref={bringIntoView} className="order-problem" role="alert">
          {pageError}
        </p>
      )}
      {row && <Detail row={row} locked={locked} {...actions} />}
    </LockedModal>
  );
}

/**
 * Taken from the dialog's props, so an added callback reaches the inner component through the
 * spread without a second declaration.
 */
type DetailProps = Omit<Props, "detail" | "hidden" | "pageError"> & { row: NegotiationRow };

function Detail({ row, locked, isUnresolved, onAccept, onRequote, onReject, onReconcile }: DetailProps) {
  // Without an operation the box is left out, and without an attempt id it has no button, as there
  // is nothing to reconcile by.
  const { operation } = row;
  // A type that has no text in typeNames is shown read-only. If any of the three conditions fails,
  // the note takes the place of the buttons. A requote must pass canRequote as well, so that
  // button can be disabled while the other two work.
  const isOpenToSeller = canOperate(row) && !isUnresolved(row.credential_id) && row.type in typeNames;
  return (
    <div className="negotiation-detail">
      <header>
        <h3>{row.title || "商品标题未返回"}</h3>
        <span>
          {row.store_name || row.credential_id} · {row.discuss_sn} · {statusNames[row.status] ?? "未知平台状态"}
        </span>
        <small>
          平台 SKC {row.skc_name || "—"} · 当前轮次 {row.serial_number ?? "—"} · 剩余议价次数 {row.appeal_count ?? "—"}
        </small>
      </header>
      <SkuTable skus={row.skus} />
      {operation && (
        <div className="order-warning negotiation-operation">
          <strong>{stateNames[operation.state] ?? "共享操作状态待核实"}</strong>
          <span>{operation.message}</span>
          {operation.attempt_id && (
            <Button size="small" disabled={locked} onClick={() => onReconcile(sharedRecord(row, operation))}>
              核对共享处理结果
            </Button>
          )}
        </div>
      )}
      {isOpenToSeller ? (
        <div className="negotiation-detail-actions">
          <Button type="primary" disabled={locked} onClick={() => onAccept(row)}>
            同意建议价
          </Button>
          <Button disabled={locked || !canRequote(row)} onClick={() => onRequote(row)}>
            按采集价重新报价
          </Button>
          <Button danger disabled={locked} onClick={() => onReject(row)}>
            拒绝并放弃上架
          </Button>
        </div>
      ) : (
        <p className="order-warning">该单尚不能处理：请核对官方状态、类型及该店未决提交结果。仅可查看，不会自动重发。</p>
      )}
    </div>
  );
}

/** An operation that may have been started elsewhere: its plan and round are not known here. */
const sharedRecord = (row: NegotiationRow, { state, attempt_id, message }: NonNullable<NegotiationRow["operation"]>): NegotiationResult => ({
  credential_id: row.credential_id,
  discuss_sn: row.discuss_sn,
  plan_id: "",
  attempt_id,
  state: state === "processing" ? "unknown" : state,
  message,
});
