/*
 * Shows the state of the new-order alert on a button and opens a dialog with its switches, sound
 * choice and test. The settings hook supplies the status, the errors and the host calls, so the
 * components keep only whether the dialog is open. A change travels through the hook to the host,
 * and the controls show the status that comes back. Controls that change or test something stay
 * locked while a call runs or no status has arrived.
 */
import { Button, Checkbox } from "antd";
import { useState } from "react";
import type { OrderAlertStatus } from "../../../contracts/bridge";
import { bringIntoView } from "../../shared/document/bring-into-view";
import { formatDateTime } from "../../shared/date-time";
import { LockedModal } from "../../shared/page/locked-modal";
import { useOrderAlertSettings } from "./use-order-alert-settings";
import "./order-notification-settings.css";

/**
 * Keyed by plain strings, so a phase that is not listed gives undefined and phaseLabel uses its
 * fallback text.
 */
const PHASES: Record<string, string> = {
  waiting: "等待就绪",
  checking: "检查中",
  ready: "运行中",
  retrying: "同步异常",
  disabled: "已关闭",
};

function phaseLabel(status: OrderAlertStatus | undefined, error: string): string {
  // Without a status, an error means that something failed; no error means that the answer is
  // still awaited.
  if (!status) return error ? "状态异常" : "读取中";
  // The switch outranks the phase: a status that is not enabled reads as off even if its phase is
  // ready. Enabled with phase ready gives 运行中, and enabled with an unlisted phase gives 等待检查.
  return status.enabled ? (PHASES[status.phase] ?? "等待检查") : "已关闭";
}

/** The button of the new-order alert, with its settings. */
export function OrderNotificationSettings() {
  const [open, setOpen] = useState(false);
  // Called here and not inside the dialog, so the button's label follows the host while the dialog
  // is closed.
  const settings = useOrderAlertSettings();
  const { status, busy, error } = settings;
  const close = () => setOpen(false);
  // Without a status the switches below would be drawn from defaults, and saving one would send a
  // guessed value for the other.
  const locked = busy || !status;
  const { enabled = false, voice = false } = status ?? {};

  // Each checkbox sends both switches, the changed one from the event and the other from the last
  // status. The box itself follows the status, so a failed save leaves it as it was. The error
  // paragraph is keyed by its text: a different error makes a new element, and its ref brings it
  // into view again.
  return (
    <>
      <Button title={status?.message} onClick={() => setOpen(true)}>
        新订单提醒 · {phaseLabel(status, error)}
      </Button>
      <LockedModal
        open={open}
        width={520}
        title="新订单提醒"
        busy={busy}
        onCancel={close}
        footer={
          <Button disabled={busy} onClick={close}>
            关闭
          </Button>
        }
      >
        <div className="order-alert-settings">
          <p>软件运行且在线登录时，约每 60 秒检查全部已授权店铺。首次同步历史订单不提醒；后续新订单合并提示并去重。</p>
          <p>最小化或切换页面仍生效；完全退出软件后停止。网络异常时会延迟并自动重试，这不是平台实时推送。</p>
          <Checkbox checked={enabled} disabled={locked} onChange={({ target }) => void settings.saveSwitches({ enabled: target.checked, voice })}>
            开启新订单提醒与自动检查
          </Checkbox>
          <Checkbox checked={voice} disabled={locked} onChange={({ target }) => void settings.saveSwitches({ enabled, voice: target.checked })}>
            播放提示音（系统语音或所选音频）
          </Checkbox>
          <AlertSound settings={settings} locked={locked} />
          <small>语音使用 Windows 本地语音组件；未安装中文语音时使用系统默认英文提示。桌面通知受 Windows 通知设置影响。</small>
          <div className="order-alert-state">
            <div>
              <p role="status">{status?.message ?? "此预览环境不提供桌面提醒"}</p>
              {status?.lastCheckedAt && <small>最近检查：{formatDateTime(status.lastCheckedAt)}</small>}
              {error && (
                <p key={error} ref={bringIntoView} className="order-problem" role="alert">
                  {error}
                </p>
              )}
            </div>
            <Button disabled={locked} onClick={() => void settings.test()}>
              测试弹窗提醒
            </Button>
          </div>
        </div>
      </LockedModal>
    </>
  );
}

function AlertSound({ settings, locked }: { settings: ReturnType<typeof useOrderAlertSettings>; locked: boolean }) {
  const { status, canChangeSound, soundNotice } = settings;
  const sound = status?.audio;
  // A missing status counts as the system voice here, which also keeps the reset button disabled.
  const isCustom = sound?.mode === "file";
  // Null leaves the length out of the line; 12.34 would appear as 12.3 秒.
  const seconds = isCustom ? sound.durationSeconds : null;
  // Each button needs an unlocked dialog and a host that offers its call. Reset also needs a
  // chosen file, since there is nothing to go back from otherwise.
  return (
    <section className="order-alert-sound">
      <p>
        当前提示音：<strong>{isCustom ? sound.fileName || "已选择本地音频" : "Windows 系统语音"}</strong>
        {seconds !== null && ` · ${seconds.toFixed(1)} 秒`}
      </p>
      <div className="order-alert-sound-actions">
        <Button disabled={locked || !canChangeSound.select} onClick={() => void settings.selectSound()}>
          选择本地音频
        </Button>
        <Button disabled={locked || !canChangeSound.preview} onClick={() => void settings.previewSound()}>
          试听提示音
        </Button>
        <Button disabled={locked || !canChangeSound.reset || !isCustom} onClick={() => void settings.resetSound()}>
          恢复系统语音
        </Button>
      </div>
      <small>支持 WAV、MP3，最大 10 MiB、最长 30 秒。音频副本仅保存在本机当前账号，不会上传。</small>
      <p>仅试听，不改变开关，也不会触发新订单弹窗。自动播放失败时回退到系统语音，弹窗提醒仍保留。</p>
      {soundNotice && (
        <p className="order-notice" role="status">
          {soundNotice}
        </p>
      )}
    </section>
  );
}
