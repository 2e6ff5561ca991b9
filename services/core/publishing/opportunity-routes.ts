/*
 * Lets a seller start, retry, clean up and delete opportunity publications over HTTP. The handlers
 * check the request and work out which pack applies, while the publisher decides whether a task
 * may start and moves it along. Creation goes through each pairing of product and store and
 * reports refusals beside the tasks that were made. Cleaning changes the pack's copy first and
 * then uses the same retry as the plain route.
 */
import type { PublicationBatchOptions } from "../../../contracts/core/publication";
import { ApiError, found, refuse } from "../api-error";
import type { Core } from "../core";
import { newestFirst } from "../paging";
import { recordsOf } from "../records";
import type { CoreRequest, Routes } from "../router";
import { publishedCopy, withPublishedCopy } from "../packs/pack-copy";
import { findPack } from "../packs/slots";
import { isEmptied, removeWords, sensitiveSettingsOf } from "../packs/sensitive-words";
import type { OpportunityPublisher } from "./opportunity";
import { forgetPublication, isTaskActive, opportunityRecordId, opportunityTasksOf, publicTask, taskStanding } from "./publication-store";
import { settleOutcome } from "./settle-outcome";

const TASK = "/api/shein/opportunity-publish/tasks";

interface Creation extends PublicationBatchOptions {
  confirm_live_submit: boolean;
}

export function opportunityRoutes(core: Core, publisher: OpportunityPublisher): Routes {
  const tasks = opportunityTasksOf(core);
  const { packs, products } = recordsOf(core.store);
  const task = (request: CoreRequest) => found(tasks.get(request.param("id")), "发布任务不存在或已删除");

  function create(request: CoreRequest) {
    const order = request.json<Creation>();
    // The value must be exactly true; a missing field or the text "true" is refused before any
    // task is made.
    if (order.confirm_live_submit !== true) refuse(422, "请先确认提交到 SHEIN");
    const created = [];
    const skipped: { reason: string }[] = [];
    for (const product_id of order.product_ids ?? []) {
      // The newest pack of the product is used. If there is none, pack is undefined and the
      // refusal arises inside the loop below, once for each store.
      const [pack] = newestFirst(packs.all().filter((entry) => entry.product_id === product_id), (entry) => entry.created_at);
      for (const store of order.store_credential_ids ?? []) {
        try {
          // Null tells the publisher that no fixed stock was set, so a number left over in the
          // request can't override the source rule.
          const publish_inventory = order.publish_inventory_rule === "source" ? null : order.publish_inventory;
          created.push(publicTask(publisher.create(found(pack, "商品还没有素材包"), store, { ...order, publish_inventory })));
        } catch (error) {
          // A refusal concerns one pairing and the loop goes on: two products and two stores with
          // one refusal give three tasks and one skipped entry. Unexpected errors end the request,
          // though tasks already created stay.
          if (!(error instanceof ApiError)) throw error;
          skipped.push({ reason: `${products.get(product_id)?.title ?? product_id}：${error.detail}` });
        }
      }
    }
    return { tasks: created, skipped };
  }

  /** The words go from the pack, and from all that is written later. */
  function cleanAndRetry(request: CoreRequest) {
    const entry = task(request);
    // The words are read from the task's own error text, after the label and a colon of either
    // width. A text ending in "敏感词: foo、bar，baz" gives foo, bar and baz; a text without such a
    // list is refused.
    const listed = /敏感词\s*[:：]\s*(.+)$/.exec(entry.error_message)?.[1] ?? refuse(409, "没有需要清理的敏感词");
    const words = listed.split(/[、,，]/).map((word) => word.trim()).filter(Boolean);
    // Title and description are both cleaned before anything is saved, so a refusal over either
    // leaves the pack and the word list as they were.
    const clean = (text: string) => {
      const { text: cleaned } = removeWords(text, words);
      return isEmptied(text, cleaned) ? refuse(422, "删除敏感词后标题或描述为空，请先修改素材包文案再重新发布") : cleaned;
    };
    const pack = findPack(core, entry.pack_id);
    const copy = publishedCopy(pack, entry.target_market ?? "");
    const cleaned = withPublishedCopy(pack, entry.target_market ?? "", { title: clean(copy.title), description: clean(copy.description) });
    const settings = sensitiveSettingsOf(core);
    // The set joins the old and new words without repeats, so cleaning the same task twice doesn't
    // lengthen the list.
    settings.set({ ...settings.get(), words: [...new Set([...settings.get().words, ...words])] });
    packs.put({ ...cleaned, updated_at: core.now() });
    return publicTask(publisher.retry(entry));
  }

  return {
    [`POST ${TASK}`]: create,
    [`POST ${TASK}/:id/retry`]: (request) => publicTask(publisher.retry(task(request))),
    [`POST ${TASK}/:id/clean-sensitive-and-retry`]: cleanAndRetry,
    [`DELETE ${TASK}/:id`]: async (request) => {
      const entry = task(request);
      // An active task still has a planned step that writes to its record, so it has to finish
      // first.
      if (isTaskActive(entry)) refuse(409, "任务正在处理，请等待完成后再删除");
      // There is no other place to settle it: removing the record says that the seller has looked.
      if (taskStanding(core, entry) === "待核对") await settleOutcome(core, entry.submission);
      // Reached only after an open outcome has been settled; if settling fails, the task stays and
      // can be deleted later.
      tasks.remove(entry.id);
      forgetPublication(core, opportunityRecordId(entry.id), entry.product_id);
    },
  };
}
