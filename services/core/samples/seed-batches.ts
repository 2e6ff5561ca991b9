/*
 * Stores one sample batch for a single store, made of up to eight of its drafts and a few
 * collected US products. Stores, products and drafts must be seeded first: without the store or a
 * draft for it, nothing is written.
 */
import { randomUUID } from "node:crypto";
import type { BatchItemState } from "../../../contracts/core/publication";
import type { Core } from "../core";
import { batchesOf } from "../publishing/batches";
import { draftsOf } from "../publishing/publication-store";
import { recordsOf } from "../records";

/**
 * Matched by position with the products picked below; the length also limits how many are picked,
 * so another row means another item.
 */
const STATES: [state: BatchItemState, reason: string][] = [
  ["skipped", "该商品已发布到此店铺，不能重复发布"], ["skipped", "没有可发布的规格：已停用、缺货或来源库存不足 20 件"], ["cancelled", ""], ["interrupted", ""],
];

/** A batch of yesterday that a restart cut off: some of it was published, some went wrong, some never began. */
export function seedBatches(core: Core): void {
  const { stores, products } = recordsOf(core.store);
  const store = stores.get("store-us-7");
  const drafts = draftsOf(core).all().filter((draft) => draft.store_credential_id === store?.id).slice(0, 8);
  if (!store || !drafts.length) return;
  const common = { store_credential_id: store.id, store_name: store.store_name };
  const rest = products.all().filter((product) => product.target_market === "US" && product.workflow_status === "采集成功").slice(0, STATES.length);
  // Only items made from a draft have a `record_id`, which points to that draft.
  const items = [
    ...drafts.map((draft) => ({ ...common, id: randomUUID(), product_id: draft.product_id, title: draft.form.title ?? "", state: "dispatched" as const, record_id: draft.id })),
    ...rest.map((product, index) => {
      const [state, status_reason] = STATES[index] ?? ["cancelled", ""];
      return { ...common, id: randomUUID(), product_id: product.id, title: product.title, state, status_reason };
    }),
  ];
  // Several drafts may belong to one product, so the options name each product once, although the
  // items keep them all. The batch is dated 26 hours before the Core's clock.
  batchesOf(core).put({
    id: `publication-batch-${randomUUID()}`,
    request_id: randomUUID(),
    fingerprint: "",
    options: {
      product_ids: [...new Set(items.map((item) => item.product_id))].sort(), store_credential_ids: [store.id], mode: "normal", publish_inventory_rule: "custom",
      minimum_source_stock: 20, publish_inventory: 100, publish_price_multiplier: 1.6,
    },
    created_at: new Date(Date.parse(core.now()) - 26 * 3_600_000).toISOString(),
    items,
  });
}
