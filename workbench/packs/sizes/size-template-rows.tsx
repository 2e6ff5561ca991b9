/*
 * Draws the template's rows as a table of fields and keeps no copy of them. Each edit or removal
 * builds a new array from the rows it was given and passes it to onChange, so the parent stays the
 * single owner. Rows are found by object identity, which lets two rows with equal contents be
 * edited apart.
 */
import { Button, Input, Select, type InputProps } from "antd";
import type { ComponentProps } from "react";
import { DecimalField } from "../../shared/fields/typed-fields";
import { changedRow, rowKey } from "../../shared/table/row-key";
import type { SizeTemplateRow } from "./pack-sizes-api";
import { SizeTable } from "./size-table";
import { ATTRIBUTE_ID, MEASURED_VALUE } from "./size-template";

interface Props {
  rows: readonly SizeTemplateRow[];
  sizes: readonly string[];
  disabled: boolean;
  onChange: (rows: SizeTemplateRow[]) => void;
}

/**
 * In the order of the seven cells below; the last one is empty because it stands over the remove
 * button.
 */
const HEADS = ["尺码", "测量项", "属性 ID", "商品测量值", "单位", "部件（套装可填）", ""];

export function SizeTemplateRows({ rows, sizes, disabled, onChange }: Props) {
  // Sizes used by the rows are added to those of the pack, so a saved row whose size the pack
  // lacks still shows it. Sizes S and M with a row for L offer S, M, L.
  const choices = [...new Set([...sizes, ...rows.map((row) => row.size)])].map((size) => ({ value: size, label: size }));
  // Replaces one row and passes the others on as the same objects.
  const change = (changed: SizeTemplateRow, changes: Partial<SizeTemplateRow>) =>
    onChange(rows.map((row) => (row === changed ? changedRow(row, changes) : row)));
  // A row without part_name shows an empty field. The shared props come after the spread, so a
  // caller cannot override value or disabled.
  const input = (row: SizeTemplateRow, field: "name" | "part_name", texts: InputProps) => (
    <Input
      {...texts}
      size="small"
      disabled={disabled}
      value={row[field] ?? ""}
      onChange={(event) => change(row, { [field]: event.target.value })}
    />
  );
  const number = (row: SizeTemplateRow, field: "attribute_id" | "value", props: ComponentProps<typeof DecimalField>) => (
    <DecimalField
      {...props}
      size="small"
      disabled={disabled}
      value={row[field]}
      onChange={(value) => change(row, { [field]: value })}
    />
  );
  return (
    <SizeTable heads={HEADS} className="pst-table" label="尺码模板">
      {rows.map((row) => (
        <tr key={rowKey(row)}>
          <td>
            <Select
              size="small"
              aria-label="尺码"
              disabled={disabled}
              value={row.size}
              options={choices}
              onChange={(size: string) => change(row, { size })}
            />
          </td>
          <td>{input(row, "name", { "aria-label": "测量项", placeholder: "例如 Bust" })}</td>
          <td>{number(row, "attribute_id", { "aria-label": "属性 ID", placeholder: "平台属性 ID", inputMode: "numeric", limits: ATTRIBUTE_ID })}</td>
          <td>{number(row, "value", { "aria-label": "商品测量值", placeholder: "例如 88", inputMode: "decimal", limits: MEASURED_VALUE })}</td>
          <td>{row.unit}</td>
          <td>{input(row, "part_name", { "aria-label": "部件", placeholder: "可留空" })}</td>
          <td>
            <Button size="small" disabled={disabled} onClick={() => onChange(rows.filter((other) => other !== row))}>
              移除
            </Button>
          </td>
        </tr>
      ))}
    </SizeTable>
  );
}
