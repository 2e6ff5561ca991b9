import { useEffect, useState, type ComponentType } from "react";
import type { StartupStatus } from "../contracts/bridge";
import { loadKitStyles } from "./kit-styles";
import { hostBridge } from "./shared/bridge";
import { startupView } from "./workbench-visuals";

/** The workbench with its first screen: a placeholder for one that is still on its way would stand for 300 ms. */
async function loadApp(): Promise<ComponentType> {
  const { App, firstScreen } = await import("./app");
  await firstScreen;
  return App;
}

async function loadWorkbench(): Promise<ComponentType> {
  try {
    const [App] = await Promise.all([loadApp(), loadKitStyles()]);
    return App;
  } catch (error) {
    console.error("The workbench could not be loaded", error);
    return WorkbenchMissing;
  }
}

function WorkbenchMissing() {
  return startupView({
    activeStep: 1,
    failed: true,
    message: "工作台资源加载失败，请重新加载。",
    actions: (
      <button type="button" className="is-primary" onClick={() => window.location.reload()}>
        重新加载
      </button>
    ),
  });
}

const statusNow = (phase: StartupStatus["phase"], message: string): StartupStatus => ({
  phase,
  message,
  timestamp: new Date().toISOString(),
});

/** Shows the workbench while the local Core runs, and the start-up screen whenever it does not. */
export function StartupGate() {
  const bridge = hostBridge();
  const [status, setStatus] = useState(() => statusNow("starting", "正在启动本地服务…"));
  const [retrying, setRetrying] = useState(false);
  const [Workbench, setWorkbench] = useState<ComponentType>();

  // Loads while the local service starts. No lazy component: React would hold its placeholder for 300 ms.
  useEffect(() => void loadWorkbench().then((loaded) => setWorkbench(() => loaded)), []);

  useEffect(() => {
    if (!bridge) return undefined;
    let mounted = true;
    const accept = (next: StartupStatus) => mounted && setStatus(next);
    const unsubscribe = bridge.onStartupStatus(accept);
    bridge
      .getStartupStatus()
      .then(accept, () => accept(statusNow("error", "无法读取本地服务状态，请重新启动应用。")));
    return () => {
      mounted = false;
      unsubscribe();
    };
  }, [bridge]);

  if (!bridge || status.phase === "ready") {
    return Workbench ? <Workbench /> : startupView({ activeStep: 1, message: "正在加载工作台…" });
  }

  if (status.phase !== "error") {
    return startupView({ activeStep: 0, message: status.message || "正在启动本地服务…" });
  }

  const retry = async () => {
    setRetrying(true);
    try {
      setStatus(await bridge.retryApi());
    } catch {
      setStatus(statusNow("error", "无法重新启动本地服务，请重新启动应用。"));
    } finally {
      setRetrying(false);
    }
  };

  return startupView({
    activeStep: 0,
    failed: true,
    message: status.message,
    actions: (
      <>
        <button type="button" onClick={() => void bridge.openLogs().catch(() => undefined)}>
          打开日志
        </button>
        <button type="button" className="is-primary" disabled={retrying} onClick={() => void retry()}>
          {retrying ? "正在重试…" : "重试启动"}
        </button>
      </>
    ),
  });
}
