/*
 * Keeps the state of one drag at a time and carries an allowed drop out as a save. configure sets
 * the context, load reads its plan, begin hands out a token, and over and drop check that token
 * against plan and context. A drop is first put on record, then sent, then followed by a new
 * reading of pack and plan. Answers may arrive late, so epoch, read number and key decide whether
 * a result still counts for what is shown. State goes out through onState, a newly read pack
 * through onChange.
 */
import type { ImageLayoutOperation, ImageLayoutPlan, ImageLayoutResult, MaterialPack } from "../../../contracts/core/packs";
import { errorMessageOr } from "../../shared/requests/error-message";
import { coreScopeKey } from "../slots";
import { contextKey, contextSignature, type ImageDragContext } from "./drag-context";
import { createPendingOperations, type PendingOperation, type PendingStore } from "./pending-operations";

export type DragRef = { type: "image"; id: string } | { type: "source"; key: string };

/**
 * A drag under way. It holds good for the key and epoch it began in, so a change of context voids
 * it even if the token is right.
 */
interface Selection {
  token: string;
  epoch: number;
  key: string;
  ref: DragRef;
}

export interface ImageDragState {
  key: string;
  signature: string;
  plan: ImageLayoutPlan | null;
  loading: boolean;
  working: boolean;
  drag: Selection | null;
  hover: string;
  error: string;
  notice: string;
  pending: PendingOperation | null;
  busy: boolean;
  refreshRequired: boolean;
  blocked: boolean;
}

export interface ImageDragServices {
  readPlan(context: ImageDragContext): Promise<ImageLayoutPlan>;
  save(context: ImageDragContext, operation: ImageLayoutOperation): Promise<ImageLayoutResult>;
  readPack(context: ImageDragContext): Promise<MaterialPack>;
  /** A fresh UUID. */
  uid(): string;
  /**
   * Gets a pack that was read again. The controller does not adopt it; the caller has to pass it
   * back through configure.
   */
  onChange?(pack: MaterialPack): void;
  onState?(state: ImageDragState): void;
  /**
   * Without a store the operations live in memory alone, and keeping one still reports success.
   */
  pendingStore?: PendingStore;
}

const NO_CONTEXT: ImageDragContext = { identityKey: "", pack: null, scopeKey: "", blocked: false };
const SAVED = { swap: "图片位置已保存。", replace: "已用采集原图替换该图位。" };
const UNCONFIRMED = "保存结果尚未确认，请点击“核对保存结果”，确认后再调整图片。";

const failureText = (error: unknown) => errorMessageOr(error, "保存未完成，请重试。");
/**
 * A failure without a status gives 0, and a status that is not numeric gives NaN. Neither lies in
 * 400 to 499, so execute treats both as an unknown outcome.
 */
const statusOf = (error: unknown) => Number((error as { status?: unknown } | null)?.status ?? 0);

/**
 * Moves the pictures of one pack scope. The Core's plan says what may go where; a drop changes nothing here until
 * the Core has confirmed it; an operation without a known outcome stays on record and is never sent as a new one.
 */
