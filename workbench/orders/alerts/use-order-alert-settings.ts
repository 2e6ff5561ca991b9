/*
 * Reads the host's alert status, follows its changes and wraps each settings call with shared busy
 * and error handling. The first answer and later pushes pass through the same function, so the
 * newest one to arrive is shown. Actions clear the old error, call the host and store either its
 * answer or a fixed failure text.
 */
import { useEffect, useState } from "react";
import type { OrderAlertStatus, WindowBridge } from "../../../contracts/bridge";
import { hostBridge } from "../../shared/bridge";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";

/**
 * Also compared by value in the effect below, to tell a failed read from a failed action.
 */
const UNREAD = "提醒状态读取失败";
const PREVIEW_FAILED = "提示音试听未完成，请检查音频文件、系统音量或语音组件后重试。";
const CHOICE_FAILED = "选择音频失败，请确认文件为有效的 WAV 或 MP3，大小不超过 10 MiB、时长不超过 30 秒。";

/** The host's alert status, and one call to the host at a time. Its own error texts stay with it. */
export function useOrderAlertSettings() {
  const bridge = hostBridge();
  const [status, setStatus] = useState<OrderAlertStatus>();
  const [error, setError] = useState("");
  const [soundNotice, setSoundNotice] = useState("");
  const { busy, run: runAlone } = useGuardedOperation();

  useEffect(() => {
    // Without this call the status stays undefined, and the dialog keeps its controls locked.
    if (!bridge?.getOrderAlertStatus) return undefined;
    let shown = true;
    const show = (value: OrderAlertStatus) => {
      if (!shown) return;
      setStatus(value);
      // An arriving status disproves only the read failure. The error of a failed save or test
      // stays until the next action.
      setError((current) => (current === UNREAD ? "" : current));
    };
    bridge.getOrderAlertStatus().then(show, () => {
      if (shown) setError(UNREAD);
    });
    const unsubscribe = bridge.onOrderAlertStatus?.(show);
    return () => {
      // A read still under way cannot be withdrawn, so its late answer is ignored through this
      // flag.
      shown = false;
      unsubscribe?.();
    };
  }, [bridge]);

  const run = (failure: string, call: (host: WindowBridge) => Promise<void>) =>
    runAlone(async () => {
      if (!bridge) return;
      setError("");
      try {
        await call(bridge);
      } catch {
        // Whatever the host threw is replaced by the text of the action, so the member does not
        // see raw errors.
        setError(failure);
      }
    });

  const runSound = (failure: string, call: (host: WindowBridge) => Promise<void>) => {
    // Removes the notice of the last sound action, which would otherwise stand beside a new
    // failure.
    setSoundNotice("");
    return run(failure, call);
  };

  // An older or reduced host may lack the sound calls; the flags let the buttons be disabled
  // before such a call is tried.
  return {
    status,
    busy,
    error,
    soundNotice,
    canChangeSound: {
      select: bridge?.selectOrderAlertAudio !== undefined,
      preview: bridge?.previewOrderAlertAudio !== undefined,
      reset: bridge?.resetOrderAlertAudio !== undefined,
    },
    saveSwitches: (switches: { enabled: boolean; voice: boolean }) =>
      run("提醒设置保存失败，请重试", async (host) => setStatus(await host.setOrderAlertPreferences(switches))),
    test: () =>
      run("提醒测试未完成，请等待本地服务就绪", async (host) => {
        await host.testOrderAlert();
      }),
    selectSound: () =>
      runSound(CHOICE_FAILED, async (host) => {
        const { canceled, status: changed } = await host.selectOrderAlertAudio();
        // Closing the file choice is no failure: status and sound stay, and no notice appears.
        if (canceled) return;
        setStatus(changed);
        setSoundNotice("已选择本地音频，播放提示音开关保持不变。");
      }),
    previewSound: () =>
      runSound(PREVIEW_FAILED, async (host) => {
        const { played, fallback } = await host.previewOrderAlertAudio();
        // An answer without sound is turned into an error, so it ends in the same failure text as
        // a rejected call.
        if (!played) throw new Error("Nothing was played");
        setSoundNotice(fallback ? "文件播放失败，已回退到系统语音试听。" : "试听完成。");
      }),
    resetSound: () =>
      runSound("恢复系统语音失败，请重试。", async (host) => {
        setStatus(await host.resetOrderAlertAudio());
        setSoundNotice("已恢复 Windows 系统语音，播放提示音开关保持不变。");
      }),
  };
}
