import type { SkuValues } from "../../contracts/core/products";

export const skuValues = (sku: SkuValues): SkuValues => ({
  sku_code: sku.sku_code,
  price: sku.price,
  price_currency: sku.price_currency,
  stock_quantity: sku.stock_quantity ?? null,
  stock_text: sku.stock_text,
  status: sku.status,
});
