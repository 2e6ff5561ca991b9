/*
 * Holds the state of the clean-up dialog and carries out its work: reading the products' pictures,
 * planning and submitting deletions, and preparing refused rows anew. The state is one object
 * changed in place, and the callback is told after changes so that the view can read it again.
 * Data goes from the preview into rows, from ticks into plans, and from plans into one execution
 * per product, with replies merged back into the same rows. A submission needs an acknowledgement
 * first, and the busy flag keeps the long operations from overlapping.
 */
import type { HeatCleanupPreview, HeatCleanupRow } from "../../../contracts/core/heat-cleanup";
import { isOutcomeUnknown, type RequestOptions } from "../../core-api/client";
import { errorMessageOr } from "../../shared/requests/error-message";
import { QUOTA_REFUSAL, runHeatQueue, type QueueOutcome } from "../heat-cleanup-queue";
import {
  freshRow, isCorrection, keepsMainImage, pendingProducts, rowsOf, steeringRow, tickCandidates, tickedKeys, totalsText,
  type CleanupProduct, type CleanupRow, type HeatCleanupGroup,
} from "./cleanup-rows";

type Options = RequestOptions & { shape?: unknown };
export type CleanupRequest = (path: string, method: string, body?: unknown, options?: Options) => Promise<unknown>;

export interface CleanupTask {
  request: CleanupRequest;
  storeId: string;
  products: readonly { spu_name: string; title?: string }[];
  language: string;
}

export interface CleanupState {
  products: CleanupProduct[];
  summary: string;
  busy: boolean;
  stopping: boolean;
  /** The seller has looked at the ticked pictures; every change asks anew. */
  acknowledged: boolean;
  batchArmed: boolean;
  /** The seller was told what closing would lose. */
  closeArmed: boolean;
}

export type CleanupSession = ReturnType<typeof createCleanupSession>;

/**
 * The preview is a POST like the other calls, so it has to be marked as not writing.
 */
const PREVIEW = { shape: { items: [{ images: [] }] }, isWrite: false };

/** Nothing is read again by itself here, since that would drop the ticks. */
const failureText = (error: unknown) =>
  isOutcomeUnknown(error) ? "没有收到处理结果，请点击“重新检查未完成项”核对" : errorMessageOr(error, "读取失败，请重新检查");

/**
 * The outcome is told apart by which key it has. What is left after "completed" and "stopped" is a
 * pause, and unverifiedLimit picks between its two texts.
 */
function outcomeText(outcome: QueueOutcome): string {
  if ("completed" in outcome) return "本轮处理结束。";
  if ("stopped" in outcome) return "已停止后续处理。";
  return outcome.unverifiedLimit
    ? "提交暂时受限，来源未确认，已暂停；请重新检查。"
    : "提交额度持续不足，已暂停；稍后重新检查未完成项。";
}

