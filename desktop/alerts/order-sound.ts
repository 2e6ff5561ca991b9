/*
 * Plays the new-order alert as the member's own file or as speech, and manages the choice of that
 * file. `speak` and `preview` go through a queue that calls `perform`, which tries the stored copy
 * and falls back to speech. `select` and `reset` change the shared `selection` through `commit`,
 * so disk and memory agree, and then stop what is playing. After `dispose` no sound can be played
 * or chosen again.
 */
import { basename, extname, isAbsolute } from "node:path";
import { stat } from "node:fs/promises";
import type { OrderAudioPreview, OrderAudioState } from "../../contracts/bridge";
import type { Dialogs } from "../platform/types";
import { isStillRunning } from "./audio-error";
import type { PowerShellTools } from "./hidden-powershell";
import { assertSpokenCount, createOrderSpeaker, MAX_SPOKEN, type OrderSpeaker } from "./order-speaker";
import { type Announcement, createPlaybackQueue } from "./playback-queue";
import { assertSoundSize, isSoundFormat, SOUND_FORMATS, validateBytes } from "./sound-bytes";
import { createSoundVault, readSound, sha256, type SoundSelection } from "./sound-vault";
import { createWindowsAudioDriver } from "./windows-audio-driver";

export interface OrderAudioOptions extends Partial<PowerShellTools> {
  /** The user-data folder. */
  directory: string;
  /** The member's data id. */
  accountId: string;
  chooseFile: Dialogs["chooseFile"];
  /** Whether the member's sound may be changed or played now. */
  canConfigure(): boolean;
  onChange(): void;
  /** A sound of the member's own could not be played and was spoken instead. */
  onFallback(message: string): void;
}

export interface OrderAudioController extends OrderSpeaker {
  state(): OrderAudioState;
  speak(count: number, options?: { test: boolean }): Promise<OrderAudioPreview>;
  preview(): Promise<OrderAudioPreview>;
  select(): Promise<{ canceled: boolean; audio: OrderAudioState }>;
  reset(): OrderAudioState;
  dispose(): void;
}

const DEFAULT_AUDIO: OrderAudioState = { mode: "system", fileName: "", format: null, durationSeconds: null };