export function createImageDragController(services: ImageDragServices) {
  const { readPlan, save, readPack, uid, onChange, onState } = services;
  if ([readPlan, save, readPack, uid].some((service) => typeof service !== "function")) {
    throw new Error("拖动服务未完整初始化");
  }

  let context = NO_CONTEXT;
  let key = contextKey(context);
  let signature = "";
  let plan: ImageLayoutPlan | null = null;
  let drag: Selection | null = null;
  let hover = "";
  let loading = false;
  let working = false;
  let refreshRequired = false;
  let error = "";
  let notice = "";
  let disposed = false;
  /** Raised by every change of context; what began under an older one no longer counts. */
  let epoch = 0;
  // Tells reads within one epoch apart: if load runs twice, the first answer is discarded whatever
  // order the two arrive in.
  let readNumber = 0;
  const pending = createPendingOperations(services.pendingStore);

  const state = (): ImageDragState => ({
    key, signature, plan, loading, working, drag, hover, error, notice,
    pending: pending.get(key) ?? null,
    busy: working,
    refreshRequired,
    blocked: Boolean(context.blocked),
  });
  const report = () => {
    if (!disposed) onState?.(state());
  };
  // Stricter than a comparison of keys, since a newer pack can raise the epoch while the key stays
  // the same.
  const isCurrent = (thatKey: string, thatEpoch: number) => !disposed && key === thatKey && epoch === thatEpoch;
  const deselect = () => {
    drag = null;
    hover = "";
  };

  function configure(next: ImageDragContext): boolean {
    context = next;
    const nextSignature = contextSignature(next);
    if (nextSignature === signature) return false;
    const nextKey = contextKey(next);
    // A notice about a save outlives the newer pack that the save brings, but not a move to
    // another key.
    if (nextKey !== key) notice = "";
    key = nextKey;
    signature = nextSignature;
    epoch += 1;
    readNumber += 1;
    // Comes before report, so that the first state of the new context already shows its open
    // operation.
    pending.recall(next);
    plan = null;
    loading = false;
    refreshRequired = false;
    error = "";
    deselect();
    report();
    return true;
  }

  /** Hands a newer pack to the page and answers null: the page's change of context then brings the next read. */
  function acceptedPlan(answer: ImageLayoutPlan, asked: ImageDragContext): ImageLayoutPlan | null {
    // load has made sure that asked has a pack id, so a missing answer fails the first comparison.
    // Both scope keys go through coreScopeKey, because the page's key for the default scope is
    // written differently from the Core's empty one.
    const fits =
      answer?.pack_id === asked.pack?.id &&
      coreScopeKey(answer.scope_key) === coreScopeKey(asked.scopeKey) &&
      typeof answer.fingerprint === "string" &&
      answer.fingerprint !== "" &&
      Array.isArray(answer.slots) &&
      Array.isArray(answer.sources);
    if (!fits) throw new Error("图片布局与当前商品或款色不一致，请刷新后重试。");
    if (answer.pack && contextSignature({ ...asked, pack: answer.pack }) !== signature) {
      if (answer.pack.id !== asked.pack?.id) throw new Error("图片布局返回了其他商品，已停止拖动。");
      onChange?.(answer.pack);
      return null;
    }
    return answer;
  }

  async function load(): Promise<ImageLayoutPlan | null> {
    if (disposed || !context.pack?.id) return null;
    const asked = context;
    const askedEpoch = epoch;
    const number = ++readNumber;
    // Asked again after the await, because the context may have changed or another load may have
    // started meanwhile.
    const isLatest = () => !disposed && epoch === askedEpoch && readNumber === number;
    loading = true;
    error = "";
    report();
    try {
      const answer = await readPlan(asked);
      if (!isLatest()) return null;
      plan = acceptedPlan(answer, asked);
      return plan;
    } catch (failure) {
      if (isLatest()) {
        plan = null;
        error = statusOf(failure) === 404 ? "图片拖动服务不可用，请更新配套客户端后刷新。" : failureText(failure);
      }
      return null;
    } finally {
      // An overtaken read leaves loading alone; the flag then belongs to the newer read or was
      // reset by configure.
      if (isLatest()) {
        loading = false;
        report();
      }
    }
  }

  const slotPlan = (id: string) => plan?.slots.find((slot) => slot.image_id === id);
  const sourcePlan = (sourceKey: string) => plan?.sources.find((source) => source.key === sourceKey);
  // One gate for starting and for dropping: a block, a save or a reading that begins during the
  // drag also stops the drop.
  const editable = () =>
    !disposed && !working && !refreshRequired && !loading && !context.blocked && !pending.get(key) && plan?.can_edit === true;

  function canStart(ref: DragRef): boolean {
    if (!editable()) return false;
    if (ref.type === "image") return slotPlan(ref.id)?.can_drag === true;
    const source = sourcePlan(ref.key);
    return source?.can_drag === true && source.allowed_target_ids?.length > 0;
  }

  function begin(ref: DragRef): string | null {
    if (!canStart(ref)) return null;
    drag = { token: uid(), epoch, key, ref: { ...ref } };
    hover = "";
    error = "";
    notice = "";
    report();
    return drag.token;
  }

  function canDrop(target: string, token: string | undefined = drag?.token): boolean {
    // Left out, the token defaults to that of the current drag; one from another drag fails here.
    if (!drag || !editable() || drag.key !== key || drag.epoch !== epoch || drag.token !== token) return false;
    const { ref } = drag;
    // A picture swaps, so the target needs can_swap. A source replaces, so the target needs
    // can_drop and must stand in the source's own list: a source that allows only b may enter b,
    // not a.
    if (ref.type === "image") return ref.id !== target && slotPlan(target)?.can_swap === true;
    return slotPlan(target)?.can_drop === true && sourcePlan(ref.key)?.allowed_target_ids.includes(target) === true;
  }

  function over(target: string, token: string | undefined): boolean {
    const allowed = canDrop(target, token);
    const next = allowed ? target : "";
    if (next !== hover) {
      hover = next;
      report();
    }
    return allowed;
  }

  function cancel(): void {
    if (!drag && !hover) return;
    deselect();
    report();
  }

  async function drop(target: string, token?: string): Promise<boolean> {
    if (!drag || !plan || !canDrop(target, token)) {
      cancel();
      return false;
    }
    const { ref } = drag;
    return execute({
      context: { ...context },
      body: {
        request_id: uid(),
        scope_key: coreScopeKey(context.scopeKey),
        fingerprint: plan.fingerprint,
        target_image_id: target,
        ...(ref.type === "image"
          ? { action: "swap", source_image_id: ref.id }
          : { action: "replace", source_key: ref.key }),
      },
    });
  }

  async function refreshAfter(asked: ImageDragContext, askedKey: string, askedEpoch: number): Promise<boolean> {
    try {
      const pack = await readPack(asked);
      if (!isCurrent(askedKey, askedEpoch) || pack.id !== asked.pack?.id) return false;
      onChange?.(pack);
      return true;
    } catch {
      return false;
    }
  }

  async function sendConfirmed({ context: sent, body }: PendingOperation): Promise<void> {
    const reply = await save(sent, body);
    // A reply that does not match is thrown without a status, so the operation stays on record
    // instead of counting as refused.
    const confirmed =
      reply?.pack?.id === sent.pack?.id &&
      reply.operation?.request_id === body.request_id &&
      reply.operation.action === body.action;
    if (!confirmed) throw new Error(UNCONFIRMED);
  }

  async function execute(operation: PendingOperation): Promise<boolean> {
    const operationKey = contextKey(operation.context);
    if (disposed || working || operationKey !== key) return false;
    const startEpoch = epoch;
    const wasPending = Boolean(pending.get(operationKey));
    // The record has to exist before the request leaves, or a reload during the save would lose
    // its id.
    if (!pending.keep(operation)) {
      // Nothing was sent under a new id, so its memory entry goes. A retry keeps its entry,
      // because the earlier sending may have succeeded.
      if (!wasPending) pending.forget(operationKey);
      error = "本机暂时无法保存调整记录，本次未提交。请释放存储空间后重试。";
      deselect();
      report();
      return false;
    }
    working = true;
    error = "";
    notice = "";
    deselect();
    report();

    // Compares the key alone: the pack read after the save may raise the epoch, and the texts
    // about the save must still appear.
    const isShown = () => !disposed && key === operationKey;
    try {
      await sendConfirmed(operation);
      // The record is settled even when the seller has moved on, so that a later visit finds the truth.
      pending.forget(operationKey);
      if (isShown()) {
        if (!(await refreshAfter(operation.context, operationKey, startEpoch)) && isShown()) {
          refreshRequired = true;
          error = "保存已完成，当前图片尚未刷新，请重新读取。";
        }
        if (isShown()) notice = SAVED[operation.body.action];
      }
      return true;
    } catch (failure) {
      const status = statusOf(failure);
      // 409 drops the record; 500, or a failure that carries no status, keeps it for retry.
      const refused = status >= 400 && status < 500;
      if (refused) pending.forget(operationKey);
      else pending.keep(operation);
      if (isShown()) {
        if (refused) await refreshAfter(operation.context, operationKey, startEpoch);
        if (isShown()) error = refused ? failureText(failure) : UNCONFIRMED;
      }
      return false;
    } finally {
      working = false;
      // Awaited before drop or retry resolves, so the caller then finds the new plan in the state.
      // While an operation is still open no plan is read, since editing is barred anyway.
      if (isShown() && !pending.get(operationKey)) await loadKeepingTexts(operationKey);
      report();
    }
  }

  /** The read after a save must not wipe what the seller is to know about the save. */
  async function loadKeepingTexts(operationKey: string): Promise<void> {
    // load clears the error at its start, so the texts are put aside first. Afterwards the save's
    // error wins; without one, a failure of this read shows.
    const told = { notice, error };
    await load();
    if (disposed || key !== operationKey) return;
    notice = told.notice;
    error = told.error || error;
  }

  async function retry(): Promise<boolean> {
    const operation = pending.get(key);
    return operation ? execute(operation) : false;
  }

  async function refresh(): Promise<ImageLayoutPlan | null> {
    if (working || pending.get(key) || !context.pack?.id) return null;
    const asked = context;
    const askedKey = key;
    const askedEpoch = epoch;
    loading = true;
    error = "";
    deselect();
    report();
    const read = await refreshAfter(asked, askedKey, askedEpoch);
    // onChange may have led straight to configure, which resets loading and leaves the next read
    // to the caller.
    if (!isCurrent(askedKey, askedEpoch)) return null;
    refreshRequired = !read;
    if (!read) error = "当前图片读取失败，请稍后重新读取。";
    loading = false;
    report();
    return read ? load() : null;
  }

  function dispose(): void {
    disposed = true;
    // Makes running reads count for nothing. A save under way still settles its record.
    epoch += 1;
    readNumber += 1;
    deselect();
  }

  function activate(): void {
    disposed = false;
  }

  return { state, configure, load, canStart, begin, canDrop, over, cancel, drop, retry, refresh, dispose, activate };
}
