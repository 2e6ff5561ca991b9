/*
 * Lets the seller edit or delete a pack's SKUs in a table grouped by main specification. The
 * edited rows live in local state and become display rows, with merged main cells, through
 * buildSkuEditorRows. Cells are redrawn only when their row changes, so the column handlers must
 * not rely on the rows of the render that created them. Saving checks all rows first and passes
 * them to the owner only when no problem is found; the owner reports a refusal by the Core back
 * through a prop.
 */
import { DeleteOutlined } from "@ant-design/icons";
import { App, Button, Input, type TableColumnsType } from "antd";
import { useEffect, useMemo, useRef, useState } from "react";
import { EllipsisText } from "../../shared/table/ellipsis-text";
import { DataTable } from "../../shared/page/data-table";
import { LockedModal } from "../../shared/page/locked-modal";
import { confirmWith } from "../../shared/page/confirm-with";
import { skuColumns } from "../../shared/fields/sku-columns";
import { editedSku } from "../../shared/fields/sku-values";
import { SkcThumbnail } from "../skc-thumbnail";
import { buildSkuEditorRows, EDITED_STATUS, skuRowsProblem, type SkuDisplayRow, type SkuEditorRow } from "./sku-editor-rows";
import type { SkuEditing } from "./use-sku-editor";

interface Props {
  editing: SkuEditing;
  busy: boolean;
  /** Why the Core did not take the last save. */
  refusal: string;
  onSave: (rows: readonly SkuEditorRow[]) => void;
  onClose: () => void;
}

/**
 * Two entries read as manual but carry different values: EDITED_STATUS is what an edit in this
 * dialog passes on, while "手动" is a separate status that rows can hold.
 */
const STATUS_OPTIONS = [
  { label: "快照", value: "快照" },
  { label: "手动", value: EDITED_STATUS },
  { label: "商品手动", value: "手动" },
  { label: "可售", value: "active" },
  { label: "缺货", value: "sold_out" },
  { label: "停用", value: "disabled" },
];

/** Only rows that were touched are drawn again: a pack can have hundreds. */
const changed = (row: SkuDisplayRow, before: SkuDisplayRow) => row.row !== before.row;
/**
 * A merged cell can change while its own row does not. If the third of three SKUs is deleted, the
 * first row is still the same object, but its span has to drop from 3 to 2.
 */
const mainChanged = (row: SkuDisplayRow, before: SkuDisplayRow) =>
  changed(row, before) || row.label !== before.label || row.span !== before.span;

