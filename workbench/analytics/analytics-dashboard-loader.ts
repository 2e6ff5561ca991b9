/*
 * Loads the dashboard module and its style sheet side by side and yields the module once both are
 * there. Callers share one promise; a failure clears it, so that the next call tries again.
 */
import stylesheet from "./analytics-dashboard.css?url";

type DashboardModule = typeof import("./analytics-dashboard");

let loading: Promise<DashboardModule> | undefined;

/** The dashboard with its own style sheet, which the rest of the workbench never loads. */
export function loadDashboard(): Promise<DashboardModule> {
  loading ??= Promise.all([import("./analytics-dashboard"), applyStylesheet()]).then(
    ([dashboard]) => dashboard,
    (error: unknown) => {
      loading = undefined;
      throw error;
    },
  );
  return loading;
}

function applyStylesheet(): Promise<void> {
  // A link's href reads back as an absolute address, so the path is resolved before comparing.
  const address = new URL(stylesheet, document.baseURI).href;
  const present = [...document.querySelectorAll<HTMLLinkElement>('link[rel="stylesheet"]')].find(({ href }) => href === address);
  // A link without a sheet is still loading; it is waited for, not added twice.
  if (present?.sheet) return Promise.resolve();
  const link = present ?? Object.assign(document.createElement("link"), { rel: "stylesheet", href: address });
  return new Promise((resolve, reject) => {
    link.addEventListener("load", () => resolve());
    link.addEventListener("error", () => {
      // A retry that found the failed link would wait for events that never come.
      link.remove();
      reject(new Error("数据大屏样式加载失败，请重新进入"));
    });
    if (!present) document.head.append(link);
  });
}
