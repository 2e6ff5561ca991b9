import type { PageAccountSession } from "../../account/account-session";

export interface DashboardIdentity {
  /** Names whose figures are read; "" when nothing may be read. */
  identity: string;
  /** The account that a snapshot must belong to; "" when it cannot be told. */
  account: string;
  /** The session names two different accounts. */
  mixed: boolean;
}

export function dashboardIdentity(session: PageAccountSession | undefined, market: string): DashboardIdentity {
  const { id, data_id: dataId } = session?.user ?? {};
  const mixed = Boolean(id && dataId && id !== dataId);
  const account = mixed ? "" : id || dataId || "";
  const isReadable = session?.authenticated === true && account !== "";
  return { identity: isReadable ? JSON.stringify([id ?? "", dataId ?? "", market]) : "", account, mixed };
}