/** Mounted for one editing of the pack's own SKUs. */
export function SkuEditorDialog({ editing, busy, refusal, onSave, onClose }: Props) {
  const { message, modal } = App.useApp();
  // The incoming rows are only the starting point; this same array also serves as the mark for
  // unsaved changes, which are told by identity.
  const [rows, setRows] = useState(editing.rows);
  /** Once a save was refused, its reason follows the seller's corrections. */
  const [refused, setRefused] = useState(false);
  // The rows as they were at opening, by id, so that edits and checks can compare a row with its
  // original after others were deleted.
  const opened = useMemo(() => new Map(editing.rows.map((row) => [row.id, row])), [editing.rows]);
  // After a refused save the check runs on each render, so its message changes or goes as rows are
  // corrected. The Core's refusal shows when the local check has nothing to say.
  const problem = (refused && skuRowsProblem(rows, opened)) || refusal;
  const shown = useMemo(() => buildSkuEditorRows(rows, editing.groups), [rows, editing.groups]);
  // Cells that were not drawn again still work on the rows of now.
  const latestRows = useRef(rows);
  // Runs after every render, so a click handler finds the rows that are on screen.
  useEffect(() => {
    latestRows.current = rows;
  });

  const columns = useMemo((): TableColumnsType<SkuDisplayRow> => {
    // Rows that do not match keep their identity, which is what lets their cells skip drawing. The
    // updater form of setRows applies the change to the newest rows, even from a cell drawn long
    // before.
    const edit = (matches: (row: SkuEditorRow) => boolean, changes: Partial<SkuEditorRow>) =>
      setRows((known) => known.map((row) => (matches(row) ? editedSku(row, changes, EDITED_STATUS, opened.get(row.id)) : row)));
    // There are three outcomes. Deleting one of two SKUs under a main specification happens at
    // once; deleting the last one asks first, as the main specification goes with it; and if no
    // SKU at all would remain, only a warning appears.
    const remove = ({ main_key, main_label }: SkuEditorRow, matches: (row: SkuEditorRow) => boolean) => {
      // Read from the ref because rows is not a dependency of these columns; a captured array
      // would bring back rows deleted since.
      const remaining = latestRows.current.filter((row) => !matches(row));
      if (!remaining.length) message.warning("至少保留一个 SKU");
      else if (remaining.some((row) => row.main_key === main_key)) setRows(remaining);
      else {
        confirmWith(modal, {
          title: "删除主规格",
          subject: main_label,
          content: "保存后，它的 SKU 和图片不能恢复。如果只是暂时不卖，请保留它，并把状态改为“停用”。",
          okText: "删除",
          cancelText: "取消",
          okButtonProps: { danger: true },
          // Nothing is removed until the seller confirms, and even then only in local state, until
          // the dialog is saved.
          onOk: () => setRows(remaining),
        });
      }
    };
    // One cell spans all the SKUs of a main specification; a span of 0 hides the cell in the rows
    // beneath.
    const merged = ({ span }: SkuDisplayRow) => ({ rowSpan: span });

    return [
      {
        title: "主图",
        width: 84,
        onCell: merged,
        shouldCellUpdate: mainChanged,
        // The first asset stands in only where the group has no main image slot; with a slot, or
        // without a group, no asset id is passed.
        render: (_, { group, label }) => (
          <SkcThumbnail
            pack={editing.pack}
            label={label}
            image={group}
            assetId={group?.hasMainImageSlot ? undefined : group?.assetIds[0]}
          />
        ),
      },
      {
        title: "主规格",
        width: 200,
        onCell: merged,
        shouldCellUpdate: mainChanged,
        // Renaming and deleting match on main_key, not on the label, so all SKUs of the group
        // follow and stay together while the label is being typed.
        render: (_, { row, label }) => (
          <div className="sku-editor-main">
            <Input
              aria-label="主规格"
              value={label}
              onChange={(event) => edit(({ main_key }) => main_key === row.main_key, { main_label: event.target.value })}
            />
            <Button
              danger
              type="text"
              title="删除主规格"
              aria-label={`删除主规格 ${label}`}
              icon={<DeleteOutlined />}
              onClick={() => remove(row, ({ main_key }) => main_key === row.main_key)}
            />
          </div>
        ),
      },
      {
        title: "SKU 规格",
        width: 130,
        shouldCellUpdate: changed,
        render: (_, { row }) => <EllipsisText text={row.sku_spec} width={112} />,
      },
      ...skuColumns<SkuDisplayRow>({
        valuesOf: ({ row }) => row,
        // The values at opening, for the shared columns to set against the current ones.
        openedOf: ({ row }) => opened.get(row.id),
        // Touching the code field ends the pending state, whatever was typed, since the test asks
        // whether the field is among the changes. Other edits, such as a price, leave the pending
        // mark alone.
        onChange: ({ row }, changes) =>
          edit(({ id }) => id === row.id, { ...changes, ...("sku_code" in changes && { supplier_code_pending: false }) }),
        statuses: STATUS_OPTIONS,
        defaultStatus: EDITED_STATUS,
        // The warning and its placeholder last as long as the row's code is pending.
        codeProps: ({ row }) =>
          row.supplier_code_pending ? { status: "warning", placeholder: "待联网分配（发布前自动获取）" } : undefined,
        shouldCellUpdate: changed,
      }),
      {
        title: "操作",
        width: 72,
        fixed: "right",
        align: "center",
        shouldCellUpdate: changed,
        // Matches on the row's id, so it removes one SKU, though remove still asks when that was
        // the last of its main specification.
        render: (_, { row }) => (
          <Button
            danger
            type="text"
            title="删除 SKU"
            aria-label={`删除 SKU ${row.option_signature}`}
            icon={<DeleteOutlined />}
            onClick={() => remove(row, ({ id }) => id === row.id)}
          />
        ),
      },
    ];
  }, [editing.pack, message, modal, opened]);

  const save = () => {
    // Checked again on the current rows, since problems are not worked out before the first
    // refused save.
    const found = skuRowsProblem(rows, opened);
    // A clean check also clears the earlier refusal, so later edits are not checked until a save
    // is refused again.
    setRefused(found !== undefined);
    if (!found) onSave(rows);
  };

  return (
    <LockedModal
      open
      className="pack-dialog"
      width={1180}
      title="编辑采集素材包 SKC/SKU"
      okText="保存"
      cancelText="取消"
      busy={busy}
      hasChanges={() => rows !== editing.rows}
      onOk={save}
      onCancel={onClose}
    >
      <DataTable<SkuDisplayRow>
        rowKey="key"
        size="small"
        columns={columns}
        dataSource={shown}
        pagination={false}
        windowed
        scroll={{ x: 1110, y: "min(540px, calc(100vh - 260px))" }}
      />
      {problem && (
        <p className="dialog-problem" role="alert">
          {problem}
        </p>
      )}
    </LockedModal>
  );
}
