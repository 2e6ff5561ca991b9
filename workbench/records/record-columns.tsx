/*
 * Builds the columns of the record table, each from a title and a function that turns a row into
 * its cell. Opportunity rows take their details from the task, draft and SKU rows from the draft,
 * and the record that comes with a row supplies the status. The caller provides the store lookup
 * and the action buttons. The last column is fixed to the right and stops clicks, so pressing near
 * a button does not trigger the row's own click handler.
 */
import { Tag } from "antd";
import type { ReactNode } from "react";
import type { StoreCredential } from "../../contracts/core/stores";
import { RecordFailure, StatusTag } from "../workflow";
import { sourcePlatformColor } from "../products/source-platforms";
import { storeBusinessModeLabel } from "../shared/business-mode";
import { EllipsisText } from "../shared/table/ellipsis-text";
import type { RecordColumn } from "./grouped-publication-columns";
import { publicationRecordFields } from "./publication-record-fields";
import { displayStatusColor, siteLabel, type PublicationRecordRow } from "./publication-record-model";
import { publicationSourceBadge } from "./publication-source-badge";

interface Options {
  /**
   * May find nothing, so the cells below read its result with optional chaining.
   */
  storeOf: (storeId: string) => StoreCredential | undefined;
  renderActions: (row: PublicationRecordRow) => ReactNode;
}

/** One cell for each thing that is known of a record; `groupedPublicationColumns` gives them their places. */
export function recordColumns({ storeOf, renderActions }: Options): RecordColumn[] {
  // Adapts a function of the row to the table's render signature.
  const column = (title: RecordColumn["title"], cell: (row: PublicationRecordRow) => ReactNode): RecordColumn => ({
    title,
    // The table passes the cell value first; it is dropped because cells combine several fields of
    // the row.
    render: (_value, row) => cell(row),
  });
  // The credential id sits on the task for opportunities and on the draft for the other kinds, SKU
  // rows included.
  const storeOfRow = (row: PublicationRecordRow) =>
    storeOf(row.kind === "opportunity" ? row.task.store_credential_id : row.draft.store_credential_id);

  return [
    column("商品", (row) => (
      <>
        {row.kind !== "sku" && publicationSourceBadge(row)}
        {publicationRecordFields(row).title}
      </>
    )),
    column("发布状态 / 失败原因", ({ record }) => (
      <>
        <StatusTag color={displayStatusColor(record.display_status)} text={record.display_status} />
        <RecordFailure record={record} />
      </>
    )),
    column("店铺", (row) => {
      // Only opportunity rows have a task to read. The name is then sought in the record, this
      // value and the store credential, in that order, with "-" when all are empty.
      const taskStore = row.kind === "opportunity" ? row.task.store_name : "";
      return <EllipsisText text={row.record.store_name || taskStore || storeOfRow(row)?.store_name || "-"} />;
    }),
    column("发布模式", ({ kind }) =>
      kind === "opportunity" ? <Tag color="purple">机会商品发布</Tag> : <Tag color="blue">普通发布</Tag>,
    ),
    column("业务模式", (row) => storeBusinessModeLabel(row.kind === "opportunity" ? row.record : row.draft, storeOfRow(row))),
    column("发布站点", (row) => {
      // Returning early matters to the lines below, which read the draft that an opportunity row
      // is not assumed to have.
      if (row.kind === "opportunity") return siteLabel(row.record.target_site_abbr, row.record.target_market);
      // A SKU row's own site wins, since SKUs of one draft can differ in it; an empty one falls
      // back to the draft's site.
      const site = (row.kind === "sku" && row.sku.publish_site) || row.draft.publish_site;
      return siteLabel(site, row.draft.target_market);
    }),
    column("采集来源", (row) => {
      const platform = publicationRecordFields(row).sourcePlatform;
      return platform ? <Tag color={sourcePlatformColor(platform)}>{platform}</Tag> : "-";
    }),
    { ...column("操作", renderActions), width: 230, fixed: "right", onCell: () => ({ onClick: (event) => event.stopPropagation() }) },
  ];
}
