import type { PublicationRecordRow } from "./publication-record-model";

const BADGES: Readonly<Record<string, { text: string; kind: string }>> = {
  SHEIN: { text: "S", kind: "shein" },
  TEMU: { text: "T", kind: "temu" },
  "1688": { text: "8", kind: "alibaba" },
  AMAZON: { text: "a", kind: "amazon" },
  LOCAL: { text: "L", kind: "local" },
};
const OTHER_BADGE = { text: "·", kind: "other" };

const SHEIN_HOST = /^([a-z0-9-]+\.)*shein\.(com|com\.mx|co\.uk|[a-z]{2})$/;
const TEMU_HOST = /^([a-z0-9-]+\.)*temu\.com$/;

/** Where the product was collected: as recorded, else by the address of its source page. */
export function sourcePlatformOf(row: PublicationRecordRow): string {
  const parts = [row.record, row.kind === "sku" ? row.sku : undefined, row.kind === "opportunity" ? undefined : row.draft];
  const platform = parts.map((part) => part?.source_platform?.trim()).find(Boolean);
  if (platform) return platform.toUpperCase();
  const address = parts.map((part) => part?.source_url).find(Boolean) ?? "";
  if (!URL.canParse(address)) return "";
  const { hostname } = new URL(address);
  if (TEMU_HOST.test(hostname)) return "TEMU";
  return SHEIN_HOST.test(hostname) ? "SHEIN" : "";
}

export function publicationSourceBadge(row: PublicationRecordRow) {
  const platform = sourcePlatformOf(row);
  const { text, kind } = Object.hasOwn(BADGES, platform) ? BADGES[platform]! : OTHER_BADGE;
  const label = `采集来源：${platform || "未记录"}`;
  return (
    <span className={`marvik-source-badge marvik-source-${kind}`} style={{ marginRight: 6 }} role="img" title={label} aria-label={label}>
      {text}
    </span>
  );
}
