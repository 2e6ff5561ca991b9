import type { BridgeTransport, SignInBridge, SignInState } from "../../contracts/bridge";
import { IPC_CHANNELS } from "./sign-in-channels";

/** The only way from the sign-in page to the host. */
export function expose({ invoke, subscribe }: BridgeTransport): { name: "desktopSignIn"; object: SignInBridge } {
  const call = (channel: string) => (input?: unknown) => invoke(channel, ...(input === undefined ? [] : [input])) as Promise<never>;
  const object: SignInBridge = {
    getState: () => call(IPC_CHANNELS.GET_STATE)(),
    login: call(IPC_CHANNELS.LOGIN),
    changePassword: call(IPC_CHANNELS.CHANGE_PASSWORD),
    cancel: () => call(IPC_CHANNELS.CANCEL)(),
    onState(listener) {
      if (typeof listener !== "function") return () => undefined;
      return subscribe(IPC_CHANNELS.STATE, (state) => listener(state as SignInState));
    },
  };
  return { name: "desktopSignIn", object: Object.freeze(object) };
}
