/*
 * Shows the submitted prices of one record as a small table with its own pager. All rows arrive
 * with the props, so turning a page only cuts another slice and asks the server for nothing.
 * Without rows a note takes the place of both table and pager.
 */
import { Button, type TableColumnsType } from "antd";
import { useState } from "react";
import type { HistoryPrice } from "../../../contracts/core/publication-history";
import { DataTable } from "../../shared/page/data-table";
import { formatRecordRange } from "../record-values";

const PRICES_PER_PAGE = 25;

/**
 * Empty values get a text of their own in each column. A kind other than "supply" reads as the
 * selling price, and the amount is passed as both ends of the range format.
 */
const COLUMNS: TableColumnsType<HistoryPrice> = [
  { title: "SKC", render: (_value, { skc }) => skc || "未记录" },
  { title: "SKU", render: (_value, { sku }) => sku || "未返回" },
  { title: "发布 SKU 货号", render: (_value, { supplierSku }) => supplierSku || "未记录" },
  { title: "价格类型", width: 84, render: (_value, { kind }) => (kind === "supply" ? "供货价" : "售价") },
  { title: "提交金额", width: 110, render: (_value, { currency, amount }) => formatRecordRange(amount, amount, currency) },
  { title: "站点", width: 64, render: (_value, { site }) => site || "—" },
];

/** The prices as they were sent to SHEIN. */
export function PriceDetails({ rows = [], truncated = false }: { rows?: readonly HistoryPrice[]; truncated?: boolean }) {
  const [page, setPage] = useState(0);
  // The page counts from 0. With 26 rows, page 0 holds rows 0 to 24 and page 1 asks for 25 to 50;
  // slice stops at the end of the list and gives the one row left. The next button is then
  // disabled, as 50 >= 26. Row keys come from the place in the full list, so they differ between
  // pages.
  const shown = rows.slice(page * PRICES_PER_PAGE, (page + 1) * PRICES_PER_PAGE);
  return (
    <section className="ph-prices">
      <h3>当时提交的 SKU 价格明细</h3>
      {!rows.length && <p className="muted-text">此历史记录没有保存可核实的提交价格明细。</p>}
      {rows.length > 0 && (
        <>
          <DataTable<HistoryPrice>
            className="ph-table"
            size="small"
            rowKey={(price) => `${rows.indexOf(price)}`}
            columns={COLUMNS}
            dataSource={shown}
            pagination={false}
          />
          <div className="ph-toolbar ph-pager">
            <Button size="small" disabled={page === 0} onClick={() => setPage(page - 1)}>
              上页明细
            </Button>
            <span>{`共 ${rows.length} 条`}</span>
            <Button size="small" disabled={(page + 1) * PRICES_PER_PAGE >= rows.length} onClick={() => setPage(page + 1)}>
              下页明细
            </Button>
          </div>
          {truncated && <p className="muted-text">明细超过 1000 条，更多内容仍保留在原电脑。</p>}
        </>
      )}
    </section>
  );
}
