import { searchText } from "../../../contracts/checks/search-text";
import { draftDisplayStatus, isDraftRunning } from "../../../contracts/core/draft-status";
import type {
  OpportunityPublishTask, OpportunityTaskStatus, PublicationRecord, PublishDraft, PublishMode, RecordDisplayStatus,
} from "../../../contracts/core/publication";
import type { Product } from "../../../contracts/core/products";
import type { Core } from "../core";
import { newestFirst } from "../paging";
import { sameGoods } from "../packs/source-parts";
import { republicationCode } from "../packs/supplier-codes";
import { recordsOf } from "../records";
import type { PublicationOrigin } from "../gateway";
import { isSent } from "../stores/store-writes";
import type { PublishOptions } from "./build-form";

/** One publication on its way to SHEIN. It is stored before it is sent, and sent again only as it is. */
export interface Submission extends PublicationOrigin {
  request_id: string;
  store_id: string;
  payload: Record<string, unknown>;
}

/** What the Core keeps of a publication for itself. */
interface Kept {
  submission?: Submission | undefined;
  /** What it was ordered with; every start builds its form from that anew. */
  options?: PublishOptions;
  /** The seller has changed the record's own fields: from then on they count, not the pack's. */
  is_edited?: boolean;
  /** Its pictures as well. */
  has_own_pictures?: boolean;
}

export interface StoredDraft extends PublishDraft, Kept {}

export interface StoredOpportunityTask extends OpportunityPublishTask, Kept {
  updated_at: string;
  /** The prepared form, in the shape of a draft's. */
  form: PublishDraft["form"];
}

export const draftsOf = (core: Core) => core.store.collection<StoredDraft>("publish-drafts");
export const opportunityTasksOf = (core: Core) => core.store.collection<StoredOpportunityTask>("opportunity-tasks");

export const normalRecordId = (draftId: string) => `normal:${draftId}`;
export const opportunityRecordId = (taskId: string) => `opportunity:${taskId}`;

const ACTIVE_TASK: OpportunityTaskStatus[] = ["待准备", "准备中", "待确认", "发布中"];
export const isTaskActive = (task: OpportunityPublishTask) => ACTIVE_TASK.includes(task.status);

export function taskDisplayStatus({ status, result_requires_manual_confirmation: isOpen }: OpportunityPublishTask): RecordDisplayStatus {
  if (isOpen) return "待核对";
  return status === "成功" || status === "失败" || status === "已取消" ? status : "处理中";
}

export const publicDraft = (
  { submission: _submission, options: _options, is_edited: _edited, has_own_pictures: _own, ...draft }: StoredDraft,
): PublishDraft => draft;
export const publicTask = ({ submission: _submission, options: _options, form: _form, ...task }: StoredOpportunityTask): OpportunityPublishTask => task;

function recordOfDraft(stored: StoredDraft, storeName: string): PublicationRecord {
  const draft = publicDraft(stored);
  return {
    id: normalRecordId(draft.id),
    publish_mode: "normal",
    display_status: draftDisplayStatus(draft),
    source_id: draft.id,
    product_title: draft.form.title ?? "",
    store_name: storeName,
    business_mode: draft.business_mode,
    target_market: draft.target_market,
    target_site_abbr: draft.publish_site,
    source_platform: draft.source_platform ?? "",
    source_url: draft.source_url ?? "",
    ...(draft.remote_spu_name && { remote_spu_name: draft.remote_spu_name }),
    ...(draft.submitted_at && { submitted_at: draft.submitted_at }),
    created_at: draft.created_at,
    updated_at: draft.updated_at,
    error_message: draft.error_message,
    draft,
  };
}

