/*
 * Serves the list of publications and the actions on a single draft. Each draft route first looks
 * the draft up by its id and refuses when it is gone. Creating, editing, queueing and cancelling
 * are handed to the draft and pipeline modules, while this code guards deletion, live submission
 * and the settling of unclear outcomes. Those outcomes end in one of two ways, by the seller's
 * confirmation or by a receipt that is found, and both free the store before the draft is changed.
 */
import { searchText } from "../../../contracts/checks/search-text";
import { isDraftRunning } from "../../../contracts/core/draft-status";
import type { DraftForm } from "../../../contracts/core/publication";
import { found, refuse } from "../api-error";
import type { Core } from "../core";
import { fingerprintOf } from "../fingerprint";
import { findPack } from "../packs/slots";
import { pageOf } from "../paging";
import { recordsOf } from "../records";
import type { CoreRequest, Routes } from "../router";
import { createDraft, editDraft } from "./drafts";
import { acceptedChanges, type Pipeline, queueDraft, reportSuccess } from "./pipeline";
import { createRecordIndex, draftsOf, draftStanding, findRecord, forgetPublication, normalRecordId, publicDraft, type StoredDraft } from "./publication-store";
import { settleOutcome } from "./settle-outcome";
import { findReceipt } from "./submission";

const DRAFT = "/api/shein/publish/drafts";

interface DraftCreation {
  pack_id: string;
  store_credential_id: string;
  publish_inventory?: number | null;
  publish_price_multiplier: number | null;
}

interface ManualConfirmation {
  confirmed: boolean;
  fingerprint: string;
}

/** The publications made from this computer, and everything a seller can do with a draft. */
export function recordRoutes(core: Core, pipeline: Pipeline): Routes {
  const drafts = draftsOf(core);
  const records = recordsOf(core.store);
  const draft = (request: CoreRequest) => found(drafts.get(request.param("id")), "发布记录不存在或已删除");

  const index = createRecordIndex(core);

  function list({ query }: CoreRequest) {
    // A filter that is absent or empty lets every entry through.
    const equals = (name: string, value: string) => !query.get(name) || query.get(name) === value;
    const keyword = searchText(query.get("keyword"));
    // Filtering and paging work on the light index entries; the full records are read only for the
    // page that is returned.
    const page = pageOf(index().filter((entry) =>
      equals("target_market", entry.target_market) &&
      equals("publish_mode", entry.publish_mode) &&
      equals("display_status", entry.display_status) &&
      equals("store_credential_id", entry.storeId) &&
      equals("target_site", entry.site) &&
      entry.text.includes(keyword)), query);
    return { ...page, items: page.items.map(({ id }) => findRecord(core, id)) };
  }

  // What the seller is shown before confirming. The count is the draft itself plus its child
  // drafts, so two children give 3. The fingerprint covers updated_at and the outcome, so it no
  // longer matches once either has changed.
  const confirmation = (entry: StoredDraft) => ({
    group_count: 1 + (entry.form._publication_outcome?.child_draft_ids?.length ?? 0),
    fingerprint: fingerprintOf([entry.id, entry.updated_at, entry.form._publication_outcome]),
  });

  async function confirm(request: CoreRequest): Promise<void> {
    const entry = draft(request);
    const { confirmed, fingerprint } = request.json<ManualConfirmation>();
    const outcome = entry.form._publication_outcome;
    // The fingerprint is computed afresh from the stored draft and compared with the one the
    // seller sends back. A page opened before the last change is therefore refused, as is a second
    // confirmation.
    if (confirmed !== true || !outcome || outcome.state === "manual_confirmed" || fingerprint !== confirmation(entry).fingerprint) {
      refuse(409, "发布记录已变化，请重新打开后再确认");
    }
    // This goes before the writes: if the gateway call throws, the draft stays unconfirmed and the
    // seller can confirm again.
    await settleOutcome(core, entry.submission);
    drafts.put({
      ...entry, updated_at: core.now(), form: { ...entry.form, _publication_outcome: { ...outcome, state: "manual_confirmed", confirmed_at: core.now() } },
    });
    reportSuccess(core, entry);
    records.publicationStates.patch(entry.product_id, { publication_manual_confirmed: true });
  }

  async function check(request: CoreRequest) {
    const entry = draft(request);
    // A draft that was never submitted has nothing to look up; it is answered as unknown, like a
    // missing receipt, and nothing is changed.
    const receipt = entry.submission && (await findReceipt(core, entry.submission));
    if (!receipt) return { state: "unknown" };
    await settleOutcome(core, entry.submission, receipt.spu_name);
    // The accepted changes are spread after the entry to override its fields. The new updated_at
    // also makes an earlier confirmation fingerprint stale.
    drafts.put({ ...entry, ...acceptedChanges(core, entry.form, receipt.spu_name, { ...receipt }), updated_at: core.now() });
    reportSuccess(core, entry);
    return { state: "accepted" };
  }

  return {
    "GET /api/shein/publish/records": list,
    [`POST ${DRAFT}`]: (request) => {
      const { pack_id = "", store_credential_id = "", ...options } = request.json<DraftCreation>();
      return publicDraft(createDraft(core, findPack(core, pack_id), store_credential_id, options));
    },
    [`PATCH ${DRAFT}/:id`]: (request) =>
      publicDraft(editDraft(core, draft(request), request.json<{ category_id: string; product_type_id: string; form: DraftForm }>())),
    [`DELETE ${DRAFT}/:id`]: (request) => {
      const entry = draft(request);
      // Both refusals have to precede the removal, since the standing is judged from the stored
      // draft.
      if (isDraftRunning(entry)) refuse(409, "商品正在发布，请先取消或等待完成");
      // The only trace of a submission whose outcome nobody knows.
      if (draftStanding(core, entry) === "待核对") refuse(409, "提交结果待核对，确认结果前不能删除记录");
      drafts.remove(entry.id);
      forgetPublication(core, normalRecordId(entry.id), entry.product_id);
    },
    [`GET ${DRAFT}/:id/pipeline`]: (request) => pipeline.report(draft(request)),
    [`POST ${DRAFT}/:id/pipeline/queue`]: (request) => {
      // Only a literal true counts. A missing field or the text "true" is refused before anything
      // is queued.
      if (request.json<{ confirm_live_submit: boolean }>().confirm_live_submit !== true) refuse(422, "请先确认提交到 SHEIN");
      return { pipeline: pipeline.report(queueDraft(core, draft(request))), message: "已加入后台发布队列" };
    },
    [`POST ${DRAFT}/:id/pipeline/cancel`]: (request) => pipeline.cancel(draft(request)),

    [`GET ${DRAFT}/:id/manual-confirmation`]: (request) => confirmation(draft(request)),
    [`POST ${DRAFT}/:id/manual-confirmation`]: confirm,
    [`GET ${DRAFT}/:id/outcome`]: (request) => {
      const { submission, payload, store_credential_id } = draft(request);
      // A stored submission is answered as it was sent. Without one, the draft's payload is
      // offered as a candidate with no request id, provided that the store's supplier id is known;
      // otherwise the answer is empty.
      if (submission) return { original: { request_id: submission.request_id, store_id: submission.store_id, payload: submission.payload } };
      const storeId = records.stores.get(store_credential_id)?.supplier_id;
      return payload && storeId ? { candidate: { requestId: "", storeId, payload } } : {};
    },
    [`POST ${DRAFT}/:id/outcome/check`]: check,
  };
}
