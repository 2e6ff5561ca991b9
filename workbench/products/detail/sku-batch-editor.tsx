/*
 * Edits a product's SKUs as one table in a modal and sends them in a single request. The variants
 * become draft rows once, at mount; each cell edit replaces a row in that draft. Saving first
 * searches for a row with a problem, then sends the complete list, changed or not, and hands the
 * returned variants to onSaved. Paging only slices what is shown, so checks and saving work across
 * pages. There is no open flag: the parent shows and hides the modal by mounting it.
 */
import { App, type TableColumnsType } from "antd";
import { useMemo, useState } from "react";
import type { ProductVariant, VariantUpdate } from "../../../contracts/core/products";
import { updateProductVariants } from "../../core-api/products";
import { AssetImage } from "../../shared/asset-image";
import { EllipsisText } from "../../shared/table/ellipsis-text";
import { DataTable } from "../../shared/page/data-table";
import { LockedModal } from "../../shared/page/locked-modal";
import { DEFAULT_PAGE_SIZE, tablePagination } from "../../shared/table/table";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useReportFailure } from "../../shared/requests/use-report-failure";
import { skuColumns } from "../../shared/fields/sku-columns";
import { editedSku, skuProblem } from "../../shared/fields/sku-values";
import { mainRowSpans, skuDraftRows, variantUpdate, type SkuDraftRow } from "./sku-draft-rows";

const STATUS_OPTIONS = [
  { value: "采集", label: "采集" },
  { value: "手动", label: "手动" },
  { value: "active", label: "可售" },
  { value: "sold_out", label: "缺货" },
  { value: "disabled", label: "停用" },
];

interface Props {
  productId: string;
  variants: readonly ProductVariant[];
  onClose: () => void;
  onSaved: (variants: ProductVariant[]) => void;
}

/** Mounted for one editing: its rows begin as the product's SKUs stand. */
export function SkuBatchEditor({ productId, variants, onClose, onSaved }: Props) {
  const { message } = App.useApp();
  const reportFailure = useReportFailure();
  const { busy, run } = useGuardedOperation();
  // The initialiser runs once, so a later change of the variants prop does not reset the drafts.
  // The array itself is also the mark for "nothing edited", which is tested by identity.
  const [stored] = useState(() => skuDraftRows(variants));
  // Each SKU as it stood at opening; edits and checks are measured against this row, not against
  // the previous keystroke.
  const opened = useMemo(() => new Map(stored.map((row) => [row.id, row])), [stored]);
  const [rows, setRows] = useState(stored);
  // Turned on by a save that met a bad row. From then on the problem is worked out at every
  // render, so the message moves to the next bad row, or goes away, while the user types.
  const [refused, setRefused] = useState(false);
  const [refusal, setRefusal] = useState("");
  const problemOf = (row: SkuDraftRow) => skuProblem(row, opened.get(row.id));
  const wrong = refused ? rows.find(problemOf) : undefined;
  const problem = wrong ? `${wrong.main_label} · ${wrong.sku_spec}：${problemOf(wrong)}` : refusal;
  const [{ page, pageSize }, setPage] = useState({ page: 1, pageSize: DEFAULT_PAGE_SIZE });
  // Cells are merged within the shown page only: one that reached into the next would shift its columns.
  const spans = useMemo(() => mainRowSpans(rows.slice((page - 1) * pageSize, page * pageSize)), [rows, page, pageSize]);

  // The map gives a new array on each edit, so typing a value back to what it was still counts as
  // a change when the modal asks.
  const change = (id: string, changes: Partial<VariantUpdate>) =>
    setRows((known) => known.map((row) => (row.id === id ? editedSku(row, changes, "手动", opened.get(row.id)) : row)));

  const save = () =>
    run(async () => {
      setRefusal("");
      const first = rows.findIndex(problemOf);
      setRefused(first >= 0);
      if (first >= 0) {
        // Brings the bad row into view. With 20 rows a page, index 45 gives floor(2.25) + 1, page
        // 3.
        setPage({ page: Math.floor(first / pageSize) + 1, pageSize });
        return;
      }
      try {
        // variantUpdate drops the display-only fields and fills an empty status with "手动".
        const saved = await updateProductVariants(productId, { variants: rows.map(variantUpdate) });
        message.success("SKU 已保存");
        onSaved(saved);
      } catch (error) {
        // The drafts stay as they are, so the user can correct them and save again.
        setRefusal(reportFailure("SKU 保存失败", error));
      }
    });

  // Zero hides a cell that the one above covers, so the fallback must be ?? and not ||. Three
  // neighbouring rows of one SKC give 3, 0, 0.
  const merged = (row: SkuDraftRow) => ({ rowSpan: spans.get(row.id) ?? 1 });
  const columns: TableColumnsType<SkuDraftRow> = [
    { title: "主图", width: 84, onCell: merged, render: (_, row) => <MainImage row={row} /> },
    { title: "主规格", width: 160, onCell: merged, render: (_, row) => <EllipsisText text={row.main_label} width={132} /> },
    { title: "SKU 规格", width: 160, render: (_, row) => <EllipsisText text={row.sku_spec} width={132} /> },
    ...skuColumns<SkuDraftRow>({
      valuesOf: (row) => row,
      openedOf: ({ id }) => opened.get(id),
      onChange: (row, changes) => change(row.id, changes),
      statuses: STATUS_OPTIONS,
      defaultStatus: "手动",
    }),
  ];

  return (
    <LockedModal
      open
      title="批量编辑 SKU"
      width={1180}
      okText="保存"
      cancelText="取消"
      busy={busy}
      hasChanges={() => rows !== stored}
      onOk={() => void save()}
      onCancel={onClose}
    >
      <DataTable<SkuDraftRow>
        rowKey="id"
        size="small"
        className="sku-batch-table"
        columns={columns}
        dataSource={rows}
        scroll={{ x: 1080, y: "min(540px, calc(100vh - 300px))" }}
        pagination={tablePagination({
          current: page,
          pageSize,
          onChange: (next, size) => setPage({ page: next, pageSize: size }),
        })}
      />
      {problem && (
        <p className="dialog-problem" role="alert">
          {problem}
        </p>
      )}
    </LockedModal>
  );
}

function MainImage({ row }: { row: SkuDraftRow }) {
  if (row.main_image_asset_id && row.product_id) {
    return <AssetImage productId={row.product_id} assetId={row.main_image_asset_id} size={52} alt={row.main_label} />;
  }
  // The spread splits by code point, so a first character outside the basic plane stays whole; a
  // blank label falls back to "S".
  return (
    <span className="product-row-thumb product-row-thumb-empty" style={{ width: 52, height: 52 }} aria-hidden="true">
      {([...row.main_label.trim()][0] ?? "S").toUpperCase()}
    </span>
  );
}
