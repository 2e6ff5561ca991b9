/*
 * Removes chosen pictures from the colours of a listed product and follows each removal until
 * SHEIN's own list confirms it. A preview reads the product, a plan records the choice for one
 * colour, and execution sends the open plans in one request. Each step reads and writes the same
 * collection of plans, which holds at most one per store and colour. A plan is unknown while it is
 * being sent, then submitted, skipped, failed or still unknown, and the next preview settles it
 * from the pictures that are shown.
 */
import { randomUUID } from "node:crypto";
import type { HeatCleanupPreview, HeatCleanupRow } from "../../../../contracts/core/heat-cleanup";
import type { ProductReview, StoreImageScope, StoreProductDetail, StoreProductImage } from "../../../../contracts/core/store-products";
import { found, refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { fingerprintOf } from "../../fingerprint";
import { MAIN_IMAGE, skcImages } from "../../publishing/build-form";
import { draftsOf, opportunityTasksOf } from "../../publishing/publication-store";
import type { CoreRequest } from "../../router";
import { storeCommand, usableStore } from "../../stores/credentials";
import { endOpenWrites, sendEdit } from "../../stores/store-writes";
import { isRejected, isReviewed } from "./store-products";

const BASE = "/api/shein/stores/:id/products/:spu/heat-cleanup";
/** Square pictures and colour blocks cannot lead a group. */
const isOrdinary = ({ image_type }: StoreProductImage) => ![5, 6].includes(image_type);
const isMain = ({ image_type }: StoreProductImage) => image_type === MAIN_IMAGE;

type State = "ready" | "submitted" | "completed" | "skipped" | "failed" | "unknown";

const LABELS: Record<State, string> = {
  ready: "待处理", submitted: "已提交，待审核", completed: "已确认删除", skipped: "暂未发送", failed: "平台未接受", unknown: "结果待核实",
};

/**
 * Outlives the request that made it, so it carries all that a later sending needs, together with
 * the last known outcome.
 */
interface CleanupPlan {
  id: string;
  credential_id: string;
  spu_name: string;
  skc_name: string;
  /** The colour as the seller saw it last. */
  scope: StoreImageScope;
  /**
   * Values of keyOf. They are matched against each new reading of the colour, and a key that is no
   * longer there matches nothing.
   */
  delete_keys: string[];
  state: State;
  reason: string;
  error_code: string;
  retry_after_ms: number;
}

/**
 * Without an item id the address identifies the picture, so two such pictures with one address are
 * deleted together.
 */
const keyOf = (image: StoreProductImage) => image.image_item_id ?? image.image_url;

/** What a colour keeps, led by its main picture or the first that can take its place. */
function remaining({ images }: StoreImageScope, deleted: string[]): StoreProductImage[] {
  const kept = images.filter((image) => !deleted.includes(keyOf(image)));
  // An existing main picture keeps its place. Otherwise the first kept picture of a type other
  // than 5 or 6 is promoted: from types 5, 2, 2 the first 2 becomes the main one, followed by the
  // 5 and the other 2.
  const main = kept.find(isMain) ?? kept.find(isOrdinary) ?? refuse(422, "删除后首图必须是普通商品图，请至少保留一张");
  return [{ ...main, image_type: MAIN_IMAGE }, ...kept.filter((image) => image !== main)];
}

/** Takes heat pictures off listed products: one plan per colour, sent together for a product. */
export function heatCleanupFamily(core: Core): Family {
  const plans = core.store.collection<CleanupPlan>("heat-cleanup-plans");
  const store = (request: CoreRequest) => usableStore(core, request.param("id"));
  const planOf = (storeId: string, skc: string) => plans.all().find((plan) => plan.credential_id === storeId && plan.skc_name === skc);

  const readDetail = (request: CoreRequest) =>
    storeCommand<StoreProductDetail>(core, store(request), "query_product_detail", {
      spuName: request.param("spu"), languageList: [request.json<{ language: string }>().language ?? "es"],
    });
  // Only for these scopes is scope_id the colour's skc_name, by which plans are found and edits
  // addressed.
  const colours = (detail: StoreProductDetail) => detail.image_scopes.filter((scope) => scope.scope_type === "skc");
  // Built from the keys in SHEIN's order, not in the order the dialog shows, so sorting a row does
  // not change it. Language and image_type play no part either.
  const fingerprint = ({ image_group_code, images }: StoreImageScope) => fingerprintOf([image_group_code, images.map(keyOf)]);

  /** Where SHEIN shows the heat images that this computer has published with the product. A picture may have gone out as its own too. */
  function heatImagesOf(spu: string): string[] {
    const published = [...draftsOf(core).all(), ...opportunityTasksOf(core).all()]
      .filter((publication) => publication.remote_spu_name === spu)
      .flatMap(({ form }) => (form.skc_list ?? []).flatMap(skcImages));
    // An absent is_heat counts as false, so such a picture belongs to the product's own.
    const addressesOf = (isHeat: boolean) => published.filter((image) => Boolean(image.is_heat) === isHeat).map((image) => image.shein_image_url);
    // An address published in both roles is taken out of the heat images: with heat A and B and
    // own B, only A remains. Otherwise the dialog would propose an ordinary picture for deletion.
    const own = new Set(addressesOf(false));
    return addressesOf(true).filter((address) => !own.has(address));
  }

  // A colour without a plan reads as ready with empty plan fields. What sets it apart from a
  // planned one is editable, and retryable stays false for it.
  function rowOf(scope: StoreImageScope, plan: CleanupPlan | undefined, heatImages: string[]): HeatCleanupRow {
    const state = plan?.state ?? "ready";
    // The dialog proposes the first ones, and wants an ordinary picture before the others among those that stay.
    const placeOf = (image: StoreProductImage) => (heatImages.includes(image.image_url) ? 0 : !isOrdinary(image) ? 3 : isMain(image) ? 2 : 1);
    // Sorts a copy, so the scope stored in the plan keeps SHEIN's order, which is the order sent
    // back later. Pictures of equal place stay in that order among themselves.
    const images = scope.images.toSorted((a, b) => placeOf(a) - placeOf(b));
    return {
      label: scope.label, skc_name: scope.scope_id, image_group_code: scope.image_group_code, fingerprint: fingerprint(scope),
      images: images.map((image) => ({ key: keyOf(image), image_url: image.image_url, image_type: image.image_type })),
      state,
      status_label: LABELS[state],
      editable: !plan,
      retryable: plan !== undefined && (state === "ready" || state === "skipped"),
      blocked: false,
      can_replan: ["ready", "skipped", "completed"].includes(plan?.state ?? ""),
      can_retry_after_correction: state === "failed",
      plan_id: plan?.id ?? "",
      delete_keys: plan?.delete_keys ?? [],
      reason: plan?.reason ?? "",
      error_code: plan?.error_code ?? "",
      retry_after_ms: plan?.retry_after_ms ?? 0,
    };
  }

  async function preview(request: CoreRequest): Promise<HeatCleanupPreview> {
    // Comes before the reading: while an earlier write could still arrive, a picture that is still
    // shown would not prove that the removal was lost.
    const isSettled = await endOpenWrites(core, store(request).supplier_id, request.param("spu"));
    const detail = await readDetail(request);
    const heatImages = heatImagesOf(detail.spu_name);
    // Previewing also writes: each planned colour gets the fresh scope and whatever outcomeOf
    // derives from it. Colours without a plan store nothing.
    const items = colours(detail).map((scope) => {
      const plan = planOf(request.param("id"), scope.scope_id);
      // Sent later, it must not undo what has been changed since.
      return rowOf(scope, plan && plans.put({ ...plan, scope, ...outcomeOf(plan, scope, detail.latest_review, isSettled) }), heatImages);
    });
    return { spu_name: detail.spu_name, title: detail.title, items };
  }

  /** What SHEIN shows is the proof, also for an answer that was lost. */
  function outcomeOf({ state, delete_keys }: CleanupPlan, { images }: StoreImageScope, review: ProductReview | null, isSettled: boolean): Partial<CleanupPlan> {
    // Checked first and whatever the state, so a plan also completes when its pictures went by
    // another way. One remaining picture is enough to keep it open.
    if (!images.some((image) => delete_keys.includes(keyOf(image)))) return { state: "completed", reason: "", error_code: "" };
    // An unknown plan becomes ready only when no earlier write is open and no review is pending.
    // During a review the old pictures may still show although the removal was received.
    if (state === "unknown" && isSettled && (!review || isReviewed(review))) return { state: "ready", reason: "SHEIN 没有收到上次的删除，可重新提交", error_code: "" };
    // Without a rejection a submitted plan stays submitted. SHEIN's reasons are joined to the
    // message, so the row can show them.
    if (state === "submitted" && review && isRejected(review)) return { state: "failed", reason: ["SHEIN 审核未通过", ...review.failure_reasons].join("：") };
    // An empty change leaves state, reason and error code as the plan had them.
    return {};
  }

  async function scopeOf(request: CoreRequest, skc: string): Promise<StoreImageScope> {
    return found(colours(await readDetail(request)).find((scope) => scope.scope_id === skc), "商品已没有这个颜色，请重新读取");
  }

  async function plan(request: CoreRequest) {
    const order = request.json<{ skc_name: string; fingerprint: string; delete_keys: string[] }>();
    const scope = await scopeOf(request, order.skc_name ?? "");
    const delete_keys = order.delete_keys ?? [];
    // Compares what the seller saw with a reading made just now, so that keys are never applied to
    // a colour that has changed in between.
    if (order.fingerprint !== fingerprint(scope)) refuse(409, "商品图片已变化，请重新读取后再选择");
    // Run for its refusal and for the count below. The result is not stored, because send works it
    // out again from the scope the plan holds by then.
    const images = remaining(scope, delete_keys);
    // An equal count means that no key matched, be it an empty list or keys foreign to this
    // colour.
    if (images.length === scope.images.length) refuse(422, "请选择需要删除的图片");
    const earlier = planOf(request.param("id"), scope.scope_id);
    // Only a completed plan gives way to a new one. Any other has to be completed or reset first,
    // which keeps planOf unambiguous.
    if (earlier && earlier.state !== "completed") refuse(409, "这个颜色已有处理计划，请先核对");
    if (earlier) plans.remove(earlier.id);
    return rowOf(scope, plans.put({
      id: randomUUID(), credential_id: request.param("id"), spu_name: request.param("spu"), skc_name: scope.scope_id, scope,
      delete_keys, state: "ready", reason: "", error_code: "", retry_after_ms: 0,
    }), heatImagesOf(request.param("spu")));
  }

  async function execute(request: CoreRequest) {
    const { plan_ids = [], confirm_live_edit } = request.json<{ plan_ids: string[]; confirm_live_edit: boolean }>();
    if (confirm_live_edit !== true) refuse(400, "请先确认修改线上商品");
    // All ids are resolved before anything is sent, so one unknown id stops the whole group.
    const chosen = plan_ids.map((id) => found(plans.get(id), "处理计划不存在，请重新选择"));
    // Plans in other states are not sent again but still appear in the answer, which makes a
    // repeated execution harmless for them.
    const open = chosen.filter((entry) => entry.state === "ready" || entry.state === "skipped");
    if (open.length) await send(request, open);
    // From what is known here: a reading that fails now would make a deletion look failed.
    const heatImages = heatImagesOf(request.param("spu"));
    // Reads each plan again, since the chosen entries still hold the state from before the
    // sending.
    return { items: chosen.map(({ id, scope }) => rowOf(scope, plans.get(id), heatImages)) };
  }

  async function send(request: CoreRequest, open: CleanupPlan[]): Promise<void> {
    // May refuse when no ordinary picture is left to lead a colour. That happens before any state
    // is changed, so the plans stay open.
    const skc_list = open.map(({ skc_name, scope, delete_keys }) => ({ skc_name, image_group_code: scope.image_group_code, images: remaining(scope, delete_keys) }));
    // All colours go out in one request and so share its outcome. Each plan is written from its
    // entry before the sending, with the old reason, code and waiting time cleared unless the
    // change sets them.
    const settle = (change: Partial<CleanupPlan>) => {
      for (const entry of open) plans.put({ ...entry, reason: "", error_code: "", retry_after_ms: 0, ...change });
    };
    // Written before the wait, so a second execution in the meantime finds nothing to send, and a
    // call that never returns leaves the plan unknown and not ready.
    settle({ state: "unknown", reason: LABELS.unknown });
    const spu_name = request.param("spu");
    const outcome = await sendEdit(core, store(request), spu_name, "partial_edit_product", { spu_name, skc_list });
    if (outcome.state === "accepted") return settle({ state: "submitted" });
    if (outcome.state === "unknown") return settle({ state: "unknown", reason: "没有收到 SHEIN 的明确结果，重新检查后可核对" });
    const { detail, code, retryAfterMs } = outcome.error;
    // A refusal needs a correction and becomes failed, while the other case stays retryable as
    // skipped. A missing waiting time is stored as 0.
    settle({ state: outcome.state === "refused" ? "failed" : "skipped", reason: detail, error_code: code, retry_after_ms: retryAfterMs ?? 0 });
  }

  const ownPlan = (request: CoreRequest) => found(plans.get(request.json<{ plan_id: string }>().plan_id ?? ""), "处理计划不存在，请重新读取");

  return {
    routes: {
      [`POST ${BASE}/preview`]: preview,
      [`POST ${BASE}/plan`]: plan,
      [`POST ${BASE}/execute-group`]: execute,
      [`POST ${BASE}/reset`]: (request) => {
        const entry = ownPlan(request);
        // A plan that was or may have been sent must stay, because the preview needs its keys to
        // tell whether the removal happened.
        if (entry.state === "unknown" || entry.state === "submitted") refuse(409, "已提交的计划不能重新选择，请先核对结果");
        plans.remove(entry.id);
        return { reset: true };
      },
      [`POST ${BASE}/retry-corrected`]: async (request) => {
        const entry = ownPlan(request);
        if (entry.state !== "failed" || request.json<{ confirm_corrected: boolean }>().confirm_corrected !== true) refuse(409, "只有被拒绝并已修正的商品可以重新尝试");
        // The correction may have changed the pictures, so the plan starts from a new reading. It
        // only becomes ready here; sending takes another execution.
        const scope = await scopeOf(request, entry.skc_name);
        return rowOf(scope, plans.put({ ...entry, scope, state: "ready", reason: "", error_code: "" }), heatImagesOf(request.param("spu")));
      },
    },
  };
}
