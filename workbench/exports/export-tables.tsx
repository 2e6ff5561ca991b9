/*
 * Draws the three tables of the export page: packs that can be exported, finished exports, and
 * publish prechecks. Each table takes the whole ExportCentre, which owns the rows, the loading
 * state and the actions, and a button only calls back into it. The tables differ in their column
 * lists, which are rebuilt at each render so that the cells see the current state of the centre.
 * Column helpers and shared table settings keep the three alike.
 */
import { Button, Tag, type TableColumnType } from "antd";
import type { ReactNode } from "react";
import type { ExportCandidate, ExportRecord } from "../../contracts/core/exports";
import type { ExtensionPublishRecord } from "../../contracts/core/extensions";
import { formatDateTime } from "../shared/date-time";
import { DataTable } from "../shared/page/data-table";
import { EmptyState } from "../shared/page/state-view";
import { tablePagination } from "../shared/table/table";
import { EXPORT_FORMATS, openExportFile, type ExportCentre } from "./use-export-centre";

/**
 * Leaves out dataIndex, so a cell is worked out from the whole row and the value antd passes first
 * is ignored.
 */
const column = <Row,>(title: string, width: number, cell: (row: Row) => ReactNode): TableColumnType<Row> => ({
  title,
  width,
  render: (_value, row) => cell(row),
});
/**
 * Fixed to the right edge, so the buttons stay in reach when the table scrolls sideways.
 */
const actions = <Row,>(title: string, width: number, cell: (row: Row) => ReactNode): TableColumnType<Row> => ({
  ...column<Row>(title, width, (row) => <div className="table-actions">{cell(row)}</div>),
  fixed: "right",
});

/**
 * The title attributes show the full text on hover when a line is too long for its column.
 */
const TwoLines = ({ first, second }: { first: string; second: string }) => (
  <div className="table-text-stack">
    <strong className="table-primary-line" title={first}>
      {first}
    </strong>
    <span className="table-secondary-line" title={second}>
      {second}
    </span>
  </div>
);

/** All three lists arrive with one reading. */
const sharedProps = ({ loading, failure, load }: ExportCentre) => ({
  size: "small" as const,
  loading,
  error: failure,
  onRetry: () => void load(),
  pagination: tablePagination({ hideOnSinglePage: true }),
});

/**
 * Selecting by radio and pressing "检查" both end in selectPack, so the marked row always follows
 * the centre's selected pack. Without one, the key list is empty and no row is marked.
 */
export function CandidateTable({ centre }: { centre: ExportCentre }) {
  const { candidates, selected, selectPack } = centre;
  return (
    <DataTable<ExportCandidate>
      {...sharedProps(centre)}
      rowKey="pack_id"
      dataSource={candidates}
      empty={<EmptyState title="暂无可导出的采集素材包" />}
      scroll={{ x: 730 }}
      rowSelection={{
        type: "radio",
        selectedRowKeys: selected ? [selected.pack_id] : [],
        // A radio choice gives one key, taken from the array; antd types keys as more than
        // strings, hence the conversion.
        onChange: ([packId]) => selectPack(String(packId)),
      }}
      columns={candidateColumns(centre)}
    />
  );
}

/**
 * A pack without a title shows its id instead. Five pictures or more make the tag green, so 5
 * gives a green "5/7" and 4 an orange "4/7"; a missing count reads "—/7" in orange. While
 * exporting is set, the export button of every row shows loading, whereas prechecked holds a pack
 * id and marks one row.
 */
function candidateColumns({ selectPack, exporting, exportPack, prechecked, precheck }: ExportCentre): TableColumnType<ExportCandidate>[] {
  return [
    column("采集素材包", 220, ({ title, pack_id: packId, product_id: productId }) => <TwoLines first={title || packId} second={productId} />),
    column("图片", 70, ({ image_count: count }) => <Tag color={count >= 5 ? "green" : "orange"}>{`${count ?? "—"}/7`}</Tag>),
    column("检查", 80, ({ checks }) => checkTag(checks)),
    column("状态", 90, ({ status }) => <Tag color={status === "已生成" ? "green" : "orange"}>{status}</Tag>),
    actions("动作", 230, ({ pack_id: packId }) => (
      <>
        <Button size="small" onClick={() => selectPack(packId)}>
          检查
        </Button>
        <Button size="small" loading={exporting} onClick={() => void exportPack(packId)}>
          导出
        </Button>
        <Button size="small" loading={prechecked === packId} onClick={() => void precheck(packId)}>
          发布预检
        </Button>
      </>
    )),
  ];
}

