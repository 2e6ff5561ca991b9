/*
 * Gives the page three channels to choose, reset and preview the alert sound, handing the work to
 * the audio controller and answering the first two with the notifier's status, which includes the
 * audio state.
 */
import { registerHandlers, type SenderCheck } from "../channels/channel-registry";
import type { ChannelRegistrar } from "../platform/types";
import type { OrderNotifier } from "./order-notifications";
import type { OrderAudioController } from "./order-sound";

export interface OrderAudioIpcOptions {
  channels: ChannelRegistrar;
  assertTrustedIpcSender: SenderCheck;
  audio: OrderAudioController;
  notifier: OrderNotifier;
}

/** The page asks for an operation only; files are chosen in the host's own dialog. */
export function installOrderAudioIpc({ channels, assertTrustedIpcSender, audio, notifier }: OrderAudioIpcOptions) {
  // Counts the arguments, so even a single `undefined` is refused before the operation starts.
  const withoutArguments =
    <T>(operation: () => T) =>
    (...args: unknown[]): T => {
      if (args.length) throw new TypeError("提示音操作不接受文件路径或其他参数");
      return operation();
    };

  return registerHandlers(channels, assertTrustedIpcSender, {
    "app:select-order-alert-audio": withoutArguments(async () => {
      // The notifier's state is read after this wait and therefore shows the newly chosen sound.
      const { canceled } = await audio.select();
      return { canceled, status: notifier.state() };
    }),
    "app:reset-order-alert-audio": withoutArguments(() => {
      audio.reset();
      return notifier.state();
    }),
    "app:preview-order-alert-audio": withoutArguments(audio.preview),
  });
}
