import { expect, it } from "vitest";
import { editedSku } from "./sku-values";

it.each([
  ["disabled", { price: "9.9" }, "disabled"],
  ["sold_out", { sku_code: "B" }, "sold_out"],
  ["采集", { price: "9.9" }, "手动"],
  ["disabled", { status: "active" }, "active"],
])("a SKU that is %s and gets %o is %s afterwards", (status, changes, after) => {
  const sku = { sku_code: "A", price: "1", price_currency: "USD", stock_quantity: 1, stock_text: "1", status };
  expect(editedSku(sku, changes, "手动")).toEqual({ ...sku, ...changes, status: after });
});
