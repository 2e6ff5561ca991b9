import type { AccountSession } from "../account/types";
import type { QuitSequence } from "./quit-sequence";

export interface LogoutOptions {
  quit: QuitSequence;
  isRelocating(): boolean;
  /** Ends what runs in the member's name beside the Core. */
  leaveMember(): void;
  accountSession(): AccountSession | undefined;
}

export const createLogout = ({ quit, isRelocating, leaveMember, accountSession }: LogoutOptions) =>
  async function logout(): Promise<true> {
    if (isRelocating()) throw new Error("正在迁移数据，请完成后再退出账号");
    leaveMember();
    // A false answer means that another logout is still clearing the session: that one relaunches.
    if (await accountSession()?.logout()) {
      // The page gets its answer before the host goes down.
      setImmediate(() => {
        if (!quit.isQuitting()) quit.quit("logout", { relaunch: true });
      });
    }
    return true;
  };
