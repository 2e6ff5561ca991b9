/*
 * Checks which status `editedSku` leaves on a SKU, depending on its status before, the change made
 * and the state in which it was opened.
 */
import { expect, it } from "vitest";
import type { SkuValues } from "../../../contracts/core/products";
import { editedSku } from "./sku-values";

// "手动" is the edited status passed in. Stock of 60 puts it on a sold-out SKU but not on a disabled
// one, and a status among the changes wins over both.
it.each([
  ["disabled", { price: "9.9" }, "disabled"],
  ["sold_out", { sku_code: "B" }, "sold_out"],
  ["采集", { price: "9.9" }, "手动"],
  ["disabled", { status: "active" }, "active"],
  ["disabled", { stock_quantity: 60 }, "disabled"],
  ["sold_out", { stock_quantity: 60 }, "手动"],
  ["sold_out", { stock_quantity: 0 }, "sold_out"],
])("a SKU that is %s and gets %o is %s afterwards", (status, changes, after) => {
  const sku = { sku_code: "A", price: "1", price_currency: "USD", stock_quantity: 1, stock_text: "1", status };
  expect(editedSku(sku, changes, "手动", sku)).toEqual({ ...sku, ...changes, status: after });
});

// After the first edit the status is already "手动", so only `opened` still tells that the SKU was
// sold out.
it.each([null, 0])("a sold-out SKU whose new stock is taken back (%s) is sold out again", (stock_quantity) => {
  const opened: SkuValues = { sku_code: "A", price: "1", price_currency: "USD", stock_quantity: 0, stock_text: "0", status: "sold_out" };
  const typed = editedSku(opened, { stock_quantity: 5 }, "手动", opened);
  expect(editedSku(typed, { stock_quantity }, "手动", opened).status).toBe("sold_out");
});