/**
 * The worst result decides: one failure and three warnings show just "1 失败" in red. Warnings count
 * only when nothing failed, and an empty list of checks reads as passed.
 */
function checkTag(checks: ExportCandidate["checks"]) {
  const count = (wanted: string) => checks.filter(({ status }) => status === wanted).length;
  if (count("fail")) return <Tag color="red">{`${count("fail")} 失败`}</Tag>;
  return count("warn") ? <Tag color="orange">{`${count("warn")} 提醒`}</Tag> : <Tag color="green">通过</Tag>;
}

export function ExportedTable({ centre }: { centre: ExportCentre }) {
  return (
    <DataTable<ExportRecord>
      {...sharedProps(centre)}
      rowKey="id"
      dataSource={centre.exported}
      empty={<EmptyState title="暂无导出记录" />}
      scroll={{ x: 790 }}
      columns={exportedColumns(centre)}
    />
  );
}

/**
 * A format that EXPORT_FORMATS does not list shows its raw value. The ZIP button needs a file path
 * on the record, while the manifest can be opened for each record. The widths 180, 150, 80, 160
 * and 220 add up to the table's scroll width of 790, so change them together.
 */
function exportedColumns(centre: ExportCentre): TableColumnType<ExportRecord>[] {
  return [
    column("导出名称", 180, ({ export_name: name }) => <strong>{name}</strong>),
    column("格式", 150, ({ formats }) => (
      <div className="table-actions">
        {formats.map((format) => <Tag key={format}>{EXPORT_FORMATS.find(({ value }) => value === format)?.label ?? format}</Tag>)}
      </div>
    )),
    column("状态", 80, ({ status }) => <Tag color={status === "完成" ? "green" : "orange"}>{status}</Tag>),
    column("时间", 160, (record) => formatDateTime(record.created_at)),
    actions("文件", 220, (record) => (
      <>
        {record.file_path && (
          <Button size="small" onClick={() => openExportFile(record.id, "file")}>
            ZIP
          </Button>
        )}
        <Button size="small" onClick={() => openExportFile(record.id, "manifest")}>
          Manifest
        </Button>
        <Button size="small" danger onClick={() => centre.deleteExport(record)}>
          删除
        </Button>
      </>
    )),
  ];
}

/**
 * Order matters, because the first word found in the status sets the colour: a status with both
 * "失败" and "撤回" turns red. A status with none of these words is green.
 */
const PUBLICATION_COLORS = [["失败", "red"], ["审核中", "blue"], ["撤回", "orange"]] as const;

interface PublicationProps {
  centre: ExportCentre;
  /**
   * Showing the payload is left to the parent; the table only hands over the record.
   */
  onShow: (record: ExtensionPublishRecord) => void;
}

export function PublicationTable({ centre, onShow }: PublicationProps) {
  return (
    <DataTable<ExtensionPublishRecord>
      {...sharedProps(centre)}
      rowKey="id"
      dataSource={centre.publications}
      empty={<EmptyState title="暂无发布预检记录" />}
      scroll={{ x: 800 }}
      columns={publicationColumns(centre, onShow)}
    />
  );
}

/**
 * Stores are looked up by id in the centre's list, and a record whose store is not there reads
 * "默认店铺". The sync button shows loading only in the row whose id equals centre.synced.
 */
function publicationColumns(centre: ExportCentre, onShow: PublicationProps["onShow"]): TableColumnType<ExtensionPublishRecord>[] {
  return [
    column("远端商品", 130, (record) => <TwoLines first={record.remote_product_id || "未生成"} second={record.pack_id} />),
    column("状态", 80, ({ status }) => (
      <Tag color={PUBLICATION_COLORS.find(([word]) => status.includes(word))?.[1] ?? "green"}>{status}</Tag>
    )),
    column("Provider", 160, (record) => record.provider_name),
    column("店铺", 100, (record) => centre.stores.find(({ id }) => id === record.store_id)?.name ?? "默认店铺"),
    column("更新时间", 100, (record) => formatDateTime(record.updated_at)),
    actions("动作", 230, (record) => (
      <>
        <Button size="small" loading={centre.synced === record.id} onClick={() => void centre.sync(record.id)}>
          同步
        </Button>
        <Button size="small" onClick={() => onShow(record)}>
          Payload
        </Button>
        <Button size="small" danger onClick={() => centre.deletePublication(record)}>
          删除
        </Button>
      </>
    )),
  ];
}
