import type { HeatCleanupImage, HeatCleanupRow } from "../../../contracts/core/heat-cleanup";
import { QUOTA_REFUSAL, UNVERIFIED_LIMITS, type SteeringRow } from "../heat-cleanup-queue";

export interface CleanupRow extends HeatCleanupRow {
  /** Ticked pictures, in the order of ticking. */
  selected: Set<string>;
  /** To be submitted. */
  use: boolean;
  correctionSelected: boolean;
  correctionError: string;
  /** The button of the row that was pressed once and waits for the second time. */
  armed: "replan" | "retry" | undefined;
}

export interface CleanupProduct {
  spu_name: string;
  title?: string;
  items: CleanupRow[];
  /** Why its pictures could not be read. */
  error?: string;
}

export interface HeatCleanupGroup {
  product: CleanupProduct;
  rows: CleanupRow[];
}

/** Square pictures and colour blocks cannot lead a product's gallery. */
const NEVER_LEADING = [5, 6];
const CANDIDATES = 4;

export function freshRow(row: HeatCleanupRow): CleanupRow {
  return { ...row, selected: new Set(), use: row.retryable, correctionSelected: false, correctionError: "", armed: undefined };
}

export const rowsOf = (products: readonly CleanupProduct[]) => products.flatMap(({ items }) => items);

export const tickedKeys = (row: CleanupRow): readonly string[] => (row.plan_id ? row.delete_keys ?? [] : [...row.selected]);

const isPending = (row: CleanupRow) => row.use && !row.blocked && (row.retryable || (row.editable && tickedKeys(row).length > 0));

/** What a submission sends: the colours of one product together. */
export function pendingProducts(products: readonly CleanupProduct[]): HeatCleanupGroup[] {
  const groups = new Map<string, HeatCleanupGroup>();
  for (const product of products) {
    const rows = product.items.filter(isPending);
    const group = groups.get(product.spu_name);
    if (group) group.rows.push(...rows);
    else if (rows.length) groups.set(product.spu_name, { product, rows });
  }
  return [...groups.values()];
}

export const isCorrection = (row: CleanupRow) =>
  row.state === "failed" && Boolean(row.plan_id) && row.can_retry_after_correction && !row.blocked;

export function keepsMainImage(row: CleanupRow): boolean {
  const ticked = tickedKeys(row);
  const first = row.images.find(({ key }) => !ticked.includes(key));
  return first !== undefined && !NEVER_LEADING.includes(first.image_type);
}

/** Ticks what usually are the heat images: the first four of a longer gallery. Answers whether there was one. */
export function tickCandidates(row: CleanupRow): boolean {
  if (!row.editable || row.images.length <= CANDIDATES) return false;
  row.selected = new Set(row.images.slice(0, CANDIDATES).map(({ key }) => key));
  row.use = true;
  return true;
}

/** The row of a group that tells the queue how to go on. */
export function steeringRow(rows: readonly CleanupRow[]): SteeringRow {
  const refused = rows.filter(({ error_code }) => error_code === QUOTA_REFUSAL);
  const [longest] = refused.toSorted((a, b) => (b.retry_after_ms || 0) - (a.retry_after_ms || 0));
  return longest ?? rows.find(({ error_code }) => UNVERIFIED_LIMITS.includes(error_code)) ?? rows[0] ?? {};
}

const CAPTIONS: Readonly<Record<number, string>> = { 1: "主图", 5: "方形图", 6: "色块图" };

export const imageCaption = ({ image_type }: HeatCleanupImage, ticked: boolean) =>
  ticked ? "待删除" : CAPTIONS[image_type] ?? "保留图片";

export function totalsText(products: readonly CleanupProduct[]): string {
  const rows = rowsOf(products);
  const count = (...states: string[]) => rows.filter(({ state }) => states.includes(state)).length;
  const skipped = rows.filter(({ state, blocked }) => state === "skipped" || (blocked && !["submitted", "completed"].includes(state)));
  const unread = products.filter(({ error }) => error).length;
  return [
    `已提交待审核 ${count("submitted")}`,
    `已确认删除 ${count("completed")}`,
    `暂时跳过 ${skipped.length}`,
    `被拒绝/需核对 ${count("failed", "stale")}`,
    `结果待核实 ${count("unknown", "submitting")}`,
    ...(unread ? [`读取失败 ${unread} 个商品`] : []),
  ].join(" · ");
}
