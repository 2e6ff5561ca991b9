/*
 * Decides which products may be published or removed, and supplies status colours and price texts.
 * The colour tables are keyed by the contract's status types, so a newly added status does not
 * compile until it has a colour here.
 */
import type {
  Product,
  ProductPackStatus,
  ProductVariant,
  ProductWorkflowStatus,
} from "../../contracts/core/products";
import type { TagColor } from "../shared/table/table-tag";

export const WORKFLOW_STATUS_COLORS: Readonly<Record<ProductWorkflowStatus, TagColor>> = {
  采集中: "processing",
  采集成功: "green",
  采集失败: "red",
  发布中: "purple",
  发布成功: "cyan",
  发布失败: "red",
};

export const PACK_STATUS_COLORS: Readonly<Record<ProductPackStatus, TagColor>> = { 待生成: "orange", 已生成: "green" };

/**
 * A product already published may be published again; one being published may not.
 */
const PUBLISHABLE_STATUSES: readonly ProductWorkflowStatus[] = ["采集成功", "发布成功", "发布失败"];

export function isPublishableProduct(product: Product): boolean {
  return (
    !product.is_import_placeholder &&
    product.pack_status === "已生成" &&
    PUBLISHABLE_STATUSES.includes(product.workflow_status)
  );
}

/** The same rule decides whether a row can be ticked. */
export function isRemovableProduct(product: Product): boolean {
  return !product.is_import_placeholder && product.workflow_status !== "发布中";
}

/**
 * "USD" and "12" give "USD 12"; a missing currency leaves just "12".
 */
export function priceText({ price, price_currency }: Pick<ProductVariant, "price" | "price_currency">): string {
  return [price_currency, price].filter(Boolean).join(" ");
}

/** First and last price in the order of the variants; sorting would mix currencies. */
export function priceRangeSummary(variants: readonly ProductVariant[]): string {
  // Prices of 9.9, 12 and 9.9 shrink to two and read "9.9 ~ 12".
  const prices = [...new Set(variants.map(priceText).filter(Boolean))];
  return prices.length > 1 ? `${prices[0]} ~ ${prices.at(-1)}` : (prices[0] ?? "-");
}