function recordOfTask(stored: StoredOpportunityTask): PublicationRecord {
  const task = publicTask(stored);
  const { form } = stored;
  const sku = form.skc_list?.[0]?.sku_list?.[0];
  return {
    id: opportunityRecordId(task.id),
    publish_mode: "opportunity",
    display_status: taskDisplayStatus(task),
    source_id: task.id,
    product_title: task.product_title,
    store_name: task.store_name,
    business_mode: task.business_mode ?? "",
    target_market: task.target_market ?? "",
    target_site_abbr: task.publish_site ?? "",
    source_platform: String(form.source_platform ?? ""),
    source_url: String(form.source_url ?? ""),
    source_price: Number(sku?.source_price ?? 0) || null,
    source_price_currency: String(sku?.source_price_currency ?? ""),
    product_sku: String(form.source_sku ?? ""),
    ...(task.remote_spu_name && { remote_spu_name: task.remote_spu_name }),
    ...(task.submitted_at && { submitted_at: task.submitted_at }),
    created_at: task.created_at ?? "",
    updated_at: stored.updated_at,
    error_message: task.error_message,
    opportunity_task: task,
  };
}

export function findRecord(core: Core, recordId: string): PublicationRecord | undefined {
  const [kind, id = ""] = recordId.split(":");
  const draft = kind === "normal" ? draftsOf(core).get(id) : undefined;
  if (draft) return recordOfDraft(draft, recordsOf(core.store).stores.get(draft.store_credential_id)?.store_name ?? "");
  const task = kind === "opportunity" ? opportunityTasksOf(core).get(id) : undefined;
  return task && recordOfTask(task);
}

/** What a record is found and sorted by. */
export interface RecordEntry extends Pick<PublicationRecord, "id" | "publish_mode" | "display_status" | "target_market" | "created_at"> {
  site: string;
  storeId: string;
  /** As `searchText` gives it. */
  text: string;
}

/**
 * Everything that was published or tried from this computer, the newest first. The records themselves are large,
 * so that only those that are shown are read, with `findRecord`.
 */
export function createRecordIndex(core: Core): () => RecordEntry[] {
  const drafts = draftsOf(core).derive((draft) => entryOf(recordOfDraft(draft, "")));
  const tasks = opportunityTasksOf(core).derive((task) => entryOf(recordOfTask(task)));
  return () => newestFirst([...drafts(), ...tasks()], (entry) => entry.created_at + entry.id);
}

function entryOf(record: PublicationRecord): RecordEntry {
  const { id, publish_mode, display_status, target_market, created_at, draft, opportunity_task } = record;
  return {
    id, publish_mode, display_status, target_market, created_at,
    site: record.target_site_abbr || target_market,
    storeId: (draft ?? opportunity_task)?.store_credential_id ?? "",
    text: searchText(
      record.product_title, record.source_url, record.product_sku, record.remote_spu_name,
      draft?.original_supplier_code, draft?.publish_supplier_code, opportunity_task?.publish_supplier_code,
      ...(draft?.sku_summaries ?? []).flatMap((sku) => [sku.original_supplier_code, sku.publish_supplier_code]),
    ),
  };
}

/** A status for all that may happen to the publication: one that failed after it was sent may be at SHEIN all the same. */
const standing = (core: Core, status: RecordDisplayStatus, { submission }: Kept): RecordDisplayStatus =>
  status === "失败" && submission && isSent(core, submission) ? "待核对" : status;

export const draftStanding = (core: Core, draft: StoredDraft) => standing(core, draftDisplayStatus(draft), draft);
export const taskStanding = (core: Core, task: StoredOpportunityTask) => standing(core, taskDisplayStatus(task), task);

type Published = Pick<PublishDraft, "id" | "product_id" | "store_credential_id">;

/**
 * A product goes to a store once; what runs, is open or has succeeded stands against a second time.
 * Only a success gives way, when the seller has allowed a new one under another code.
 */
