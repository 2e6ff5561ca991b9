/*
 * Keeps one handler per channel name and passes each call, with its sender and arguments, to the
 * handler registered at that moment.
 */
import type { ChannelHandler, ChannelRegistrar, ChannelSender } from "../types";

export type AnswerChannel = (sender: ChannelSender, channel: string, args: unknown[]) => Promise<unknown>;

export function createChannels(): { registrar: ChannelRegistrar; answer: AnswerChannel } {
  const handlers = new Map<string, ChannelHandler>();
  return {
    registrar: {
      handle(channel, handler) {
        // Replacing a handler takes a remove first.
        if (handlers.has(channel)) throw new Error(`A handler for the channel ${channel} exists already`);
        handlers.set(channel, handler);
      },
      remove: (channel) => void handlers.delete(channel),
    },
    // Being async, it turns an unknown channel or a throwing handler into a rejection.
    async answer(sender, channel, args) {
      const handler = handlers.get(channel);
      if (!handler) throw new Error(`No handler for the channel ${channel}`);
      return handler(sender, ...args);
    },
  };
}
