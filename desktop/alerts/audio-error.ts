/** A sound that did not end by itself; callers tell the cases apart by the code. */
export class AudioError extends Error {
  constructor(
    readonly code: "AUDIO_STOPPED" | "AUDIO_STILL_RUNNING",
    message: string,
  ) {
    super(message);
  }
}

export const stoppedError = () => new AudioError("AUDIO_STOPPED", "提示音播放已停止");

export const stillRunningError = (component = "音频组件") =>
  new AudioError("AUDIO_STILL_RUNNING", `${component}尚未退出，请重新启动软件后再试听`);

export const isStillRunning = (error: unknown) => error instanceof AudioError && error.code === "AUDIO_STILL_RUNNING";
