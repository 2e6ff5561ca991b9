import { Button, Input, Select, type InputProps } from "antd";
import type { ComponentProps } from "react";
import { DecimalField } from "../../shared/typed-fields";
import type { SizeTemplateRow } from "./pack-sizes-api";
import { SizeTable } from "./size-table";
import { ATTRIBUTE_ID, MEASURED_VALUE } from "./size-template";

interface Props {
  rows: readonly SizeTemplateRow[];
  sizes: readonly string[];
  disabled: boolean;
  onChange: (rows: SizeTemplateRow[]) => void;
}

const HEADS = ["尺码", "测量项", "属性 ID", "商品测量值", "单位", "部件（套装可填）", ""];

export function SizeTemplateRows({ rows, sizes, disabled, onChange }: Props) {
  const choices = [...new Set([...sizes, ...rows.map((row) => row.size)])].map((size) => ({ value: size, label: size }));
  const change = (index: number, changes: Partial<SizeTemplateRow>) =>
    onChange(rows.map((row, at) => (at === index ? { ...row, ...changes } : row)));
  const input = (index: number, field: "name" | "part_name", texts: InputProps) => (
    <Input
      {...texts}
      size="small"
      disabled={disabled}
      value={rows[index]?.[field] ?? ""}
      onChange={(event) => change(index, { [field]: event.target.value })}
    />
  );
  const number = (index: number, field: "attribute_id" | "value", props: ComponentProps<typeof DecimalField>) => (
    <DecimalField
      {...props}
      size="small"
      disabled={disabled}
      value={rows[index]?.[field]}
      onChange={(value) => change(index, { [field]: value })}
    />
  );
  return (
    <SizeTable heads={HEADS} className="pst-table" label="尺码模板">
      {rows.map((row, index) => (
        // oxlint-disable-next-line react/no-array-index-key -- Rows have no identity but their place.
        <tr key={index}>
          <td>
            <Select
              size="small"
              aria-label="尺码"
              disabled={disabled}
              value={row.size}
              options={choices}
              onChange={(size: string) => change(index, { size })}
            />
          </td>
          <td>{input(index, "name", { "aria-label": "测量项", placeholder: "例如 Bust" })}</td>
          <td>{number(index, "attribute_id", { "aria-label": "属性 ID", placeholder: "平台属性 ID", inputMode: "numeric", limits: ATTRIBUTE_ID })}</td>
          <td>{number(index, "value", { "aria-label": "商品测量值", placeholder: "例如 88", inputMode: "decimal", limits: MEASURED_VALUE })}</td>
          <td>{row.unit}</td>
          <td>{input(index, "part_name", { "aria-label": "部件", placeholder: "可留空" })}</td>
          <td>
            <Button size="small" disabled={disabled} onClick={() => onChange(rows.filter((_, at) => at !== index))}>
              移除
            </Button>
          </td>
        </tr>
      ))}
    </SizeTable>
  );
}
