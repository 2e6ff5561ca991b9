/*
 * Lists what a batch left out and what became of the plans that were submitted. The parent owns
 * both lists and the lock; a click on a record's button hands that record back through
 * `onReconcile` to look its outcome up. Empty lists draw no card.
 */
import { Button } from "antd";
import { StateTag } from "./negotiation-state-tag";
import type { SkippedNegotiation } from "../rules/price-negotiation-assistant-model";
import type { NegotiationResult } from "../rules/price-negotiation-model";

export function SkippedNegotiations({ skipped }: { skipped: readonly SkippedNegotiation[] }) {
  if (skipped.length === 0) return null;
  return (
    <section className="table-page-card negotiation-log">
      <h3>本批跳过（{skipped.length}）</h3>
      <p className="order-hint">以下商品未提交报价。补齐后单独选择处理；已成功的商品无需重做。</p>
      <SkippedList skipped={skipped} />
    </section>
  );
}

export function SkippedList({ skipped }: { skipped: readonly SkippedNegotiation[] }) {
  return (
    <ul className="negotiation-skipped">
      {skipped.map(({ credential_id, store_name, discuss_sn, reason }) => (
        <li key={`${credential_id}/${discuss_sn}`}>
          {store_name} · {discuss_sn}：{reason}
        </li>
      ))}
    </ul>
  );
}

interface Props {
  records: readonly NegotiationResult[];
  storeName: (credentialId: string) => string;
  locked: boolean;
  /**
   * Takes the whole record, not an attempt id, because a submission whose answer was lost has an
   * empty one and must be traced by its plan and order.
   */
  onReconcile: (record: NegotiationResult) => void;
}

/**
 * The lookup button appears for a record with an attempt, or in state "unknown" without one. A
 * "stale" or "not_sent" record without an attempt gets only the explanation.
 */
export function NegotiationRecords({ records, storeName, locked, onReconcile }: Props) {
  if (records.length === 0) return null;
  return (
    <section className="table-page-card negotiation-log">
      <h3>本次操作记录</h3>
      <ul className="negotiation-records">
        {records.map((record) => (
          <li key={record.plan_id || record.attempt_id}>
            <strong>
              {storeName(record.credential_id)} · {record.discuss_sn || record.plan_id}
            </strong>
            <StateTag state={record.state} unknown="状态未核实" />
            <span>{record.message}</span>
            {!record.attempt_id && <small>{withoutAttempt(record)}</small>}
            {(record.attempt_id || record.state === "unknown") && (
              <Button size="small" disabled={locked} onClick={() => onReconcile(record)}>
                查询处理结果
              </Button>
            )}
          </li>
        ))}
      </ul>
    </section>
  );
}

/**
 * Called only for records without an attempt id. Just "stale" and "not_sent" may say that nothing
 * was sent; any other state must warn against sending the plan again, since it may have arrived.
 */
const withoutAttempt = ({ state }: NegotiationResult): string =>
  state === "stale" || state === "not_sent"
    ? "本次确定未发送；请重新准备并审核新的计划。"
    : "请求回执缺失，请刷新列表并在详情中核对共享操作记录，不能重发原计划。";
