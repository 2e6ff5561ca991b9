// The inspection of a collected product: did everything arrive that the source page offered?
import type { CaptureInspectionReport, CaptureInspectionRow } from "../../contracts/core/products";
import { getCaptureInspection } from "../core-api/imports";
import { makeElement as element } from "../shared/document/make-element";
import { errorMessageOr } from "../shared/requests/error-message";
import "./capture-inspection.css";

/**
 * The dialog now on show, kept so that opening another inspection can close it first.
 */
let openDialog: HTMLDialogElement | undefined;

/**
 * Shows the dialog with a waiting text at once, then replaces its body with the report or with an
 * error message.
 */
export function openCaptureInspection(productId: string): void {
  openDialog?.close();
  const request = new AbortController();
  const close = element("button", "plain-button", "关闭");
  const caption = element("strong", "", "采集资料验收");
  const body = element("div", "capture-inspection-body", "正在核对来源记录、SKU、图片和价格…");
  const dialog = element("dialog", "capture-inspection-dialog", element("header", "", caption, close), body);
  dialog.ariaLabel = "采集资料验收";
  close.addEventListener("click", () => dialog.close());
  // Cleanup hangs on the close event because Escape, the button and a newer inspection all end
  // there. It aborts the request and takes the dialog out of the document.
  dialog.addEventListener("close", () => {
    request.abort();
    dialog.remove();
    // The close event arrives after close() has returned, when a newer dialog may already be
    // registered; without this test the old one would clear its successor's entry.
    if (openDialog === dialog) openDialog = undefined;
  });
  // Has to come before showModal, which throws for a dialog outside the document.
  document.body.append(dialog);
  dialog.showModal();
  openDialog = dialog;

  getCaptureInspection(productId, request.signal)
    .then((report) => dialog.isConnected && body.replaceChildren(...reportElements(report)))
    .catch((error: unknown) => {
      // An abort rejects after its dialog is gone, so there is nobody left to tell. The same
      // handler also catches errors thrown while the report is being built.
      if (!dialog.isConnected) return;
      body.replaceChildren(element("p", "capture-inspection-warning", `暂时无法完成验收：${errorMessageOr(error, "采集资料不完整，请重新采集后再试")}`));
    });
}

function reportElements(report: CaptureInspectionReport): HTMLElement[] {
  // Issues come before warnings in one joined line, which is left out when both lists are empty.
  const notices = [...report.issues, ...report.warnings];
  // The counts use ?? for their fallbacks, so a real 0 is shown as 0 and just an absent value
  // becomes a dash or "未提供".
  const metric = (caption: string, value: string | number) =>
    element("div", "", element("small", "", caption), element("strong", "", String(value)));
  return [
    element("h3", "", report.title),
    element("small", "capture-inspection-muted", report.sku),
    element("div", `capture-inspection-verdict ${report.can_save ? "pass" : "warn"}`, report.label),
    element(
      "div",
      "capture-inspection-metrics",
      metric("款色 实采 / 应采", `${report.actual_colors ?? "—"} / ${report.expected_colors ?? "未提供"}`),
      metric("SKU 实采 / 应采", `${report.actual_skus ?? "—"} / ${report.expected_skus ?? "未提供"}`),
      metric("源商品图片", report.source_image_count ?? "—"),
    ),
    ...(notices.length ? [element("p", "capture-inspection-warning", notices.join("；"))] : []),
    element(
      "p",
      "capture-inspection-muted",
      "源商品图片与热图库额外素材分别管理。本验收不等同于 AI 文案清洗完成或 SHEIN 发布成功。",
    ),
    element("div", "capture-inspection-table", rowTable(report.rows)),
  ];
}

function rowTable(rows: readonly CaptureInspectionRow[]): HTMLElement {
  // The order must match the cells in tableRow. Here the expected count comes first, whereas the
  // metrics above put the actual one first.
  const headings = ["款色", "SKU 应采 / 实采", "源图 应采 / 实采", "价格检查", "验收结果"];
  return element(
    "table",
    "",
    element("thead", "", element("tr", "", ...headings.map((heading) => element("th", "", heading)))),
    element("tbody", "", ...rows.map(tableRow)),
  );
}

function tableRow(row: CaptureInspectionRow): HTMLElement {
  // Judged by the wording of the issues: one that mentions "价格" or "币种" turns the price cell to
  // "待核对". Warnings don't affect it, and changed wording in the report would.
  const priceInDoubt = row.issues.some((issue) => issue.includes("价格") || issue.includes("币种"));
  // A ready row shows just the pass mark, even if it lists issues; its warnings still appear
  // beneath.
  const result = row.ready
    ? element("b", "capture-inspection-ok", "通过")
    : element("span", "capture-inspection-warning", row.issues.join("；"));
  const warnings = row.warnings.length ? [element("small", "capture-inspection-muted", row.warnings.join("；"))] : [];
  return element(
    "tr",
    "",
    element("td", "", row.label),
    element("td", "", `${row.expected_skus ?? "未知"} / ${row.actual_skus ?? "—"}`),
    element("td", "", `${row.expected_images ?? "未知"} / ${row.image_count ?? "—"}`),
    element("td", "", priceInDoubt ? "待核对" : `${row.currency ?? "—"} · 已检查`),
    element("td", "", result, ...warnings),
  );
}
