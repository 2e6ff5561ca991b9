/*
 * Runs one hidden PowerShell process for each probe or playback and returns the sound's length
 * from its output. run refuses to start while a killed process still exists, then starts the
 * script, awaits it and parses what it printed. The map of operations lets stop end playbacks
 * alone and dispose end both kinds.
 */
import { isAbsolute } from "node:path";
import { stillRunningError, stoppedError } from "./audio-error";
import { type HiddenProcess, type PowerShellTools, startHiddenPowerShell, systemTools } from "./hidden-powershell";
import { MEDIA_SCRIPT } from "./media-script";
import { MAX_DURATION_MS } from "./sound-bytes";

export interface SoundLength {
  durationMs: number;
}

/**
 * Time limits in milliseconds. Playing needs more than the 30000 of the longest sound; 15000 are
 * left for starting up.
 */
const MODES = { probe: 15_000, play: 45_000 };
type Mode = keyof typeof MODES;

/** Measures and plays sound files through the media player of Windows. */
export function createWindowsAudioDriver(options: Partial<PowerShellTools> = {}) {
  const tools = { ...systemTools, ...options };
  const operations = new Map<HiddenProcess, Mode>();
  /** Killed, and still there after the grace period. */
  const stuck = new Set<HiddenProcess>();

  async function run(mode: Mode, file: string): Promise<SoundLength> {
    // Entries stay in the set, so each is asked again: a process that has ended since no longer
    // blocks.
    if ([...stuck].some((process) => process.exists())) throw stillRunningError();
    if (tools.platform !== "win32") throw new Error("当前系统暂不支持本地提示音播放");
    if (!isAbsolute(file)) throw new Error("本地音频路径无效");
    const operation = startHiddenPowerShell(
      {
        script: MEDIA_SCRIPT,
        switches: ["-STA"],
        environment: { CORVEL_ORDER_AUDIO_FILE: file, CORVEL_ORDER_AUDIO_MODE: mode },
        timeLimitMs: MODES[mode],
        maxOutput: 4096,
        errors: {
          notStarted: "无法启动本地音频组件",
          failed: "无法读取或播放此音频，请使用有效的WAV或MP3文件",
          timedOut: "音频处理超时，请重新选择提示音",
          tooMuchOutput: "音频组件返回异常",
          stillRunning: stillRunningError,
        },
      },
      tools,
    );
    operations.set(operation, mode);
    try {
      // The await must stay inside the try, or the finally would run while the process is still
      // working and count it as stuck.
      return readLength(await operation.result);
    } finally {
      if (operation.exists()) stuck.add(operation);
      else operations.delete(operation);
    }
  }

  const endAll = (modes: Mode[]) => {
    for (const [operation, mode] of operations) if (modes.includes(mode)) operation.end(stoppedError());
  };

  return {
    probe: (file: string) => run("probe", file),
    play: (file: string) => run("play", file),
    stop: () => endAll(["play"]),
    dispose: () => endAll(["play", "probe"]),
  };
}

function readLength(output: string): SoundLength {
  try {
    // Output of null makes the destructuring throw, which the catch takes as well.
    const { durationMs } = JSON.parse(output) as Partial<SoundLength>;
    if (typeof durationMs === "number" && durationMs > 0 && durationMs <= MAX_DURATION_MS) return { durationMs };
  } catch {
    // Told below like a missing length.
  }
  throw new Error("无法确认音频时长，请选择30秒以内的WAV或MP3文件");
}
