/*
 * Turns a capability snapshot into DOM nodes for the dialog's body, without requests or state of
 * its own. Summary cards come first, then a line of detail for each quota that was read, then one
 * section for features and one for probes. Status codes pass through the label tables to become
 * text, and some also serve as CSS classes that colour their tags.
 */
import type { QuotaReading, StoreCapabilitySnapshot } from "../../../contracts/core/stores";
import { businessModeText } from "../../shared/business-mode";
import { formatDateTime } from "../../shared/date-time";
import { makeElement as make } from "../../shared/document/make-element";
import { quotaText } from "../quota-reading";

/**
 * The outer keys name the kind of status, since one code can read differently by kind: "pending"
 * is a permission under review, yet "unknown" stands in two tables.
 */
const LABELS = {
  permission: { subscribed: "已订阅", pending: "审核中", not_subscribed: "未订阅", under_review: "应用审核中", unknown: "未知" },
  integration: { ready: "已接入", not_integrated: "待开发" },
  availability: { available: "可用", limited: "受限", blocked: "不可用", pending: "审核中", unknown: "未知" },
  probe: { cached: "缓存", succeeded: "成功", failed: "失败", skipped: "已跳过" },
} as const satisfies Record<string, Record<string, string>>;

/** A value that this version does not know yet is shown as it comes. */
const labelOf = (table: keyof typeof LABELS, value: string): string => (LABELS[table] as Record<string, string>)[value] ?? value;

/**
 * A missing or empty mode falls back to "未知", an unfamiliar one to its own code.
 */
export const modeLabel = (mode: string | undefined): string => businessModeText(mode, mode || "未知");

/**
 * Returns a flat list that the caller puts in place of the old content. A warehouse count of 0
 * shows as "0"; only null or undefined reads as not returned.
 */
export function renderSnapshot(snapshot: StoreCapabilitySnapshot): Node[] {
  const { product, shelf } = snapshot.quota_readings;
  return [
    make(
      "div",
      { className: "ai-cap-summary" },
      summaryCard("业务模式", modeLabel(snapshot.business_mode)),
      summaryCard("授权与服务", snapshot.service_available ? "已授权 · 可用" : `${snapshot.authorization_status || "未知"} · 不可用`),
      summaryCard("站点与币种", `${snapshot.market_code || "-"} · ${snapshot.site_currency || "-"}`),
      summaryCard("发品额度 · 剩余 / 总额", quotaText(product)),
      summaryCard("在架额度 · 剩余 / 总额", quotaText(shelf)),
      summaryCard("仓库数量", String(snapshot.warehouse_count ?? "未返回 / 未探测")),
    ),
    ...quotaDetail("发品额度", product),
    ...quotaDetail("在架额度", shelf),
    section(
      "功能能力",
      "ai-cap-feature",
      snapshot.features.map(({ label, availability, permission_status, integration_status, reason }) => [
        label,
        [tag(labelOf("availability", availability), availability), tag(labelOf("permission", permission_status)), tag(labelOf("integration", integration_status))],
        reason,
      ]),
    ),
    section(
      "只读探测",
      "ai-cap-feature ai-cap-probes",
      snapshot.probes.map(({ label, status, detail }) => [label, [tag(labelOf("probe", status), status)], detail]),
    ),
  ];
}

const summaryCard = (caption: string, value: string) =>
  make("div", { className: "ai-cap-card" }, make("small", {}, caption), make("strong", {}, value));

/**
 * The kind is the raw status, which the stylesheet matches: "blocked" gives "ai-cap-tag blocked"
 * in the danger colours. Without a kind, or with one that has no rule such as "skipped", the tag
 * stays neutral.
 */
const tag = (text: string, kind = "") => make("span", { className: `ai-cap-tag ${kind}`.trim() }, text);

/**
 * Gives a list so that the caller can spread it: a quota without a reading adds no node at all.
 */
function quotaDetail(label: string, reading: QuotaReading | undefined): Node[] {
  if (!reading) return [];
  const time = reading.data_at ? ` · 数据时间 ${formatDateTime(reading.data_at)}` : "";
  return [make("small", { className: "ai-cap-reason" }, `${label}：${reading.detail || "暂无说明"}${time}`)];
}

/**
 * Both sections share this card layout. Without cards the heading still stands above an empty
 * grid, and an empty text shows as "-".
 */
function section(title: string, className: string, cards: [label: string, tags: Node[], text: string][]): Node {
  const made = cards.map(([label, tags, text]) =>
    make(
      "div",
      { className },
      make("div", { className: "ai-cap-feature-head" }, make("strong", {}, label), ...tags),
      make("p", { className: "ai-cap-reason" }, text || "-"),
    ),
  );
  return make("section", { className: "ai-cap-section" }, make("h3", {}, title), make("div", { className: "ai-cap-grid" }, ...made));
}
