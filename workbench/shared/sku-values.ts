/*
 * Holds the limits for a SKU's price and stock, checks values against them and reduces a SKU to
 * its editable values.
 */
import type { SkuValues } from "../../contracts/core/products";
import { numberProblem, type NumberLimits } from "./number-limits";

export const SKU_PRICE: NumberLimits = { min: 0.01, decimals: 2, missing: "请输入价格" };
export const SKU_STOCK: NumberLimits = { min: 0, decimals: 0 };

/** Why the SKU can't be saved, as a sentence for the seller. */
export function skuProblem({ price, stock_quantity }: SkuValues): string | undefined {
  const stockProblem = numberProblem(stock_quantity, SKU_STOCK);
  // A price problem comes first; the stock's is told only when the price has none.
  return numberProblem(price, SKU_PRICE) ?? (stockProblem && `库存${stockProblem}`);
}

/**
 * Copies named fields only, so anything else on the object passed in is left behind.
 */
export const skuValues = (sku: SkuValues): SkuValues => ({
  sku_code: sku.sku_code?.trim() ?? "",
  price: sku.price,
  price_currency: sku.price_currency,
  stock_quantity: sku.stock_quantity ?? null,
  stock_text: sku.stock_text,
  status: sku.status,
});
