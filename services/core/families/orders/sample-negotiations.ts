/*
 * Imports exported files of sample negotiations in two steps and lists what was stored. Preview
 * and import both run plan, which checks the file against the chosen store and builds the records;
 * import goes on only when the page sends back the hash of the preview. Matched sources are not
 * part of what confirm writes: withSource looks them up afresh for the preview and for each listed
 * page.
 */
import { createHash } from "node:crypto";
import { searchText } from "../../../../contracts/checks/search-text";
import { refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { fingerprintOf } from "../../fingerprint";
import { recordsOf, type SampleRecord, type StoredSampleNegotiation } from "../../records";
import type { CoreRequest } from "../../router";
import { seedSampleNegotiations } from "../../samples/seed-sample-negotiations";
import { sourceEvidence } from "../../negotiations/source-evidence";
import { findStore } from "../../stores/credentials";
import { zipFiles } from "../../formats/zip";

const BASE = "/api/sample-negotiations";

interface Snapshot {
  kind: string;
  supplier_id: string | number;
  captured_at: string;
  items: Partial<SampleRecord>[];
}

interface ImportOrder {
  credential_id: string;
  snapshot: Snapshot;
  preview_hash: string;
  confirmed: boolean;
}

/** Negotiations about samples, as the reader add-on exports them from the merchant's own pages. */
export function sampleNegotiationsFamily(core: Core): Family {
  const stored = core.store.collection<StoredSampleNegotiation>("sample-negotiations");

  function withSource(record: SampleRecord) {
    return { ...record, skus: sourceEvidence(core)(record.supplier_code, record.skus) };
  }

  // Stores nothing itself, so a preview can be repeated freely and confirm can run it again on the
  // same input.
  function plan({ credential_id = "", snapshot }: Partial<ImportOrder>) {
    const store = findStore(core, credential_id);
    if (snapshot?.kind !== "sample_negotiation" || !Array.isArray(snapshot.items)) return refuse(422, "文件不是核样单，请用核样读取助手重新导出");
    if (String(snapshot.supplier_id) !== store.supplier_id) return refuse(409, "核样单属于另一家店铺，请选择对应的店铺后再导入");
    const usable = snapshot.items.filter((item) => item.discuss_sn);
    // The blanks come before the item and discuss_sn after it: a field in the file wins over its
    // blank, and the number becomes text even if the file holds it as a number.
    const records = usable.map((item): SampleRecord => ({
      title: "", skc_name: "", spu_name: "", supplier_code: "", main_spec: "", status_label: "", captured_at: snapshot.captured_at, skus: [], ...item, discuss_sn: String(item.discuss_sn),
    }));
    const items = records.map(withSource);
    const skus = items.flatMap((item) => item.skus);
    const missing = snapshot.items.length - usable.length;
    // The hash covers the store as well as the file, so a preview made for one store cannot be
    // confirmed for another. With nothing skipped, missing is 0 and the spread adds no issues
    // field.
    return {
      store,
      records,
      preview: {
        preview_hash: fingerprintOf([credential_id, snapshot]), store: { store_name: store.store_name }, total: items.length, sku_count: skus.length,
        source_matched: skus.filter((sku) => sku.source?.match_status === "exact").length, captured_at: snapshot.captured_at,
        ...(missing && { issues: [`${missing} 条记录缺少议价单号，已跳过`] }), items,
      },
    };
  }

  function confirm(request: CoreRequest) {
    const order = request.json<ImportOrder>();
    const { store, records, preview } = plan(order);
    if (order.confirmed !== true || order.preview_hash !== preview.preview_hash) refuse(409, "文件内容已变化，请重新预览后确认");
    let unchanged = 0;
    core.store.transaction(() => {
      for (const record of records) {
        // The store id in the key keeps equal negotiation numbers of two stores apart.
        const id = `${store.id}/${record.discuss_sn}`;
        const next = { ...record, id, credential_id: store.id };
        const known = stored.get(id);
        // An earlier capture does not replace a later one. At equal times the fingerprints decide,
        // so changed content is still stored.
        const isOlder = known && Date.parse(known.captured_at) > Date.parse(next.captured_at);
        if (isOlder || (known && fingerprintOf(known) === fingerprintOf(next))) unchanged += 1;
        else stored.put(next);
      }
    });
    return { stored: records.length - unchanged, unchanged };
  }

  function list({ query }: CoreRequest) {
    const keyword = searchText(query.get("keyword"));
    const all = stored.all().filter((record) =>
      record.credential_id === query.get("credential_id") &&
      searchText(record.discuss_sn, record.skc_name, record.spu_name, record.supplier_code).includes(keyword));
    const offset = Number(query.get("offset")) || 0;
    // Sources are looked up only for the records of the asked page, while total counts all
    // matches. A limit that is missing or 0 becomes 20.
    return { items: all.slice(offset, offset + (Number(query.get("limit")) || 20)).map(withSource), total: all.length };
  }

  return {
    seed: () => seedSampleNegotiations(core),
    routes: {
      [`GET ${BASE}/stores`]: () => ({
        items: recordsOf(core.store).stores.all().filter((store) => store.available)
          .map(({ id, store_name, market_code, supplier_id }) => ({ id, store_name, market_code, supplier_id })),
      }),
      [`GET ${BASE}`]: list,
      [`GET ${BASE}/helper`]: () => {
        const archive = zipFiles({ "使用说明.txt": "开发环境的核样读取助手只包含本说明。\n" });
        // The digest is taken over the archive itself, so it must be compared after decoding the
        // base64 text.
        return { content_base64: Buffer.from(archive).toString("base64"), sha256: createHash("sha256").update(archive).digest("hex") };
      },
      [`POST ${BASE}/preview`]: (request) => plan(request.json<ImportOrder>()).preview,
      [`POST ${BASE}/import`]: confirm,
    },
  };
}
