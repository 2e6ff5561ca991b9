// Page script of its own: shows the attribute templates that were read for opportunity publications.
import { isRecord } from "../../contracts/checks/contract-values";
import { makeElement as make } from "../shared/document/make-element";
import { ATTRIBUTE_STYLES, searchableAttributes } from "./snapshots/attribute-cards";
import { normalizeAttributes } from "./snapshots/attribute-template-model";
import {
  contextOf,
  dataSourceText,
  isSnapshotId,
  safeFileName,
  snapshotListFrom,
  validSnapshotMetadata,
} from "./snapshots/attribute-template-snapshot";
import { sanitizeForDisplay } from "./snapshots/display-sanitizer";
import { keepDrawerButton } from "./snapshots/drawer-button";
import { primitiveText, type LooseRecord } from "./snapshots/loose-record";
import { normalizePermission, permissionPresentation, permissionSourceText } from "./snapshots/permission";
import { displayDate } from "./snapshots/snapshot-date";
import { createSnapshotReader } from "./snapshots/snapshot-request";
import { injectStyles } from "./snapshots/snapshot-styles";
import { createSnapshotViewer } from "./snapshots/snapshot-viewer";

declare global {
  interface Window {
    /**
     * Marks that the script has run in this window, so that loading it again does not start a
     * second viewer.
     */
    __AI_OPPORTUNITY_ATTRIBUTE_TEMPLATE_SNAPSHOTS_LOADED__?: boolean;
    __AI_OPPORTUNITY_ATTRIBUTE_TEMPLATE_SNAPSHOTS__?: Readonly<{ open(): void; refresh(): Promise<void> }>;
  }
}

const API_PATH = "/api/shein/attribute-template-snapshots";
const TITLE = "属性模板快照";
const DIALOG_ID = "ai-opportunity-attribute-template-dialog";

/**
 * Shared by the list and the detail reading.
 */
const requestJson = createSnapshotReader(TITLE, API_PATH);

/**
 * Checks the id before it becomes part of the path and encodes it there. The answer must carry the
 * same id, compared as text, or it is rejected instead of being shown under the wrong entry. What
 * passes is sanitized before the viewer receives it.
 */
async function readDetail(id: string): Promise<LooseRecord> {
  if (!isSnapshotId(id)) throw new Error("属性模板快照 ID 无效");
  const detail = await requestJson(`${API_PATH}/${encodeURIComponent(id)}`);
  if (!isRecord(detail) || primitiveText(detail["id"]) !== id) throw new Error("属性模板快照响应与请求 ID 不一致");
  return sanitizeForDisplay(detail) as LooseRecord;
}

/**
 * Describes a snapshot in the list from its metadata alone. The counts are the stored ones, with
 * "0" where none can be read; the store's name gives way to the supplier id, then to a
 * placeholder.
 */
function linesOf(snapshot: LooseRecord): string[] {
  const { store, supplierId, market, categoryId, productTypeId } = contextOf(snapshot);
  const { attribute_count: attributes, color_fixed_value_count: colours } = snapshot;
  return [
    displayDate(snapshot["captured_at"]),
    `${store || supplierId || "未知店铺"} · ${market || "未知市场"}`,
    `类目 ${categoryId || "-"} / 产品类型 ${productTypeId || "-"}`,
    `属性 ${primitiveText(attributes) || "0"} / 颜色固定值 ${primitiveText(colours) || "0"}`,
  ];
}

/**
 * Builds the detail view: summary cards first, then the searchable attributes. Unlike the list's
 * lines, the counts are taken from the normalized attributes, so they match the cards below even
 * if the stored counts differ.
 */
function contentOf(snapshot: LooseRecord): Node[] {
  const { store, supplierId, market, categoryId, productTypeId } = contextOf(snapshot);
  const attributes = normalizeAttributes(snapshot);
  const colours = attributes.filter(({ isColor }) => isColor).length;
  // Adds up the fixed values of all attributes, colours included: attributes with 3, 0 and 2
  // values give 5.
  const values = attributes.reduce((sum, { fixedValues }) => sum + fixedValues.length, 0);
  const permission = permissionPresentation(normalizePermission(snapshot["custom_permission"])).text;
  const cards: [string, string][] = [
    ["店铺", store],
    ["Supplier ID", supplierId],
    ["市场", market],
    ["类目 ID", categoryId],
    ["产品类型 ID", productTypeId],
    ["抓取时间", displayDate(snapshot["captured_at"])],
    ["数据来源", dataSourceText(snapshot)],
    ["自定义颜色 / 权限来源", `${permission} / ${permissionSourceText(snapshot["custom_permission_source"])}`],
    ["属性 / 颜色 / 固定值", `${attributes.length} / ${colours} / ${values}`],
  ];
  // An empty value shows as "-", so every card keeps its place.
  const card = ([label, value]: [string, string]) => make("div", "ai-attr-card", make("small", "", label), value || "-");
  return [make("div", "ai-attr-summary", ...cards.map(card)), ...searchableAttributes(attributes)];
}

function start(): void {
  // The viewer gets its reading and rendering as callbacks. `prefix` and `dialogId` have to match
  // those given to `injectStyles`, and `contentOf` writes the same "ai-attr" prefix into its class
  // names.
  const viewer = createSnapshotViewer<LooseRecord, LooseRecord>({
    prefix: "ai-attr",
    dialogId: DIALOG_ID,
    title: TITLE,
    sidebarTitle: "历史快照",
    actionAttribute: "data-attribute-action",
    emptyText: "暂无快照。重新执行一次机会商品发布并读取属性模板后会自动保存。",
    listText: "正在读取属性模板快照列表…",
    detailText: "正在读取完整属性模板快照…",
    async readList() {
      // Asks for at most 100 snapshots; the sidebar shows no more than this reply holds.
      const reply = await requestJson(`${API_PATH}?limit=100`);
      // Entries without valid metadata are left out, so one bad entry does not cost the whole
      // list. The check sees the raw entry, before sanitizing.
      return snapshotListFrom(reply).filter(validSnapshotMetadata).map((item) => sanitizeForDisplay(item) as LooseRecord);
    },
    readDetail,
    idOf: (snapshot) => primitiveText(snapshot["id"]),
    captionOf: (snapshot) => `读取 ${displayDate(snapshot["captured_at"])} 的属性模板快照`,
    linesOf,
    contentOf,
    fileNameOf: safeFileName,
    announces: true,
  });
  // Lets other scripts of the page open or refresh the viewer; the declared type offers them
  // nothing else.
  window.__AI_OPPORTUNITY_ATTRIBUTE_TEMPLATE_SNAPSHOTS__ = viewer;
  injectStyles({
    styleId: "ai-opportunity-attribute-template-style", dialogId: DIALOG_ID, prefix: "ai-attr",
    layer: 12_060, width: 1380, height: 900, margin: 48, sidebar: [350, 280], summaryColumns: 4, narrowBelow: 1040, more: ATTRIBUTE_STYLES,
  });
  keepDrawerButton("ai-opportunity-attribute-template-drawer-button", "属性模板快照", viewer.open);
}

if (!window.__AI_OPPORTUNITY_ATTRIBUTE_TEMPLATE_SNAPSHOTS_LOADED__) {
  // Set before `start`, so the flag already stands while the viewer is being set up.
  window.__AI_OPPORTUNITY_ATTRIBUTE_TEMPLATE_SNAPSHOTS_LOADED__ = true;
  start();
}
