// What the table tells of a row, whichever of the record's parts knows it.
import type { DraftFormSku, DraftSkuSummary, PublishDraft } from "../../contracts/core/publication";
import type { DraftRow, OpportunityRow, PublicationRecordRow, SkuRow } from "./publication-record-model";
import { fieldText, formatRecordRange, isAbsent } from "./record-values";

export interface PublicationRecordFields {
  child: boolean;
  /** Made by the seller by hand: without a source page, its prices are the seller's own costs. */
  manual: boolean;
  title: string;
  sourcePlatform: string | undefined;
  sourceCode: string | undefined;
  sourceUrl: string | undefined;
  sourcePrice: string;
  publishCode: string | undefined;
  publishPrice: string;
  inventory: string;
  /** The SKU has no value of its own, so the range of the whole product stands there. */
  sourcePriceInherited: boolean;
  publishPriceInherited: boolean;
  inventoryInherited: boolean;
  spu: string | undefined;
  updatedAt: string;
  submittedAt: string | undefined;
}

export function publicationRecordFields(row: PublicationRecordRow): PublicationRecordFields {
  const { updated_at: updatedAt, submitted_at: submitted } = row.record;
  return row.kind === "opportunity"
    ? { ...opportunityFields(row), updatedAt, submittedAt: submitted || row.task.submitted_at }
    : { ...draftFields(row), updatedAt, submittedAt: submitted || row.draft.submitted_at };
}

type OwnFields = Omit<PublicationRecordFields, "updatedAt" | "submittedAt">;

function opportunityFields({ record, task }: OpportunityRow): OwnFields {
  return {
    child: false,
    manual: false,
    title: fieldText(task.product_title || record.product_title || task.product_id),
    sourcePlatform: record.source_platform,
    sourceCode: record.product_sku,
    sourceUrl: record.source_url,
    sourcePrice: formatRecordRange(record.source_price, record.source_price, record.source_price_currency),
    publishCode: task.publish_supplier_code,
    publishPrice: formatRecordRange(task.publish_price_min, task.publish_price_max, task.publish_price_currency),
    inventory: formatRecordRange(task.publish_inventory_min, task.publish_inventory_max),
    sourcePriceInherited: false,
    publishPriceInherited: false,
    inventoryInherited: false,
    spu: record.remote_spu_name,
  };
}

function draftFields(row: DraftRow | SkuRow): OwnFields {
  const { record, draft } = row;
  const child = row.kind === "sku";
  const sku: Partial<DraftSkuSummary> = child ? row.sku : {};
  const manual = Boolean(draft.form._manual_product);
  const range = (own: unknown, ownCurrency: unknown, low: unknown, high: unknown, currency: unknown) =>
    isAbsent(own) ? formatRecordRange(low, high, currency) : formatRecordRange(own, own, ownCurrency || currency);
  return {
    child,
    manual,
    title: fieldText(child ? sku.name : record.product_title || draft.form.title || draft.product_id),
    sourcePlatform: sku.source_platform || draft.source_platform,
    sourceCode: sku.original_supplier_code || draft.original_supplier_code,
    sourceUrl: sku.source_url || draft.source_url,
    sourcePrice: manual
      ? manualReference(draft, child ? sku : undefined)
      : range(sku.source_price, sku.source_price_currency, draft.source_price_min, draft.source_price_max, draft.source_price_currency),
    publishCode: sku.publish_supplier_code || draft.publish_supplier_code,
    publishPrice: range(sku.publish_price, sku.publish_price_currency, draft.publish_price_min, draft.publish_price_max, draft.publish_price_currency),
    inventory: range(sku.publish_inventory, "", draft.publish_inventory_min, draft.publish_inventory_max, ""),
    sourcePriceInherited: child && isAbsent(sku.source_price),
    publishPriceInherited: child && isAbsent(sku.publish_price),
    inventoryInherited: child && isAbsent(sku.publish_inventory),
    spu: child ? "" : draft.remote_spu_name,
  };
}

/** The seller's own costs of all SKUs, or of the one given. */
export function manualReference(draft: PublishDraft, only?: Pick<DraftSkuSummary, "publish_supplier_code">): string {
  const skus = (draft.form.skc_list ?? []).flatMap((skc): DraftFormSku[] => skc.sku_list ?? []);
  const costs = skus.flatMap(({ supplier_sku, _manual_cost: cost }) =>
    cost && cost.price !== "" && (!only || supplier_sku === only.publish_supplier_code) ? [cost] : [],
  );
  const currencies = new Set(costs.map(({ currency }) => currency));
  if (!costs.length) return "未填写";
  if (currencies.size > 1) return "多币种，展开规格查看";
  const prices = costs.map(({ price }) => Number(price));
  return formatRecordRange(Math.min(...prices), Math.max(...prices), costs[0]?.currency);
}
