import type { DashboardFilters, DashboardSnapshot } from "../../contracts/core/analytics";
import { errorMessageOr } from "../shared/requests/error-message";
import { LatestRequestController } from "../shared/requests/latest-request";
import { contextKey, requireSnapshot } from "./analytics-dashboard-model";

export interface DashboardState {
  /** The read context that this state belongs to. */
  key: string;
  data: DashboardSnapshot | null;
  loading: boolean;
  error: string;
  /** The last read failed; `data` is what was read before it. */
  stale: boolean;
}

export type DashboardController = ReturnType<typeof createDashboardController>;

interface Collaborators {
  read: (filters: DashboardFilters, signal: AbortSignal) => Promise<unknown>;
  onState?: (state: DashboardState) => void;
}

interface Context {
  key: string;
  identity: string;
  filters?: DashboardFilters;
  accounts: readonly string[];
}

/** The Core no longer answers for this account or scope: what it said before must not stay on screen. */
const CLEARING_STATUS = [401, 403, 409];

export function clearsSnapshot(error: unknown): boolean {
  const { status, discardSnapshot } = Object(error) as { status?: number; discardSnapshot?: boolean };
  return discardSnapshot === true || CLEARING_STATUS.includes(status ?? 0);
}

/** Reads the snapshot of one context at a time; an answer to an earlier question is dropped. */
export function createDashboardController({ read, onState = () => {} }: Collaborators) {
  let context: Context = { key: "", identity: "", accounts: [] };
  let state: DashboardState = { key: "", data: null, loading: false, error: "", stale: false };
  const requests = new LatestRequestController();
  let disposed = false;

  const publish = (change: Partial<DashboardState>) => {
    state = { ...state, ...change };
    onState({ ...state });
  };

  async function load(): Promise<void> {
    const { identity, accounts, filters } = context;
    if (disposed || !identity || !filters) return;
    const { signal, isCurrent } = requests.begin();
    publish({ loading: true, error: "" });
    try {
      const reply = await read({ ...filters }, signal);
      if (!isCurrent()) return;
      const data = requireSnapshot(reply, accounts, filters);
      if (state.data && state.data.owner_token !== data.owner_token) {
        publish({ data: null, loading: false, error: "当前账号已变化，请重新进入数据大屏", stale: false });
      } else {
        publish({ data, loading: false, error: "", stale: false });
      }
    } catch (error) {
      if (!isCurrent()) return;
      const data = clearsSnapshot(error) ? null : state.data;
      publish({ data, loading: false, error: errorMessageOr(error, "读取经营数据失败，请稍后重试"), stale: data !== null });
    }
  }

  return {
    load,
    state: (): DashboardState => ({ ...state }),

    /** False when the context is the current one already. */
    configure(identity: string, filters: DashboardFilters, accounts: readonly string[] = []): boolean {
      const key = contextKey(identity, filters);
      if (key === context.key) return false;
      requests.cancel();
      context = { key, identity, filters: { ...filters }, accounts: [...accounts] };
      publish({ key, data: null, loading: false, error: "", stale: false });
      return true;
    },

    discard(message: string): void {
      requests.cancel();
      publish({ data: null, loading: false, error: message || "账号或数据范围已变化，请重新读取", stale: false });
    },

    /** Ends the read; what is on screen stays. */
    cancel(): void {
      requests.cancel();
      publish({ loading: false });
    },

    activate(): void {
      disposed = false;
    },

    dispose(): void {
      disposed = true;
      requests.cancel();
    },
  };
}