export function standingPublication(core: Core, order: Pick<PublishDraft, "id" | "pack_id" | "product_id">, storeId: string) {
  const newCode = republicationCode(core, order.pack_id);
  const goods = sameGoods(core, order.product_id);
  // A store that was bound anew has a record of its own for each time.
  const { stores } = recordsOf(core.store);
  const supplierId = stores.get(storeId)?.supplier_id;
  const own = (entry: Published) =>
    entry.id !== order.id && goods.has(entry.product_id) && stores.get(entry.store_credential_id)?.supplier_id === supplierId;
  const standings = [
    ...draftsOf(core).all().filter(own).map((draft) => ({ status: draftStanding(core, draft), code: draft.publish_supplier_code })),
    ...opportunityTasksOf(core).all().filter(own).map((task) => ({ status: taskStanding(core, task), code: task.publish_supplier_code })),
  ].filter(({ status, code }) => !(newCode && status === "成功" && code !== newCode));
  return (["处理中", "待核对", "成功"] as const).find((status) => standings.some((standing) => standing.status === status));
}

export interface Attempt {
  recordId: string;
  productId: string;
  storeId: string;
  mode: PublishMode;
}

/** What the library says of a product after one of its publications has ended: others may still be on their way. */
function showEnd(core: Core, productId: string, workflow_status: Product["workflow_status"], about: Partial<Product> = {}): void {
  const publication_pending =
    draftsOf(core).all().some((draft) => draft.product_id === productId && isDraftRunning(draft)) ||
    opportunityTasksOf(core).all().some((task) => task.product_id === productId && isTaskActive(task));
  recordsOf(core.store).products.patch(productId, { ...about, workflow_status: publication_pending ? "发布中" : workflow_status });
  recordsOf(core.store).publicationStates.patch(productId, { publication_pending });
}

/** Shows the product library what a publication came to. An empty `failure` means success. */
export function reportPublication(core: Core, { recordId, productId, storeId, mode }: Attempt, outcome: { step: string; failure: string }): void {
  const { publicationStates, publishFailures, stores } = recordsOf(core.store);
  const store_name = stores.get(storeId)?.store_name ?? "";
  const state = publicationStates.get(productId) ?? {
    id: productId, publication_pending: false, publication_manual_confirmed: false, successful_publish_modes: [],
  };
  publicationStates.put({
    ...state, successful_publish_modes: outcome.failure ? state.successful_publish_modes : [...new Set([...state.successful_publish_modes, mode])],
  });
  if (outcome.failure) {
    publishFailures.put({
      id: recordId, product_id: productId, record_id: recordId, store_name, step: outcome.step, messages: [outcome.failure], publish_mode: mode, updated_at: core.now(),
    });
    showEnd(core, productId, "发布失败");
  } else {
    showEnd(core, productId, "发布成功", { latest_publish_store: store_name, latest_publish_at: core.now() });
  }
}

export function announcePublication(core: Core, { recordId, productId }: Attempt): void {
  const { products, publicationStates, publishFailures } = recordsOf(core.store);
  publishFailures.remove(recordId);
  products.patch(productId, { workflow_status: "发布中" });
  const state = publicationStates.get(productId);
  publicationStates.put({ publication_manual_confirmed: false, successful_publish_modes: [], ...state, id: productId, publication_pending: true });
}

/** The seller stopped the attempt: the product stands where it stood before. */
export function withdrawPublication(core: Core, productId: string): void {
  const { products, publishFailures } = recordsOf(core.store);
  const published = products.get(productId)?.latest_publish_at ?? "";
  const isFailed = publishFailures.all().some((failure) => failure.product_id === productId && failure.updated_at > published);
  showEnd(core, productId, isFailed ? "发布失败" : published ? "发布成功" : "采集成功");
}

/** The seller has deleted the attempt's record, so the product no longer shows what came of it. */
export function forgetPublication(core: Core, recordId: string, productId: string): void {
  const { products, publishFailures } = recordsOf(core.store);
  publishFailures.remove(recordId);
  if (["发布中", "发布失败"].includes(products.get(productId)?.workflow_status ?? "")) withdrawPublication(core, productId);
}
