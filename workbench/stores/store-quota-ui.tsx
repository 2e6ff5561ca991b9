/*
 * Shows the product and shelf quotas of stores and offers a button to read them afresh. The
 * provider runs the quota hook once for the stores it is given and shares the result through a
 * context, so the cells and the button beneath it agree on readings, progress and errors.
 */
import { App, Button } from "antd";
import { createContext, useContext, type ReactNode } from "react";
import type { QuotaReading } from "../../contracts/core/stores";
import { formatDateTime } from "../shared/date-time";
import { hasFailed, quotaText } from "./quota-reading";
import { useStoreQuotas, type QuotaStore } from "./use-store-quotas";
import "./store-quota.css";

/**
 * Without a provider above, a cell stays at its loading text and a refresh resolves to "", which
 * counts as no failure.
 */
const QuotaContext = createContext<ReturnType<typeof useStoreQuotas>>({
  items: new Map(),
  pending: "",
  busy: false,
  error: "",
  refresh: async () => "",
});

export function StoreQuotaProvider({ stores, children }: { stores: readonly QuotaStore[]; children: ReactNode }) {
  return <QuotaContext value={useStoreQuotas(stores)}>{children}</QuotaContext>;
}

export function StoreQuotaCell({ store, kind }: { store: { id: string }; kind: "product" | "shelf" }) {
  const { items, pending, error } = useContext(QuotaContext);
  // No reading means either still loading or failed, and the shared error decides which text is
  // shown. The used figure needs a valid reading with a finite number, so 0 is shown but an absent
  // value is not.
  const reading = items.get(store.id)?.readings[kind];
  return (
    <div className="sq-cell" data-quota-kind={kind} title={reading?.detail || error || "正在读取额度"}>
      <strong className={`is-${quotaTone(reading)}`}>{reading ? quotaText(reading) : error ? "额度读取失败" : "读取额度中…"}</strong>
      <small>{pending === store.id ? "正在只读探测…" : quotaOrigin(reading)}</small>
      {reading?.valid && Number.isFinite(reading.used) && <small>{quotaUse(reading)}</small>}
    </div>
  );
}

const localTime = (time: string | undefined) => formatDateTime(time, "");

function quotaTone(reading: QuotaReading | undefined): "failed" | "unlimited" | "used-up" | "normal" {
  // Failure is tested first: a failed reading with 0 remaining is marked failed, not used up. A
  // missing reading falls through to normal.
  if (reading && hasFailed(reading)) return "failed";
  if (reading?.unlimited) return "unlimited";
  return reading?.remaining === 0 ? "used-up" : "normal";
}

function quotaOrigin(reading: QuotaReading | undefined): string {
  if (reading?.status === "unavailable") return "店铺不可探测";
  if (reading?.status === "missing") return "本次接口未返回";
  if (reading?.status === "failed") return "本次读取失败";
  if (reading?.status === "not_probed") return "尚未探测";
  return reading?.data_at ? `${reading.cached ? "缓存" : "探测"} · ${localTime(reading.data_at)}` : "数据时间未知";
}

function quotaUse(reading: QuotaReading): string {
  // A failed reading can still carry figures, so the time they date from is added to keep them
  // from passing for current ones.
  const earlier = hasFailed(reading) && reading.data_at ? ` · 上次成功 ${localTime(reading.data_at)}` : "";
  return `已用额度 ${reading.used}${earlier}`;
}

export function RefreshStoreQuotasButton() {
  const { message } = App.useApp();
  const { busy, error, refresh } = useContext(QuotaContext);
  const refreshAll = async () => {
    // The refresh reports failure by its resolved text, so no catch is needed here; of several
    // failures the last is told.
    const failure = await refresh();
    if (failure) message.error(failure);
  };
  return (
    <Button
      className="sq-refresh"
      loading={busy}
      title={error || "从 SHEIN 只读刷新当前列表店铺的发品与在架额度"}
      onClick={() => void refreshAll()}
    >
      {busy ? "探测额度中" : "刷新额度"}
    </Button>
  );
}
