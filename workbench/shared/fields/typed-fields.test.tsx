// @vitest-environment jsdom
import "../../test-page";
import { fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { expect, it, vi } from "vitest";
import { CodeField, DecimalField, NumberField } from "./typed-fields";
import { numberProblem, type NumberLimits } from "./number-limits";

const STOCK: NumberLimits = { min: 1, max: 99, decimals: 0, missing: "请输入库存" };
/**
 * Without `missing` an empty price is no fault, unlike an empty stock.
 */
const PRICE: NumberLimits = { min: 0.01, decimals: 2 };

// Zeros at the end don't count as decimals: "15.900" has one and passes, "15.901" has three and is
// refused. A number that can't be read arrives as NaN and is judged like unreadable text.
it.each([
  ["", STOCK, "请输入库存"],
  [null, PRICE, undefined],
  ["１２", STOCK, undefined],
  ["12.5", STOCK, "请输入整数"],
  [100, STOCK, "请输入 1–99 的整数"],
  [NaN, PRICE, "请输入数字，例如 12.5"],
  ["15。90", PRICE, undefined],
  ["15.900", PRICE, undefined],
  ["15.901", PRICE, "最多保留 2 位小数"],
  ["0", PRICE, "请输入不小于 0.01 的数字"],
])("judges %j", (value, limits, problem) => expect(numberProblem(value, limits)).toBe(problem));

it("keeps what is typed, gives what it means, and complains once the field is left", () => {
  const given: unknown[] = [];
  function Fields() {
    const [stock, setStock] = useState<number | null>(5);
    const [price, setPrice] = useState("");
    given.push([stock, price]);
    return (
      <>
        <NumberField aria-label="stock" limits={STOCK} value={stock} onChange={setStock} />
        <DecimalField aria-label="price" value={price} onChange={setPrice} />
        <button onClick={() => setStock(7)}>reset</button>
      </>
    );
  }
  render(<Fields />);
  const [stock, price] = ["stock", "price"].map((name) => screen.getByLabelText<HTMLInputElement>(name)) as [HTMLInputElement, HTMLInputElement];
  const type = (field: HTMLInputElement, value: string) => fireEvent.change(field, { target: { value } });

  // "1x" is given to the parent as NaN. The field keeps its text because it compares values with
  // `Object.is`, for which NaN equals NaN; with `===` it would fall back to the written value and
  // go blank.
  type(stock, "1x");
  type(price, "１５。９");
  // The parent already has the plain "15.9" while the price field still shows the full-width text.
  expect([stock.value, price.value, given.at(-1)]).toEqual(["1x", "１５。９", [NaN, "15.9"]]);
  expect(screen.queryByRole("alert")).toBeNull();
  // Leaving the fields rewrites what can be read and leaves "1x" standing with its complaint. The
  // price has no `limits`, so there is just one alert to find.
  fireEvent.blur(stock);
  fireEvent.blur(price);
  expect([stock.value, price.value, screen.getByRole("alert").textContent]).toEqual(["1x", "15.9", "请输入整数，例如 12"]);
  // 7 differs from the NaN that belongs to the typed text, so the field drops that text and shows
  // the new value, which lies within 1–99.
  fireEvent.click(screen.getByText("reset"));
  expect([stock.value, screen.queryByRole("alert")]).toEqual(["7", null]);
});

it("gives codes as their platform writes them", () => {
  const given = vi.fn();
  render(<CodeField aria-label="code" onChange={given} />);
  const field = screen.getByLabelText<HTMLInputElement>("code");
  // Full-width characters become plain ones, and the zero-width space inside goes as well as the
  // spaces at both ends.
  fireEvent.change(field, { target: { value: " ９４００－ＡＢ\u200b１\u3000" } });
  expect(given).toHaveBeenLastCalledWith("9400-AB1");
});
