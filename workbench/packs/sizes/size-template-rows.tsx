import { Button, Input, Select } from "antd";
import type { SizeTemplateRow } from "../../core-api/pack-sizes";
import { SizeTable } from "./size-table";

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
          <td>
            <Input
              size="small"
              aria-label="测量项"
              placeholder="例如 Bust"
              disabled={disabled}
              value={row.name}
              onChange={(event) => change(index, { name: event.target.value })}
            />
          </td>
          <td>
            <Input
              size="small"
              aria-label="属性 ID"
              inputMode="numeric"
              placeholder="平台属性 ID"
              disabled={disabled}
              value={row.attribute_id}
              onChange={(event) => change(index, { attribute_id: event.target.value })}
            />
          </td>
          <td>
            <Input
              size="small"
              aria-label="商品测量值"
              inputMode="decimal"
              placeholder="例如 88"
              disabled={disabled}
              value={row.value}
              onChange={(event) => change(index, { value: event.target.value })}
            />
          </td>
          <td>{row.unit}</td>
          <td>
            <Input
              size="small"
              aria-label="部件"
              placeholder="可留空"
              disabled={disabled}
              value={row.part_name ?? ""}
              onChange={(event) => change(index, { part_name: event.target.value })}
            />
          </td>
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
