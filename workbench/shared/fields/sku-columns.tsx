/*
 * Builds the table columns for editing SKUs and keeps no values itself. A cell reads its row
 * through `valuesOf` and reports an edit through `onChange` with just the fields it touches. The
 * cells are controlled, so an edit lasts only if `valuesOf` gives it back on the next render.
 * Price and stock are also compared with `openedOf`: a value equal to the opened one is never
 * marked as wrong.
 */
import { Select, type InputProps, type TableColumnsType } from "antd";
import type { SkuValues } from "../../../contracts/core/products";
import { CURRENCY_OPTIONS } from "./currencies";
import { numberProblem } from "./number-limits";
import { CodeField, DecimalField, NumberField } from "./typed-fields";
import { SKU_PRICE, SKU_STOCK } from "./sku-values";

interface Options<Row> {
  valuesOf: (row: Row) => SkuValues;
  /** As the SKU stood when the editor was opened. */
  openedOf: (row: Row) => SkuValues | undefined;
  /**
   * `changes` holds only the edited fields and has to be merged into the row's values, not put in
   * their place.
   */
  onChange: (row: Row, changes: Partial<SkuValues>) => void;
  statuses: { value: string; label: string }[];
  /** Shown for a SKU without a status. */
  defaultStatus: string;
  codeProps?: (row: Row) => Pick<InputProps, "status" | "placeholder"> | undefined;
  /**
   * Has to be true for whatever the cells show, including what `openedOf` and `codeProps` give, or
   * a cell stays as it was drawn before.
   */
  shouldCellUpdate?: (row: Row, before: Row) => boolean;
}

/** The columns in which a seller edits SKUs: code, price, currency, stock and status. */
export function skuColumns<Row>(options: Options<Row>): TableColumnsType<Row> {
  const { valuesOf, openedOf, onChange, statuses, defaultStatus, codeProps, shouldCellUpdate } = options;
  const columns: TableColumnsType<Row> = [
    {
      title: "SKU",
      width: 180,
      // `codeProps` is spread before the value and handler, so it can add a status or placeholder
      // but can't replace those two.
      render: (_, row) => (
        <CodeField aria-label="SKU" {...codeProps?.(row)} value={valuesOf(row).sku_code} onChange={(code) => onChange(row, { sku_code: code })} />
      ),
    },
    {
      title: "价格",
      width: 110,
      render: (_, row) => (
        <DecimalField
          aria-label="价格"
          limits={(price) => numberProblem(price, SKU_PRICE, openedOf(row)?.price)}
          value={valuesOf(row).price}
          onChange={(price) => onChange(row, { price })}
        />
      ),
    },
    {
      title: "币种",
      width: 110,
      // No currency is kept as "" but shown as null. Clearing the choice gives undefined, which is
      // turned back into "".
      render: (_, row) => (
        <Select
          aria-label="币种"
          allowClear
          style={{ width: "100%" }}
          options={CURRENCY_OPTIONS}
          value={valuesOf(row).price_currency || null}
          onChange={(currency: string | null | undefined) => onChange(row, { price_currency: currency ?? "" })}
        />
      ),
    },
    {
      title: "库存",
      width: 104,
      // Number and text change together so that they can't disagree: 12 gives 12 and "12", an
      // emptied field gives null and "".
      render: (_, row) => (
        <NumberField
          aria-label="库存"
          limits={(stock) => numberProblem(stock, SKU_STOCK, openedOf(row)?.stock_quantity)}
          value={valuesOf(row).stock_quantity}
          onChange={(stock) => onChange(row, { stock_quantity: stock, stock_text: stock === null ? "" : String(stock) })}
        />
      ),
    },
    {
      title: "状态",
      width: 120,
      // The default is only displayed; the row gets a status from here once one is chosen.
      render: (_, row) => (
        <Select
          aria-label="状态"
          style={{ width: "100%" }}
          options={statuses}
          value={valuesOf(row).status || defaultStatus}
          onChange={(status: string) => onChange(row, { status })}
        />
      ),
    },
  ];
  return shouldCellUpdate ? columns.map((column) => ({ ...column, shouldCellUpdate })) : columns;
}
