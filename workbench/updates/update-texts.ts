/*
 * Turns a host state into what the update button and dialog display. The table of texts is also
 * the list of statuses this code accepts: isKnownState admits a state by looking it up there, and
 * describeUpdate relies on that when it reads the title and default message. Everything here is
 * computed from the arguments, with no state kept between calls.
 */
import type { SoftwareUpdateState, SoftwareUpdateStatus } from "../../contracts/bridge";

/** "not_configured" comes from hosts without an update service. */
export type KnownStatus = SoftwareUpdateStatus | "not_configured";

/**
 * Everything but the status may be absent, so readers need a fallback for each other field.
 */
export type UpdateState = Partial<Omit<SoftwareUpdateState, "status">> & { status: KnownStatus };

/**
 * The Record type makes the compiler demand an entry for each new status.
 */
const TEXTS: Record<KnownStatus, { title: string; text: string }> = {
  idle: { title: "软件更新", text: "启动后自动检查新版本，安装前由你确认。" },
  checking: { title: "正在检查新版本", text: "正在连接更新服务器…" },
  not_configured: { title: "在线更新服务尚未开放", text: "更新入口已就绪，发布后可在这里获取新版本。" },
  disabled: { title: "请在已安装的软件中检查更新", text: "开发预览不会连接线上更新服务。" },
  up_to_date: { title: "当前已是最新版本", text: "本次检查未发现更新版本。" },
  available: { title: "发现新版本", text: "查看本次更新内容，下载时可以继续使用工作台。" },
  downloading: { title: "正在下载更新", text: "下载期间可以关闭此窗口，继续使用软件。" },
  cancelling: { title: "正在取消下载", text: "正在停止下载，请稍候。" },
  verifying: { title: "正在校验安装包", text: "正在检查文件是否完整，请稍候。" },
  downloaded: { title: "更新已准备好", text: "请等待采集、AI 生成和发布任务完成，再退出安装。" },
  installing: { title: "正在启动安装程序", text: "软件即将退出，安装完成后重新打开。" },
  error: { title: "暂时无法完成更新", text: "请检查网络或代理后重试。" },
};

const BUSY: readonly KnownStatus[] = ["checking", "downloading", "cancelling", "verifying", "installing"];

/**
 * Checks own keys, so an inherited name such as "toString" isn't taken for a status. Other fields
 * are not checked, hence the number conversions below.
 */
export function isKnownState(state: { status?: string } | undefined): state is UpdateState {
  return state?.status !== undefined && Object.hasOwn(TEXTS, state.status);
}

/** What the button and the dialog show of a state. */
export function describeUpdate(state: UpdateState) {
  const { status, version } = state;
  // An error or a download keeps counting as an update as long as its version is known.
  const hasUpdate = Boolean(version) && status !== "up_to_date";
  // Missing or unreadable figures become 0 and the rest is held to 0–100, so 130 gives 100.
  const percent = Math.min(100, Math.max(0, Number(state.percent) || 0));
  const caption = () => {
    if (status === "downloading") return `下载中 ${Math.round(percent)}%`;
    if (status === "downloaded") return "更新已就绪";
    return hasUpdate ? "发现新版本" : "检查更新";
  };
  return {
    title: TEXTS[status].title,
    message: state.message || TEXTS[status].text,
    caption: caption(),
    busy: BUSY.includes(status),
    /** Opening the dialog looks for news unless it has some, or is at work on it. */
    checksOnOpening: !BUSY.includes(status) && status !== "available" && status !== "downloaded",
    hasUpdate,
    percent,
  };
}

/**
 * Counts 1024 × 1024 bytes to the megabyte: 1572864 gives "1.5 MB".
 */
export function megabytes(bytes: unknown): string {
  return `${(Math.max(0, Number(bytes) || 0) / 1024 / 1024).toFixed(1)} MB`;
}
