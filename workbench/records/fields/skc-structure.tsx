/*
 * Draws the SKC list as one block per colour, each with a code input and a table of its SKUs. It
 * holds no state: each input shows a value from `skcs`, and typing goes up through `onChange` as
 * the position of the SKC plus the keys that changed. The caller merges these and passes a new
 * list down. Numbers are judged against the SKUs in `opened`, so both lists have to keep the same
 * order.
 */
import { Tag, type TableColumnType } from "antd";
import { memo } from "react";
import type { DraftFormSkc, DraftFormSku } from "../../../contracts/core/publication";
import { isRecord, recordsIn } from "../../../contracts/checks/contract-values";
import { DataTable } from "../../shared/page/data-table";
import { EmptyState } from "../../shared/page/state-view";
import { tablePagination } from "../../shared/table/table";
import { CodeField, DecimalField } from "../../shared/fields/typed-fields";
import { optionSummary, skuNumberProblem, type SkuNumber } from "./draft-fields";

interface Props {
  skcs: readonly DraftFormSkc[];
  /** The SKUs of each SKC when the editor was opened. */
  opened: readonly DraftFormSku[][];
  /** Has to stay the same function: typing draws only its own colour anew. */
  onChange: (position: number, changes: DraftFormSkc) => void;
}

type SkuField = "supplier_sku" | SkuNumber;

const DIMENSIONS: readonly [SkuNumber, string][] = [["length", "长"], ["width", "宽"], ["height", "高"], ["weight", "重"]];

/** The colours of a product with their SKUs, as a table to type in. What is typed is kept as text. */
export function SkcStructure({ skcs, opened, onChange }: Props) {
  // An entry that is no object draws nothing but keeps its index, so `position` is always the
  // place in `skcs` that the caller has to change.
  return (
    <section className="shein-edit-skc-panel">
      <h3>SKC / SKU 结构</h3>
      {!skcs.some(isRecord) && <EmptyState title="当前发布商品记录没有 SKC/SKU 结构" />}
      {skcs.map((skc, index) =>
        isRecord(skc) ? (
          <SkcBlock key={index} skc={skc} opened={opened[index]} position={index} onChange={onChange} />
        ) : null,
      )}
    </section>
  );
}

interface BlockProps extends Pick<Props, "onChange"> {
  skc: DraftFormSkc;
  opened: readonly DraftFormSku[] | undefined;
  position: number;
}

/**
 * `index` is the SKU's place in the full `sku_list`, where changes are written. `opened` is its
 * counterpart at opening, and is `undefined` for a SKU beyond those the draft had, such as one
 * added through the JSON.
 */
interface SkuEntry {
  sku: DraftFormSku;
  opened: DraftFormSku | undefined;
  index: number;
}

/**
 * The memo holds only while `skc`, `opened` and `onChange` stay the same objects, so a change must
 * copy its own SKC and leave the others as they are.
 */
const SkcBlock = memo(function SkcBlock({ skc, opened, position, onChange }: BlockProps) {
  const list = Array.isArray(skc.sku_list) ? skc.sku_list : [];
  // Two ways of counting meet here: `place` counts objects only, as `opened` does, while `index`
  // counts every entry. In `["x", a, b]` SKU `a` has place 0 and index 1. `indexOf` compares by
  // identity, so the records must be the list's own objects, not copies.
  const entries = recordsIn(list).map((sku, place): SkuEntry => ({ sku, opened: opened?.[place], index: list.indexOf(sku) }));
  // Sends the whole `sku_list`, because the caller merges an SKC's keys one level deep and a
  // single SKU would replace the list. Entries that are no objects stay in it.
  const change = (index: number, field: SkuField, value: string) =>
    onChange(position, { sku_list: list.map((sku, place) => (place === index ? { ...sku, [field]: value } : sku)) });
  // The heading falls through empty texts as well as missing ones: option value, then code, then a
  // number counted from 1, so position 0 reads "SKC 1".
  return (
    <div className="shein-edit-skc-item">
      <div className="shein-edit-skc-header">
        <span className="shein-edit-skc-title">
          <strong>{skc.source_main_option?.value || skc.supplier_code || `SKC ${position + 1}`}</strong>
          <small>{entries.length} 个 SKU</small>
        </span>
        <CodeField
          aria-label="SKC 货号"
          prefix={<span className="muted-text">SKC 货号</span>}
          value={String(skc.supplier_code ?? "")}
          onChange={(code) => onChange(position, { supplier_code: code })}
        />
      </div>
      <DataTable<SkuEntry>
        size="small"
        // By place: a key made of the SKU's own code would end the typing in that code at its first letter.
        rowKey={({ index }) => `${position}-${index}`}
        columns={skuColumns(change)}
        dataSource={entries}
        pagination={tablePagination({ hideOnSinglePage: true })}
      />
    </div>
  );
});

/**
 * Built anew on each draw of a block, since `change` holds the `sku_list` of that draw; columns
 * kept from an earlier one would write back an old list.
 */
function skuColumns(change: (index: number, field: SkuField, value: string) => void): TableColumnType<SkuEntry>[] {
  // A missing value appears as an empty input, while a 0 stays "0". The check gets the opened SKU
  // along, which lets an odd collected value pass until it is changed.
  const input = ({ sku, opened, index }: SkuEntry, field: SkuNumber, label: string, placeholder = "") => (
    <DecimalField
      key={field}
      size="small"
      aria-label={label}
      placeholder={placeholder}
      limits={(value) => skuNumberProblem(field, value, opened)}
      value={String(sku[field] ?? "")}
      onChange={(value) => change(index, field, value)}
    />
  );
  return [
    {
      title: "商家 SKU",
      render: (_value, { sku, index }) => (
        <CodeField
          size="small"
          aria-label="商家 SKU"
          value={String(sku.supplier_sku ?? "")}
          onChange={(code) => change(index, "supplier_sku", code)}
        />
      ),
    },
    { title: "规格", width: 116, render: (_value, { sku }) => optionSummary(sku) },
    { title: "价格", width: 84, render: (_value, entry) => input(entry, "price", "价格") },
    { title: "库存", width: 76, render: (_value, entry) => input(entry, "stock", "库存") },
    {
      title: "尺寸/重量",
      width: 224,
      // The four measures share one cell and have no column titles of their own, so each label
      // also serves as the placeholder.
      render: (_value, entry) => (
        <div className="shein-sku-dimension-grid">{DIMENSIONS.map(([field, label]) => input(entry, field, label, label))}</div>
      ),
    },
    {
      title: "属性",
      width: 122,
      // The tags tell only whether something is there: an empty attribute list counts as missing,
      // and so does an empty code.
      render: (_value, { sku }) => (
        <>
          <Tag color={sku.sale_attribute_list?.length ? "green" : "orange"}>销售属性</Tag>
          <Tag color={sku.supplier_sku ? "green" : "red"}>SKU</Tag>
        </>
      ),
    },
  ];
}
