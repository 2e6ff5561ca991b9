import { useEffect, useReducer, useState, type ComponentType } from "react";
import type { DataLocationProgress, StartupStatus } from "../contracts/bridge";
import { loadKitStyles } from "./kit-styles";
import { progressText } from "./settings/data-location-progress";
import { hostBridge } from "./shared/bridge";
import { MIGRATION_PHASES } from "./tenant-ui/data-migration";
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

/** A short start, such as before a store authorization, finds the Core running and must not cost the seller what is being typed. */
const PATIENCE_MS = 2000;

interface Gate {
  status: StartupStatus;
  /** Whether the workbench stands. */
  isOpen: boolean;
  /** A move of the business data: the Core stops for it, and the seller reads how it goes and why it ended. */
  move?: { sentence: string; failed: boolean } | undefined;
}

type GateEvent = StartupStatus | DataLocationProgress | "late" | "back";

function follow(gate: Gate, event: GateEvent): Gate {
  if (event === "late") return { ...gate, isOpen: false };
  if (event === "back") return { status: gate.status, isOpen: true };
  if ("timestamp" in event) {
    const { phase } = event;
    return { ...gate, status: event, isOpen: phase === "ready" ? gate.isOpen || !gate.move : phase === "starting" && gate.isOpen && !gate.move };
  }
  const failed = event.phase === "failed";
  // A move that fails before the Core has stopped is told by the screen it was started on.
  return { ...gate, move: failed && gate.isOpen ? undefined : { sentence: moveSentence(event), failed } };
}

function moveSentence({ phase, message, completed, total }: DataLocationProgress): string {
  return phase in MIGRATION_PHASES ? progressText({ phase, completed, total }, MIGRATION_PHASES) : (message ?? "");
}

/** Shows the workbench while the local Core runs, and the start-up screen whenever it does not. */
export function StartupGate() {
  const bridge = hostBridge();
  const [{ status, isOpen, move }, accept] = useReducer(follow, undefined, (): Gate => ({
    status: statusNow("starting", "正在启动本地服务…"),
    isOpen: false,
  }));
  const [retrying, setRetrying] = useState(false);
  const [Workbench, setWorkbench] = useState<ComponentType>();

  // Loads while the local service starts. No lazy component: React would hold its placeholder for 300 ms.
  useEffect(() => void loadWorkbench().then((loaded) => setWorkbench(() => loaded)), []);

  useEffect(() => {
    if (!bridge) return undefined;
    const subscriptions = [bridge.onStartupStatus(accept), bridge.onDataLocationProgress(accept)];
    bridge
      .getStartupStatus()
      .then(accept, () => accept(statusNow("error", "无法读取本地服务状态，请重新启动应用。")));
    return () => subscriptions.forEach((unsubscribe) => unsubscribe());
  }, [bridge]);

  const isWaiting = isOpen && status.phase === "starting";
  useEffect(() => {
    if (!isWaiting) return undefined;
    const timer = setTimeout(accept, PATIENCE_MS, "late");
    return () => clearTimeout(timer);
  }, [isWaiting]);

  if (!bridge || isOpen) {
    return Workbench ? <Workbench /> : startupView({ activeStep: 1, message: "正在加载工作台…" });
  }

  if (status.phase !== "error") {
    if (!move) return startupView({ activeStep: 0, message: status.message || "正在启动本地服务…" });
    if (!move.failed) return startupView({ heading: "正在迁移数据，请勿退出", message: move.sentence });
    return startupView({
      heading: "数据迁移未完成，仍使用原目录",
      failed: true,
      message: move.sentence,
      actions: (
        <button type="button" className="is-primary" onClick={() => accept("back")}>
          返回工作台
        </button>
      ),
    });
  }

  const retry = async () => {
    setRetrying(true);
    try {
      accept(await bridge.retryApi());
    } catch {
      accept(statusNow("error", "无法重新启动本地服务，请重新启动应用。"));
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