/** The sound of the member's new-order alert: speech, or a file of the member's own. */
export function createOrderAudioController(options: OrderAudioOptions): OrderAudioController {
  const vault = createSoundVault(options.directory, options.accountId);
  const driver = createWindowsAudioDriver(options);
  const speaker = createOrderSpeaker(options);
  const queue = createPlaybackQueue(perform);
  let selection = vault.load();
  let disposed = false;
  let choosing = false;

  // Called again after waits, because the member can sign out while a dialog or file operation is
  // open.
  function requireActive(): void {
    if (disposed || !options.canConfigure()) throw new Error("请在当前账号登录完成后设置提示音");
  }

  function state(): OrderAudioState {
    const { current } = selection;
    if (!current) return DEFAULT_AUDIO;
    const { fileName, format, durationMs } = current;
    // Rounds to hundredths of a second: 1234 ms gives 123.4, then 123, then 1.23.
    return { mode: "file", fileName, format, durationSeconds: Math.round(durationMs / 10) / 100 };
  }

  // Saves first: if the write throws, `selection` still names the old sound and `onChange` is not
  // called.
  function commit(changed: SoundSelection): void {
    requireActive();
    vault.save(changed);
    selection = changed;
    options.onChange();
  }

  // Splits a merged count into what one speech accepts: 1200 becomes 500, 500 and 200. The check
  // after each part keeps a stop from being followed by the next one.
  async function speakAll({ count, test }: Announcement, assertGoing: () => void): Promise<void> {
    for (let left = count; left > 0; left -= MAX_SPOKEN) {
      await speaker.speak(Math.min(left, MAX_SPOKEN), { test });
      assertGoing();
    }
  }

  async function perform(announcement: Announcement, assertGoing: () => void): Promise<OrderAudioPreview> {
    // Read once, so a selection changed during playback does not affect the result of this
    // announcement.
    const { current } = selection;
    if (current) {
      try {
        const copy = await vault.verifiedCopy(current);
        assertGoing();
        await driver.play(copy);
        assertGoing();
        return { played: true, mode: "file", fallback: false };
      } catch (error) {
        // A player that would not end must not be joined by speech. The queue recognises this
        // error and blocks further sounds.
        if (isStillRunning(error)) throw error;
        // Throws if the failure came from a stop, which must end in silence and not in the spoken
        // fallback.
        assertGoing();
      }
    }
    await speakAll(announcement, assertGoing);
    if (current) options.onFallback("自定义提示音不可用，已回退系统语音。");
    return { played: true, mode: "system", fallback: current !== null };
  }

  async function speak(count: number, { test } = { test: false }): Promise<OrderAudioPreview> {
    requireActive();
    // Limits a single call to 500; the sum of merged calls may be higher and is split later.
    assertSpokenCount(count);
    if (test && queue.isPlaying()) throw new Error("提示音正在播放，请稍后试听");
    return queue.enqueue({ count, test });
  }

  function stop(): void {
    // Makes `assertGoing` fail and rejects the waiting announcement; ending the processes alone
    // would let the next one begin.
    queue.stop();
    driver.stop();
    speaker.stop();
  }

  // Checks path, size and content before anything is written. The copy is then stored and
  // measured, and `commit` comes last, so a failure at any step leaves the old selection in force.
  async function adopt(path: string): Promise<void> {
    const format = formatOf(path);
    const file = await stat(path);
    assertSoundSize(file.isFile() ? file.size : 0);
    const bytes = await readSound(path);
    validateBytes(bytes, format);
    requireActive();
    vault.ensure();
    try {
      const storedName = await vault.store(bytes, format);
      // Measures the stored copy, the same file that is played later, not the member's original.
      const { durationMs } = await driver.probe(vault.pathOf(storedName));
      // For display only: control characters go and the length is cut to 180. The path is built
      // from `storedName`.
      const fileName = basename(path).replaceAll(/[\u0000-\u001f\u007f]/g, "").slice(0, 180);
      commit({
        version: 1,
        current: { storedName, fileName, format, durationMs, size: bytes.length, sha256: sha256(bytes) },
        previous: selection.current ?? selection.previous,
      });
      stop();
    } finally {
      // Removes the new copy again when it was not taken over.
      await vault.clean(selection).catch(() => undefined);
    }
  }

  return {
    state,
    speak,
    preview: () => speak(1, { test: true }),
    async select() {
      requireActive();
      // The flag covers the dialog and the adoption after it. `reset` checks it too, or a pending
      // choice could undo the reset.
      if (choosing) throw new Error("请选择或关闭已打开的文件选择窗口");
      choosing = true;
      try {
        const path = await options.chooseFile({
          title: "选择新订单提示音",
          filters: [{ name: "提示音（WAV / MP3）", extensions: [...SOUND_FORMATS] }],
        });
        requireActive();
        if (path !== undefined) await adopt(path);
        return { canceled: path === undefined, audio: state() };
      } catch (error) {
        // Node's file errors carry `syscall`; they get one readable message, while the errors
        // thrown here keep their own text.
        const isFileFault = error instanceof Error && "syscall" in error;
        throw isFileFault ? new Error("无法读取或保存提示音，请重新选择本地文件") : error;
      } finally {
        choosing = false;
      }
    },
    reset() {
      requireActive();
      if (choosing) throw new Error("请先关闭文件选择窗口");
      vault.ensure();
      commit({ version: 1, current: null, previous: selection.current ?? selection.previous });
      stop();
      return state();
    },
    stop,
    dispose() {
      disposed = true;
      stop();
      driver.dispose();
    },
  };
}

function formatOf(path: string) {
  // Network paths such as `//server/share/a.wav` count as absolute, so they need the second test.
  if (!isAbsolute(path) || /^(\/\/|\\\\)/.test(path)) throw new Error("请选择本机WAV或MP3文件");
  const format = extname(path).slice(1).toLowerCase();
  if (!isSoundFormat(format)) throw new Error("仅支持WAV和MP3提示音");
  return format;
}
