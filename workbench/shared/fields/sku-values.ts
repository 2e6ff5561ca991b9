import { LEAST_PRICE } from "../../../contracts/checks/least-price";
import { isStopped } from "../../../contracts/checks/stopped-sku";
import type { SkuValues } from "../../../contracts/core/products";
import { numberProblem, type NumberLimits } from "./number-limits";

export const PRICE: NumberLimits = { min: LEAST_PRICE, decimals: 2 };
export const SKU_PRICE: NumberLimits = { ...PRICE, missing: "请输入价格" };
export const SKU_STOCK: NumberLimits = { min: 0, decimals: 0 };

/** Why the SKU can't be saved, as a sentence for the seller. What stands as it was opened never refuses the save. */
export function skuProblem({ price, stock_quantity }: SkuValues, opened: SkuValues | undefined): string | undefined {
  const stockProblem = numberProblem(stock_quantity, SKU_STOCK, opened?.stock_quantity);
  return numberProblem(price, SKU_PRICE, opened?.price) ?? (stockProblem && `库存${stockProblem}`);
}

/**
 * The SKU as the seller has edited it. What isn't for sale stays so until he chooses another state. What was sold out when
 * he opened it is for sale as soon as he gives it stock, and no more when he takes that back.
 */
export function editedSku<Sku extends SkuValues>(sku: Sku, changes: Partial<NoInfer<Sku>>, editedStatus: string, opened: SkuValues | undefined): Sku {
  const { stock_quantity: stock } = changes;
  const isRestocked = sku.status === "sold_out" && Number(stock) > 0;
  const isEmptied = opened?.status === "sold_out" && stock !== undefined && !stock;
  const status = isStopped(sku) && !isRestocked ? sku.status : isEmptied ? opened.status : editedStatus;
  return { ...sku, status, ...changes };
}

export const skuValues = (sku: SkuValues): SkuValues => ({
  sku_code: sku.sku_code?.trim() ?? "",
  price: sku.price,
  price_currency: sku.price_currency,
  stock_quantity: sku.stock_quantity ?? null,
  stock_text: sku.stock_text,
  status: sku.status,
});
