/*
 * Rearranges the cells of existing columns into six wide ones. The given columns are looked up by
 * title and their `render` is called for the row, while the other values come from
 * `publicationRecordFields`. Rows marked as `child` show a note in place of the status, store and
 * modes, which are those of the main record. The action column is passed through, with a new width
 * and an added class.
 */
import type { TableColumnType } from "antd";
import type { ReactNode } from "react";
import { publicationRecordFields, type PublicationRecordFields } from "./publication-record-fields";
import type { PublicationRecordRow } from "./publication-record-model";
import { keepClick, RecordCopy, RecordField, RecordLink, RecordTitle } from "./record-field";
import { recordTime } from "./record-values";

type Column = TableColumnType<PublicationRecordRow>;

/** The cells that the stacked columns below show. */
type RecordCaption = "商品" | "发布状态 / 失败原因" | "店铺" | "发布模式" | "业务模式" | "发布站点" | "采集来源" | "操作";

/**
 * Narrows the title to the known captions, so that a misspelt one fails to compile instead of
 * finding no column.
 */
export type RecordColumn = Column & { title: RecordCaption };

/** Puts the cells of many narrow columns into six stacked ones. */
export function groupedPublicationColumns(columns: readonly RecordColumn[]): Column[] {
  // The other columns may be missing and then show a dash. This one is spread into the result, so
  // its absence stops the whole table.
  const actions = columns.find(({ title }) => title === "操作");
  if (!actions) throw new Error("Publication action column missing");
  // Calls the column's `render` outside a table, with no cell value and index 0, so it must take
  // all it needs from `row`. Any falsy result becomes "—", an empty text and a plain 0 included.
  const cell = (title: RecordCaption, row: PublicationRecordRow) =>
    (columns.find((column) => column.title === title)?.render?.(undefined, row, 0) as ReactNode) || "—";

  // Works out the row's fields anew for each cell, so `content` gets the values of the row being
  // drawn.
  const column = (
    title: string,
    key: string,
    width: number,
    content: (row: PublicationRecordRow, fields: PublicationRecordFields) => ReactNode,
  ): Column => ({ title, key, width, render: (_value, row) => content(row, publicationRecordFields(row)) });

  return [
    { ...column("商品", "product", 300, (row, { title }) => <RecordTitle value={title}>{cell("商品", row)}</RecordTitle>), fixed: "left" },
    column("状态", "publish_status", 270, (row, { child, updatedAt }) => (
      <div className="prf-stack">
        {child ? (
          <span className="prf-muted">SKU 明细，状态随主记录</span>
        ) : (
          <div className="prf-status-result" onClick={keepClicksInDetails}>
            {cell("发布状态 / 失败原因", row)}
          </div>
        )}
        <RecordField label={child ? "主记录更新" : "更新时间"} value={recordTime(updatedAt)} />
      </div>
    )),
    column("店铺", "store", 190, (row, { child }) => (
      <div className="prf-stack">
        {child ? (
          <span className="prf-muted">店铺及模式随主记录</span>
        ) : (
          (["店铺", "发布模式", "业务模式"] as const).map((title) => (
            <RecordField key={title} label={title}>
              {cell(title, row)}
            </RecordField>
          ))
        )}
        <RecordField label="发布站点">{cell("发布站点", row)}</RecordField>
      </div>
    )),
    column("来源信息", "source", 270, (row, fields) => (
      <div className="prf-stack">
        {fields.manual ? (
          <RecordField label="商品来源" value="自主商品" />
        ) : (
          <RecordField label="采集来源">{cell("采集来源", row)}</RecordField>
        )}
        <RecordCopy label={fields.manual ? "自主编号" : "原货号"} value={fields.sourceCode} />
        <RecordField
          label={fields.manual ? "手工成本参考价" : rangeLabel("采集参考价", fields.sourcePriceInherited)}
          value={fields.sourcePrice}
        />
        <RecordLink value={fields.sourceUrl} />
      </div>
    )),
    column("发布信息", "publication", 270, (_row, fields) => (
      <div className="prf-stack">
        <RecordCopy label="发布货号" value={fields.publishCode} />
        <RecordField label={rangeLabel("发布价格", fields.publishPriceInherited)} value={fields.publishPrice} />
        <RecordField label={rangeLabel("发布库存", fields.inventoryInherited)} value={fields.inventory} />
        {!fields.child && <RecordCopy label="远端 SPU" value={fields.spu} />}
      </div>
    )),
    { ...actions, width: 230, className: `${actions.className ?? ""} prf-actions`.trim() },
  ];
}

/**
 * Marks a value that was taken over from the product: "发布价格" becomes "发布价格（商品范围）" when inherited,
 * and stays as it is otherwise.
 */
const rangeLabel = (label: string, inherited: boolean) => (inherited ? `${label}（商品范围）` : label);

/** The failure reason unfolds in place, without opening its row. */
function keepClicksInDetails(event: React.MouseEvent) {
  // `closest` also matches the element itself, so this covers the summary and everything unfolded
  // below it. Clicks elsewhere in the cell are left alone.
  if ((event.target as Element).closest("details")) keepClick(event);
}
