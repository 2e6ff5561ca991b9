/*
 * Turns a remove call and a read call into a deletion that resolves with an outcome or rejects
 * with an error. A request for an id that is already being deleted gets the promise of the run
 * under way. When the remove call fails without settling whether the record is gone, one read of
 * it, limited by a timer, decides. The runs of one instance share a generation counter and an
 * active flag, so a run still waiting when dispose is called ends with delete_scope_changed.
 */
import { ApiRequestError } from "../../core-api/client";

const MESSAGES = {
  invalid_product: "商品编号无效，请刷新列表。",
  delete_scope_changed: "页面已切换，请在原账号刷新商品列表核对删除结果。",
  delete_unconfirmed: "删除结果暂未确认，请刷新列表核对，避免连续重复删除。",
  delete_not_completed: "删除尚未完成，商品记录仍然存在。请稍后刷新，按提示处理后再试。",
} as const;

export type ProductDeletionCode = keyof typeof MESSAGES;

export class ProductDeletionError extends Error {
  override readonly name = "ProductDeletionError";
  readonly status: number;

  constructor(
    readonly code: ProductDeletionCode,
    cause?: unknown,
  ) {
    super(MESSAGES[code], { cause });
    // Zero stands for "no HTTP answer known", as with invalid_product, which is thrown without a
    // cause.
    this.status = cause instanceof ApiRequestError ? cause.status : 0;
  }
}

export interface DeletionOutcome {
  recordDeleted: true;
  /** False when the Core's answer was lost and a read found the record gone. */
  cleanupConfirmed: boolean;
  message?: string;
}

interface Collaborators {
  remove(id: string): Promise<unknown>;
  read(id: string, signal: AbortSignal): Promise<unknown>;
  confirmationTimeout?: number;
}

const isValidId = (id: string) => id.length > 0 && id.length <= 160 && !/[\s/\\?#\u0000-\u001f]/.test(id);

/** Whether the failure leaves open if the product is gone. */
function isUnclear(error: unknown): boolean {
  if (!(error instanceof ApiRequestError)) return false;
  // A 503 or a lost connection leads to a read of the record, and so does 404, as the product may
  // have gone earlier. A 409 is a plain refusal and reaches the caller unchanged.
  return error.status === 404 || error.status >= 500 || error.code === "timeout" || error.code === "network";
}

/** One deletion per product at a time; an unclear answer is settled by reading the record. */
export function createProductDeletion({ remove, read, confirmationTimeout = 3000 }: Collaborators) {
  const running = new Map<string, Promise<DeletionOutcome>>();
  const reads = new Set<AbortController>();
  let generation = 0;
  let active = true;

  async function confirm(id: string, failure: unknown, checkScope: (cause?: unknown) => void): Promise<DeletionOutcome> {
    const controller = new AbortController();
    reads.add(controller);
    let timer: ReturnType<typeof setTimeout> | undefined;
    // Resolves instead of rejecting, so the race below yields a plain word in every case.
    const timeout = new Promise<"timeout">((resolve) => {
      timer = setTimeout(resolve, confirmationTimeout, "timeout");
    });
    // Both branches turn into a value, so a read that is aborted after losing the race leaves no
    // unhandled rejection behind.
    const answer = read(id, controller.signal).then(
      () => "exists" as const,
      (error: unknown) => (error instanceof ApiRequestError && error.status === 404 ? ("gone" as const) : ("unknown" as const)),
    );
    try {
      const result = await Promise.race([answer, timeout]);
      if (result === "timeout") controller.abort();
      // Comes before the result is judged: a screen left during the wait must not be told "gone"
      // or "exists".
      checkScope(failure);
      if (result === "gone") {
        return { recordDeleted: true, cleanupConfirmed: false, message: "商品记录已删除，素材文件清理结果尚未确认，请勿重复删除。" };
      }
      throw new ProductDeletionError(result === "exists" ? "delete_not_completed" : "delete_unconfirmed", failure);
    } finally {
      clearTimeout(timer);
      reads.delete(controller);
    }
  }

  async function runDeletion(id: string): Promise<DeletionOutcome> {
    // Activating again does not lower the counter, so a run from before dispose stays out of scope
    // even when the flag is true again.
    const own = generation;
    const checkScope = (cause?: unknown) => {
      if (!active || generation !== own) throw new ProductDeletionError("delete_scope_changed", cause);
    };
    checkScope();
    try {
      await remove(id);
    } catch (error) {
      checkScope(error);
      if (!isUnclear(error)) throw error;
      return confirm(id, error, checkScope);
    }
    checkScope();
    return { recordDeleted: true, cleanupConfirmed: true };
  }

  return {
    async remove(id: string): Promise<DeletionOutcome> {
      if (!isValidId(id)) throw new ProductDeletionError("invalid_product");
      const current = running.get(id);
      if (current) return current;
      const deletion = runDeletion(id).finally(() => {
        // After dispose has emptied the map, a newer run may hold this id; the old one must not
        // remove that entry.
        if (running.get(id) === deletion) running.delete(id);
      });
      running.set(id, deletion);
      return deletion;
    },
    activate(): void {
      active = true;
    },
    /** The Core goes on with a deletion it has begun; only its report is dropped. */
    dispose(): void {
      active = false;
      generation += 1;
      for (const controller of reads) controller.abort();
      reads.clear();
      running.clear();
    },
  };
}