/** The work behind the clean-up dialog: one request at a time, and nothing of unknown outcome is ever sent again. */
export function createCleanupSession({ request, storeId, products, language }: CleanupTask, onChange: () => void) {
  const state: CleanupState = {
    products: [], summary: "正在读取商品图片…", busy: false, stopping: false, acknowledged: false, batchArmed: false,
    closeArmed: false,
  };

  // Called without arguments it only announces changes that were made directly on rows or
  // products.
  const change = (changes: Partial<CleanupState> = {}) => {
    Object.assign(state, changes);
    onChange();
  };

  // The rest parameter keeps a call without options at exactly three arguments instead of adding
  // an undefined fourth. Both ids are encoded, since a slash in them would otherwise split the
  // path.
  const post = (spu: string, action: string, fields: object = {}, ...options: [Options?]) =>
    request(
      `/api/shein/stores/${encodeURIComponent(storeId)}/products/${encodeURIComponent(spu)}/heat-cleanup/${action}`,
      "POST",
      { language, ...fields },
      ...options,
    );

  // Looks the row up by identity, so it must be an object from the current state; a copy, or a row
  // from before a reload, gives an empty name.
  const spuOf = (row: CleanupRow) => state.products.find(({ items }) => items.includes(row))?.spu_name ?? "";

  const retryCorrected = (row: CleanupRow) =>
    post(spuOf(row), "retry-corrected", { plan_id: row.plan_id, confirm_corrected: true }) as Promise<Partial<HeatCleanupRow>>;

  // Reads the products one after another and replaces all rows, so ticks and armed buttons are
  // gone afterwards. A product that cannot be read stays in the list with its error and no rows,
  // and the reading goes on with the next one.
  async function load(): Promise<void> {
    if (state.busy) return;
    change({ busy: true, stopping: false, acknowledged: false, batchArmed: false, products: [] });
    for (const [index, product] of products.entries()) {
      if (state.stopping) break;
      change({ summary: `正在读取 ${index + 1} / ${products.length} 个商品，核对已处理记录…` });
      try {
        const preview = (await post(product.spu_name, "preview", {}, PREVIEW)) as HeatCleanupPreview;
        state.products.push({ ...preview, items: preview.items.map(freshRow) });
      } catch (error) {
        state.products.push({ ...product, items: [], error: failureText(error) });
      }
      change();
    }
    change({ busy: false, summary: `${totalsText(state.products)}\n勾选图片并核对后再提交；已提交和已完成的款色不会重复删除。` });
  }

  // Creates the missing plans of one product, then executes them together. Errors are caught and
  // written into the rows, so the queue gets a steering row after a failure too.
  async function processGroup({ product, rows }: HeatCleanupGroup) {
    try {
      for (const row of rows) {
        // A row that kept its plan, for example after a quota refusal, goes straight to execution
        // and is not planned twice.
        if (row.plan_id) continue;
        const { skc_name, image_group_code, fingerprint } = row;
        // The keys are read before the reply is merged: without a plan_id they are the ticks,
        // afterwards tickedKeys answers with the plan's delete_keys.
        Object.assign(row, await post(product.spu_name, "plan", { skc_name, image_group_code, fingerprint, delete_keys: tickedKeys(row) }));
      }
      // Plans that came back as not retryable are left out; if none remains, nothing is executed.
      const plan_ids = rows.filter(({ retryable }) => retryable).map(({ plan_id }) => plan_id);
      if (plan_ids.length) {
        const reply = (await post(product.spu_name, "execute-group", { plan_ids, confirm_live_edit: true })) as { items: HeatCleanupRow[] };
        // Replies are matched by skc_name and not by position. An item that fits no row is merged
        // into a throwaway object.
        for (const item of reply.items) Object.assign(rows.find(({ skc_name }) => skc_name === item.skc_name) ?? {}, item);
      }
      // Only a quota refusal keeps its row chosen for another attempt.
      for (const row of rows) row.use = row.error_code === QUOTA_REFUSAL;
    } catch (error) {
      // One error ends the whole group. Rows with a plan may have reached execution and become
      // "unknown", the others "stale"; with retryable, editable and use off, none of them is
      // pending again until its state changes.
      for (const row of rows) {
        const outcome = row.plan_id
          ? { state: "unknown", status_label: "提交结果待核实" }
          : { state: "stale", status_label: isOutcomeUnknown(error) ? "处理结果待核对" : "计划未创建，请核对" };
        Object.assign(row, outcome, { reason: failureText(error), retryable: false, editable: false, use: false });
      }
    }
    change();
    return steeringRow(rows);
  }

  async function submit(): Promise<void> {
    if (state.busy || !state.acknowledged) return;
    const pending = pendingProducts(state.products);
    // One row without a proper leading picture holds back the whole submission, before any request
    // is made. Rows that are not editable are not checked.
    const bare = pending.flatMap(({ rows }) => rows).find((row) => row.editable && !keepsMainImage(row));
    if (bare) return change({ summary: `${bare.label}：必须保留一张普通商品图作为主图，请调整勾选。` });
    change({ busy: true, stopping: false });
    const outcome = await runHeatQueue({
      pending,
      processRow: processGroup,
      // Passed as a function because stop() can change the flag while the queue is running.
      shouldStop: () => state.stopping,
      onProgress: (index, total, { product, rows }) =>
        change({ summary: `正在合并处理 ${index + 1} / ${total} 个商品（${rows.length} 个 SKC）：${product.title || product.spu_name}` }),
      onCooldown: (seconds, index, total) =>
        change({
          summary: `会员服务器提交额度暂满，${seconds} 秒后自动继续（${index + 1} / ${total}）。本次尚未提交到 SHEIN，可点击“停止后续处理”。`,
        }),
    });
    change({
      busy: false,
      acknowledged: false,
      summary: `${outcomeText(outcome)}${totalsText(state.products)}\n已受理的项目等待审核；资料校验失败的项目请先修正资料，再点击“资料已修正，重新尝试”。`,
    });
  }

  async function replan(row: CleanupRow): Promise<void> {
    if (state.busy) return;
    // The first press only arms the button; the second one resets the plan.
    if (row.armed !== "replan") {
      row.armed = "replan";
      return change();
    }
    change({ busy: true });
    try {
      await post(spuOf(row), "reset", { plan_id: row.plan_id, confirm_reset: true });
    } catch (error) {
      return change({ busy: false, summary: failureText(error) });
    }
    // Has to come before load(), which returns at once while the session is busy.
    change({ busy: false });
    return load();
  }

  async function retryRow(row: CleanupRow): Promise<void> {
    if (state.busy) return;
    if (row.armed !== "retry") {
      row.armed = "retry";
      return change();
    }
    change({ busy: true });
    try {
      // The literal comes last, so use and armed win over whatever the reply or the row holds.
      Object.assign(row, await retryCorrected(row), { use: true, armed: undefined });
      change({ acknowledged: false, summary: "已建立新的修改尝试，请再次核对图片并确认提交。" });
    } catch (error) {
      change({ summary: failureText(error) });
    }
    change({ busy: false });
  }

  // Needs two calls as well: the first asks for confirmation, the second works through the chosen
  // rows one by one. A failure is noted on its row and does not end the batch.
  async function retrySelected(): Promise<void> {
    const chosen = rowsOf(state.products).filter((row) => isCorrection(row) && row.correctionSelected);
    if (state.busy || !chosen.length) return;
    if (!state.batchArmed) {
      return change({
        batchArmed: true,
        summary: `请确认已修正所选 ${chosen.length} 项商品资料。再次点击将逐项重新检查；图片仍需在下方核对后提交。`,
      });
    }
    change({ busy: true, stopping: false, acknowledged: false, batchArmed: false });
    let prepared = 0;
    let failed = 0;
    for (const [index, row] of chosen.entries()) {
      if (state.stopping) break;
      change({ summary: `正在重新检查 ${index + 1} / ${chosen.length} 项：${row.label}` });
      try {
        const reply = await retryCorrected(row);
        // Thrown inside the try, so a reply for another row or plan counts as a failure and is
        // never merged.
        if (reply.skc_name !== row.skc_name || reply.plan_id !== row.plan_id) throw new Error("返回计划与所选项目不一致，请重新检查状态");
        Object.assign(row, reply, { correctionSelected: false, correctionError: "", armed: undefined });
        // Read after the merge, so it follows the new state: a row that is still blocked is not
        // chosen.
        row.use = row.retryable && !row.blocked;
        prepared += 1;
      } catch (error) {
        row.correctionError = failureText(error);
        failed += 1;
      }
      change();
    }
    // With five chosen, two prepared, one failed and then a stop, two are reported as not handled.
    const counts = `已重新准备 ${prepared} 项，失败 ${failed} 项，未处理 ${chosen.length - prepared - failed} 项。`;
    change({
      busy: false,
      acknowledged: false,
      summary: `${state.stopping ? "已停止。" : ""}${counts}\n请核对图片后在下方确认处理；失败项保留原因和选择。`,
    });
  }

  /** Any other choice of what to delete has to be looked at again. */
  const choose = (changes: Partial<CleanupState> = {}) => change({ acknowledged: false, closeArmed: false, ...changes });

  return {
    state: state as Readonly<CleanupState>,
    load,
    submit,
    replan,
    retryRow,
    retrySelected,

    /** Never during work; with pictures ticked only when asked for twice. */
    mayClose(): boolean {
      if (state.busy) return false;
      // Only ticks on editable rows count as something to lose; the keys of an existing plan do
      // not.
      const hasTicks = rowsOf(state.products).some(({ editable, selected }) => editable && selected.size > 0);
      if (!hasTicks || state.closeArmed) return true;
      change({ closeArmed: true, summary: "已勾选的图片尚未提交。再次关闭将放弃这些勾选。" });
      return false;
    },

    // Sets a flag that the loops read between their steps; a request already under way is not
    // cancelled.
    stop: () => change({ stopping: true, summary: "正在等待当前 SKC 返回结果，随后停止。已受理的修改会保留记录。" }),
    acknowledge: (acknowledged: boolean) => change({ acknowledged }),

    toggleImage(row: CleanupRow, key: string): void {
      // delete answers false when the key was not in the set, and only then is it added. A picture
      // ticked again therefore moves to the end of the order.
      if (!row.selected.delete(key)) row.selected.add(key);
      row.use = row.selected.size > 0;
      choose();
    },

    toggleRow(row: CleanupRow, on: boolean): void {
      // A row waiting for correction is marked for the batch retry and not for submission, so its
      // use stays as it was.
      if (isCorrection(row)) row.correctionSelected = on;
      else row.use = on;
      choose({ batchArmed: false });
    },

    selectCandidates(): void {
      // The filter is run for its effect too: tickCandidates sets the ticks, replacing those
      // already made, and its answer tells which rows were long enough.
      const ticked = rowsOf(state.products).filter(tickCandidates);
      const summary = ticked.length
        ? "已选中候选前四张。请逐款核对红框，正常商品图应取消勾选；此操作尚未提交。"
        : "待确认款的图片均不超过四张，未自动勾选；请逐款核对后手动勾选。";
      choose({ summary });
    },

    selectCorrections(): void {
      if (state.busy) return;
      for (const row of rowsOf(state.products).filter(isCorrection)) row.correctionSelected = true;
      choose({ batchArmed: false });
    },

    clearCorrections(): void {
      if (state.busy) return;
      // Goes through all rows, so a mark is also removed from one that no longer counts as a
      // correction.
      for (const row of rowsOf(state.products)) row.correctionSelected = false;
      change({ batchArmed: false });
    },
  };
}
