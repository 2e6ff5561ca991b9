/*
 * Moves a signed-in member's data directory in two calls. choose asks for a folder, has the script
 * preview the copy and holds one plan; execute has that plan confirmed, pauses and stops the Core,
 * copies, switches to the copy and relaunches. The host's state is compared again after the
 * dialogs and script runs, since the account or folders may change meanwhile. Once the pause has
 * been requested, a failure sends the Core back to work unless the host is quitting. Nothing here
 * deletes the source.
 */
import { randomUUID } from "node:crypto";
import { basename, isAbsolute, join, relative, resolve } from "node:path";
import type { DataLocationChoice, DataLocationProgress, DataLocationResult } from "../../contracts/bridge";
import { activateRoot, safeLocal } from "../business-data/relocation-pointer";
import { type PageHandlers, registerHandlers, type SenderCheck } from "../channels/channel-registry";
import type { ChannelRegistrar } from "../platform/types";
import type { PythonConfig } from "../shared/python-runtime";
import type { CorePauseRequest } from "./relocation-core";
import { runHelper } from "./relocation-helper";
import { messageOf } from "../shared/errors";
import { isLowerCaseUuid } from "../../contracts/checks/uuid";

const PLAN_LIFETIME_MS = 5 * 60_000;

/** The host's state as far as a relocation depends on it; read afresh after every wait. */
export interface RelocationContext {
  /** Signed in, not quitting, and with an active data root. */
  authorized: boolean;
  dataId: string;
  source: string;
  /** The user-data folder. */
  authDir: string;
  coreDir: string;
  python: PythonConfig;
  /** The data root comes from the host's environment. */
  configured: boolean;
  ready: boolean;
  forbidden: string[];
}

export interface RelocationPlan {
  id: string;
  expires: number;
  source: string;
  target: string;
  bytes: number;
  files: number;
  warnings?: { message: string }[];
}

export interface RelocationCollaborators {
  /** Fails while an export or a download runs. */
  context(): RelocationContext;
  chooseDirectory(): Promise<string | undefined>;
  confirm(plan: RelocationPlan): Promise<boolean>;
  api(request: CorePauseRequest): Promise<{ quiesced?: unknown }>;
  stopCore(): Promise<void>;
  /** Starts the Core and what depends on it again, on whatever directory is valid then. */
  restartOld(): Promise<unknown>;
  progress(progress: DataLocationProgress): void;
  relaunch(): void;
  helper?: typeof runHelper;
  activate?: typeof activateRoot;
}

export interface DataRelocation {
  choose(): Promise<DataLocationChoice>;
  execute(planId: unknown): Promise<DataLocationResult>;
  isBusy(): boolean;
  /** Ends a running copy when the host quits; nothing is started again afterwards. */
  dispose(): void;
  register(channels: ChannelRegistrar, assertTrustedIpcSender: SenderCheck): PageHandlers<
    "app:data-location-info" | "app:data-location-choose" | "app:data-location-execute"
  >;
}

/**
 * The same folder counts as inside. Seen from "/data", "/data/a" gives "a" and is inside, while
 * "/database" gives "../database" and is not. Comparing the whole first segment keeps a folder
 * named "..cache" inside, and an absolute result means another Windows drive.
 */
function isInside(path: string, folder: string): boolean {
  const way = relative(resolve(folder), resolve(path));
  return way === "" || (!isAbsolute(way) && way.split(/[\\/]/)[0] !== "..");
}

const overlaps = (a: string, b: string) => isInside(a, b) || isInside(b, a);

