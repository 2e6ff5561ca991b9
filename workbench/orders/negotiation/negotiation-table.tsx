/*
 * Shows the negotiation orders as a table with tick boxes, prices, row actions and expandable
 * specifications. Rows, selection, loading and failure come from the parent, and each decision
 * goes back to it through callbacks; the table itself remembers only which rows are open.
 * Selection and expansion are both matched by rowKey, so the parent must fill selected with keys
 * from that same function.
 */
import { useState } from "react";
import type { NegotiationRow } from "../../../contracts/core/price-negotiation";
import { DataTable } from "../../shared/page/data-table";
import { EmptyState } from "../../shared/page/state-view";
import { PriceRange, PriceSummary, SkuTable } from "./submit/negotiation-price-cells";
import { NegotiationProduct, NegotiationRowActions, NegotiationStatus, type RowActions } from "./negotiation-row-cells";
import { canOperate, rowKey } from "./rules/price-negotiation-model";

const renderSkus = (row: NegotiationRow) => <SkuTable skus={row.skus} />;

interface Props extends Omit<RowActions, "onToggle"> {
  rows: NegotiationRow[];
  selected: readonly string[];
  loading: boolean;
  /** Of the last reading; "" when it went well. */
  failure: string;
  onRetry: () => void;
  isDisabled: (row: NegotiationRow) => boolean;
  onSelect: (row: NegotiationRow, isSelected: boolean) => void;
}

/**
 * The rest parameter gathers the accept, requote, reject and detail callbacks, which reach the
 * row's buttons untouched. A new callback in RowActions therefore passes through here without
 * further wiring.
 */
export function NegotiationTable({ rows, selected, loading, failure, onRetry, isDisabled, onSelect, ...actions }: Props) {
  // Holds keys instead of row objects, so an open row stays open when a new reading brings fresh
  // objects. Keys of rows that left the list are kept, and such a row is open again if it returns.
  const [expanded, setExpanded] = useState<readonly string[]>([]);
  const toggle = (row: NegotiationRow) => {
    const key = rowKey(row);
    // The updater works from the latest list, so two toggles in quick succession both count. With
    // a and b open, toggling a leaves b; toggling a again gives b, a.
    setExpanded((open) => (open.includes(key) ? open.filter((other) => other !== key) : [...open, key]));
  };
  return (
    <DataTable<NegotiationRow>
      className="negotiation-table"
      rowKey={rowKey}
      dataSource={rows}
      loading={loading}
      pagination={false}
      tableLayout="fixed"
      scroll={{ x: 830 }}
      error={failure}
      onRetry={onRetry}
      empty={<EmptyState title="暂无待确认议价单" text="当前列表没有该状态的议价单，可同步所选范围后再查看。" />}
      rowClassName={(row) => (selected.includes(rowKey(row)) ? "table-row-selected" : "")}
      expandable={{
        expandedRowKeys: expanded,
        showExpandColumn: false,
        expandedRowRender: renderSkus,
      }}
      columns={[
        {
          title: "选择",
          width: 44,
          // The box is controlled: it changes only when the parent updates selected after
          // onSelect. The label names order and store, which tells the boxes apart for screen
          // readers and is what the tests search by.
          render: (_value, row) => (
            <input
              type="checkbox"
              className="row-tick"
              aria-label={`选择议价单 ${row.discuss_sn}（${row.store_name || row.credential_id}）`}
              checked={selected.includes(rowKey(row))}
              disabled={isDisabled(row) || !canOperate(row)}
              onChange={(event) => onSelect(row, event.target.checked)}
            />
          ),
        },
        { title: "商品 / 店铺", width: 184, render: (_value, row) => <NegotiationProduct row={row} /> },
        { title: "状态", width: 104, render: (_value, row) => <NegotiationStatus row={row} /> },
        {
          title: "报价记录",
          width: 104,
          render: (_value, row) => <PriceRange skus={row.skus ?? []} kind="last" empty="暂无报价记录" />,
        },
        { title: "平台建议供货价", width: 108, render: (_value, row) => <PriceRange skus={row.skus ?? []} kind="suggest" /> },
        { title: "采集参考价", width: 122, render: (_value, row) => <PriceSummary row={row} /> },
        {
          title: "操作",
          width: 160,
          // The library's own expand column is switched off, so the button in this cell is the way
          // to open a row and needs both the open state and toggle.
          render: (_value, row) => (
            <NegotiationRowActions
              row={row}
              disabled={isDisabled(row)}
              expanded={expanded.includes(rowKey(row))}
              onToggle={toggle}
              {...actions}
            />
          ),
        },
      ]}
    />
  );
}
