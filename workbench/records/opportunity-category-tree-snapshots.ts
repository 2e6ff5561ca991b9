// Page script of its own: shows the category trees that were read for opportunity publications.
import { searchText } from "../../contracts/checks/search-text";
import { makeElement as make } from "../shared/document/make-element";
import { flattenCategoryPaths } from "./snapshots/category-paths";
import { keepDrawerButton } from "./snapshots/drawer-button";
import { displayDate } from "./snapshots/snapshot-date";
import { createSnapshotReader } from "./snapshots/snapshot-request";
import { injectStyles } from "./snapshots/snapshot-styles";
import { createSnapshotViewer } from "./snapshots/snapshot-viewer";

declare global {
  interface Window {
    __AI_OPPORTUNITY_CATEGORY_TREE_SNAPSHOTS_LOADED__?: boolean;
    __AI_OPPORTUNITY_CATEGORY_TREE_SNAPSHOTS__?: Readonly<{ open(): void; refresh(): Promise<void> }>;
  }
}

interface CategoryTreeSnapshot {
  id: string;
  captured_at?: string;
  provider?: string;
  supplier_id?: string | number;
  third_level_category_id?: string | number;
  leaf_category_id?: string | number;
  category_node_count?: number;
  leaf_node_count?: number;
  tree?: unknown;
  export_file_name?: string;
}

const API_PATH = "/api/shein/opportunity-category-tree-snapshots";
const TITLE = "机会类目树快照";
const DIALOG_ID = "ai-opportunity-category-tree-dialog";

const requestJson = createSnapshotReader(TITLE, API_PATH);
const SHOWN_PATHS = 500;

const STYLES = `
.ai-tree-paths { max-height: 230px; overflow: auto; padding: 4px 12px; border: 1px solid var(--marvik-line); border-radius: var(--marvik-radius); }
.ai-tree-path { padding: 5px 0; border-bottom: 1px dashed var(--marvik-line); font: 12px/1.5 var(--marvik-font-code); overflow-wrap: anywhere; }
.ai-tree-path:last-child { border-bottom: 0; }
.ai-tree-path.is-note { color: var(--marvik-muted); font-family: inherit; }`;

function contentOf(snapshot: CategoryTreeSnapshot): Node[] {
  const paths = flattenCategoryPaths(snapshot.tree);
  const cards: [string, string][] = [
    ["抓取时间", displayDate(snapshot.captured_at)],
    ["通道", snapshot.provider || "-"],
    ["Supplier ID", String(snapshot.supplier_id || "-")],
    ["三级 / 末级", `${snapshot.third_level_category_id || "-"} / ${snapshot.leaf_category_id || "-"}`],
    ["节点 / 叶子", `${snapshot.category_node_count || 0} / ${snapshot.leaf_node_count || 0}`],
  ];
  const pathBox = make("div", "ai-tree-paths");
  const search = make("input", { placeholder: "搜索类目名称或 ID", ariaLabel: "搜索类目名称或 ID" });
  const line = (text: string, classes = "") => make("div", `ai-tree-path${classes}`, text);
  const renderPaths = () => {
    const query = searchText(search.value);
    const matches = paths.filter((path) => searchText(path).includes(query));
    const lines = matches.slice(0, SHOWN_PATHS).map((path) => line(path));
    if (!matches.length) lines.push(line("没有匹配的类目路径", " is-note"));
    if (matches.length > SHOWN_PATHS) lines.push(line(`仅显示前 ${SHOWN_PATHS} 条，共 ${matches.length} 条`, " is-note"));
    pathBox.replaceChildren(...lines);
  };
  search.addEventListener("input", renderPaths);
  renderPaths();
  return [
    make("div", "ai-tree-summary", ...cards.map(([label, value]) => make("div", "ai-tree-card", make("small", "", label), value))),
    make("div", "ai-tree-tools", search, `完整路径 ${paths.length} 条`),
    pathBox,
  ];
}

function start(): void {
  const viewer = createSnapshotViewer<CategoryTreeSnapshot, CategoryTreeSnapshot>({
    prefix: "ai-tree",
    dialogId: DIALOG_ID,
    title: TITLE,
    actionAttribute: "data-tree-action",
    emptyText: "暂无快照。请重新执行一次机会商品发布，读取类目树后会自动保存。",
    listText: "正在读取机会类目树快照…",
    detailText: "正在读取完整机会类目树…",
    async readList() {
      const list = await requestJson(`${API_PATH}?limit=100`);
      return Array.isArray(list) ? (list as CategoryTreeSnapshot[]) : [];
    },
    readDetail: async (id) => (await requestJson(`${API_PATH}/${encodeURIComponent(id)}`)) as CategoryTreeSnapshot,
    idOf: ({ id }) => id,
    linesOf: (snapshot) => [
      displayDate(snapshot.captured_at),
      `${snapshot.provider || "未知通道"} · ${snapshot.category_node_count || 0} 个节点`,
      `三级 ${snapshot.third_level_category_id || "-"} / 末级 ${snapshot.leaf_category_id || "-"}`,
    ],
    contentOf,
    fileNameOf: (snapshot) => snapshot.export_file_name || `机会类目树-${snapshot.id}.json`,
    keepsShown: true,
  });
  window.__AI_OPPORTUNITY_CATEGORY_TREE_SNAPSHOTS__ = viewer;
  injectStyles({
    styleId: "ai-opportunity-category-tree-style", dialogId: DIALOG_ID, prefix: "ai-tree",
    layer: 12_050, width: 1320, height: 860, margin: 52, sidebar: [330, 260], summaryColumns: 5, narrowBelow: 980, more: STYLES,
  });
  keepDrawerButton("ai-opportunity-category-tree-drawer-button", "类目树快照", viewer.open);
}

if (!window.__AI_OPPORTUNITY_CATEGORY_TREE_SNAPSHOTS_LOADED__) {
  window.__AI_OPPORTUNITY_CATEGORY_TREE_SNAPSHOTS_LOADED__ = true;
  start();
}