export function createController(collaborators: RelocationCollaborators): DataRelocation {
  const { helper = runHelper, activate = activateRoot, progress } = collaborators;
  // Aborted by dispose and never renewed. The helper receives its signal, and resumeCore reads it
  // to leave the Core alone.
  const ending = new AbortController();
  let busy = false;
  // The one plan that execute accepts, with the context it was previewed under as the basis for
  // later comparisons.
  let held: { plan: RelocationPlan; context: RelocationContext } | undefined;

  function readContext(): RelocationContext {
    const context = collaborators.context();
    if (!context.authorized || !isLowerCaseUuid(context.dataId)) throw new Error("请先登录当前会员账号");
    if (context.configured) throw new Error("当前通过启动参数指定数据目录，暂不支持界面迁移");
    return context;
  }

  // Also throws when the member has signed out, through readContext. Readiness is not compared;
  // only choose requires it.
  function requireUnchanged(before: RelocationContext): void {
    const now = readContext();
    if (now.dataId !== before.dataId || now.source !== before.source || now.authDir !== before.authDir) {
      throw new Error("账号或数据目录已变化，已停止迁移");
    }
  }

  function runScript(mode: "preview" | "migrate", context: RelocationContext, target: string) {
    const { source, dataId, coreDir, python } = context;
    const onProgress = mode === "migrate" ? progress : () => undefined;
    return helper({ mode, source, target, dataId, coreDir, python, signal: ending.signal, onProgress });
  }

  // The copy keeps the name of the source: "/disk" chosen for "/data/abc" gives "/disk/abc". A
  // target that contains a protected folder is refused just like one that lies within it.
  function targetIn(parent: string, { source, authDir, coreDir, forbidden }: RelocationContext): string {
    const target = join(safeLocal(parent), basename(source));
    if ([source, authDir, coreDir, ...forbidden].some((folder) => overlaps(target, folder))) {
      throw new Error("不能选择原目录、程序目录或系统授权目录及其父子目录");
    }
    return target;
  }

  async function choose(): Promise<DataLocationChoice> {
    if (busy) throw new Error("迁移操作正在进行");
    busy = true;
    // Even a choice that is then cancelled or fails invalidates the earlier plan.
    held = undefined;
    try {
      const context = readContext();
      if (!context.ready) throw new Error("请等待本地服务就绪后再迁移");
      const parent = await collaborators.chooseDirectory();
      if (!parent) return { cancelled: true };
      requireUnchanged(context);
      const target = targetIn(parent, context);
      const preview = (await runScript("preview", context, target)) as Pick<RelocationPlan, "bytes" | "files" | "warnings">;
      requireUnchanged(context);
      const { source } = context;
      // The lifetime starts once the preview is done, so a slow preview does not use it up.
      held = { plan: { ...preview, source, target, id: randomUUID(), expires: Date.now() + PLAN_LIFETIME_MS }, context };
      return { ...preview, source, target, planId: held.plan.id };
    } finally {
      busy = false;
    }
  }

  async function copyAndSwitch({ source, target }: RelocationPlan, context: RelocationContext): Promise<void> {
    const { dataId } = context;
    const result = await runScript("migrate", context, target);
    // The copy can take long; without this check the switch could be made for a member who has
    // left meanwhile.
    requireUnchanged(context);
    // The script must repeat exactly what was asked of it before the pointer is touched; an exit
    // without an error is not enough.
    const isConfirmed =
      result["status"] === "verified" &&
      result["target"] === target &&
      result["source"] === source &&
      result["data_id"] === dataId;
    if (!isConfirmed) throw new Error("迁移返回内容与已确认目标不一致");
    await activate(context.authDir, dataId, source, target);
  }

  /** Brings the Core back to work on the old directory. Its own failures show in the start-up status. */
  async function resumeCore(reached: "pause" | "stop"): Promise<void> {
    if (ending.signal.aborted) return;
    // A failed restart must neither hide the error that led here nor prevent the release below.
    if (reached === "stop") await collaborators.restartOld().catch(() => undefined);
    // The restart adopts a Core that was never stopped, and that one is still paused.
    await collaborators.api("release").catch(() => undefined);
  }

  async function execute(planId: unknown): Promise<DataLocationResult> {
    if (busy) throw new Error("迁移操作正在进行");
    // A plan is already expired at the exact moment of its limit. An unknown id gets the same
    // message.
    if (!held || held.plan.id !== planId || Date.now() >= held.plan.expires) throw new Error("迁移预览已过期，请重新选择目录");
    const { plan, context } = held;
    requireUnchanged(context);
    // No await lies between the busy check and this line, so two calls cannot both get past it.
    busy = true;
    let reached: "confirm" | "pause" | "stop" = "confirm";
    try {
      if (!(await collaborators.confirm(plan))) return { cancelled: true };
      requireUnchanged(context);
      progress({ phase: "waiting", message: "等待当前请求结束并检查任务" });
      // Set before the request, because a pause may have taken effect even when its answer is lost
      // or negative; the release is then still sent.
      reached = "pause";
      const { quiesced } = await collaborators.api("quiesce");
      if (quiesced !== true) throw new Error("未能安全暂停本地服务");
      requireUnchanged(context);
      // Set before the stop for the same reason: a stop that fails partway must still lead to a
      // restart.
      reached = "stop";
      await collaborators.stopCore();
      await copyAndSwitch(plan, context);
    } catch (error) {
      // Awaited before busy is cleared, so no new choice or run can begin while the Core is coming
      // back.
      if (reached !== "confirm") await resumeCore(reached);
      progress({ phase: "failed", message: messageOf(error) || "迁移未完成，原目录已保留" });
      throw error;
    } finally {
      busy = false;
    }
    // Reached only on success. After a refusal or a failure the plan stays usable until it
    // expires.
    held = undefined;
    progress({ phase: "complete", message: "校验通过，原目录已保留，正在重启到新目录" });
    collaborators.relaunch();
    return { migrated: true, target: plan.target, originalRetained: true };
  }

  return {
    choose,
    execute,
    isBusy: () => busy,
    dispose: () => ending.abort(),
    register: (channels, assertTrustedIpcSender) =>
      registerHandlers(channels, assertTrustedIpcSender, {
        "app:data-location-info": () => ({ source: readContext().source, busy }),
        "app:data-location-choose": (...args) => {
          // The page cannot name a folder; the path comes from chooseDirectory alone.
          if (args.length > 0) throw new Error("请选择本机目录，不接受传入路径");
          return choose();
        },
        "app:data-location-execute": execute,
      }),
  };
}
