/*
 * Packs are written into zip archives for download, and trial publications are recorded without
 * sending anything to a store. Both start from a stored pack and share the same checks on copy,
 * pictures and variants. An export gathers its content first, then writes the archive and last
 * stores the record that points to it. A trial keeps a snapshot of the pack's state and moves
 * through its statuses one sync at a time.
 */
import { randomBytes, randomUUID } from "node:crypto";
import type { ExtensionPublishRecord, ExtensionPublishRequest } from "../../../../contracts/core/extensions";
import { found, refuse } from "../../api-error";
import { extensionOf } from "../../assets";
import type { Core, Family } from "../../core";
import { sendablePicture } from "../../formats/sendable-picture";
import { csvText } from "../../formats/csv";
import { hasPicture, findPack, picturePath } from "../../packs/slots";
import { newestFirst } from "../../paging";
import { recordsOf, type StoredPack } from "../../records";
import { type CoreRequest, FileAnswer } from "../../router";
import { workbook } from "../../formats/workbook";
import { zipFiles } from "../../formats/zip";

/**
 * "zip" adds no file of its own, because every export is a zip anyway. Chosen alone, it gives the
 * manifest and, if asked for, the pictures.
 */
const FORMATS = ["zip", "json", "xlsx", "csv", "markdown"];
/**
 * One sync moves a trial one step along. A status that is not a key here is final and stays.
 */
const NEXT_STATUS: Record<string, string> = { 待同步: "审核中", 审核中: "审核通过" };

interface ExportRecord {
  /** 128 random bits: the seller's browser opens the files without the Core's token. */
  id: string;
  /**
   * Names the download; the file on disk is named by the id instead.
   */
  export_name: string;
  formats: string[];
  status: string;
  created_at: string;
  file_path: string;
  /**
   * Kept with the record as well as inside the archive, so it can be served without opening the
   * zip.
   */
  manifest: object;
}

/** Packs as files, and trial publications to the older publishing stores. */
export function exportsFamily(core: Core): Family {
  const { packs, stores } = recordsOf(core.store);
  const exported = core.store.collection<ExportRecord>("pack-exports");
  const trials = core.store.collection<ExtensionPublishRecord>("extension-publications");

  // Only a "fail" keeps a pack from being ready. Pictures are the one check with a middle ground:
  // none fails, 1 to 4 warn, and 5 or more pass.
  function checksOf(pack: StoredPack) {
    const images = pack.images.filter(hasPicture).length;
    const check = (isGood: boolean, title: string, message: string, otherwise: "warn" | "fail") => ({ status: isGood ? "pass" : otherwise, title, message: isGood ? "" : message });
    return [
      check(Boolean(pack.title && pack.description), "商品文案", "标题或描述还没有填写", "fail"),
      check(images >= 5, "商品图片", `只有 ${images} 张图片，建议至少 5 张`, images ? "warn" : "fail"),
      check(pack.variants.length > 0, "商品规格", "没有可用规格", "fail"),
    ];
  }

  function candidate(pack: StoredPack) {
    const checks = checksOf(pack);
    // The picture count is capped at 7, so a pack with 9 pictures reports 7. The checks count them
    // all.
    return {
      pack_id: pack.id, title: pack.title, product_id: pack.product_id, image_count: Math.min(7, pack.images.filter(hasPicture).length), checks, status: pack.status,
      ready: checks.every((entry) => entry.status !== "fail"),
    };
  }

  // Returns the archive's files by their path inside the zip. Formats that were not chosen simply
  // leave no entry.
  async function contentOf(pack: StoredPack, formats: string[], withImages: boolean): Promise<Record<string, string | Uint8Array>> {
    const { id, title, description, variants } = pack;
    // The columns have to stay in the order of the header in the next line; the CSV and the
    // workbook both use this one table.
    const rows = variants.map((variant) => [variant.color, variant.size, variant.sku_code, variant.price, variant.price_currency, variant.stock_quantity]);
    const table = [["颜色", "尺码", "SKU", "价格", "币种", "库存"], ...rows];
    const files: Record<string, string | Uint8Array> = {};
    if (formats.includes("json")) files["pack.json"] = JSON.stringify({ id, title, description, variants }, null, 2);
    if (formats.includes("csv")) files["variants.csv"] = csvText(table);
    if (formats.includes("xlsx")) files["variants.xlsx"] = workbook("规格", table);
    if (formats.includes("markdown")) files["README.md"] = `# ${title}\n\n${description}\n`;
    if (withImages) {
      // Drawings of this Core become pictures that every program opens.
      const pictures = await Promise.all(pack.images.filter(hasPicture).map(async (image) => ({
        name: image.slot_key, bytes: await sendablePicture(core.files.read(picturePath(core, image))),
      })));
      // Numbered after the empty slots are dropped, so there are no gaps, and in the pack's order
      // whichever conversion ends first. The third picture, in slot "extra", becomes
      // "images/03-extra.png" if it is a PNG. The extension comes from the converted bytes, since
      // the stored file may have had another type.
      for (const [index, { name, bytes }] of pictures.entries()) {
        files[`images/${String(index + 1).padStart(2, "0")}-${name}.${extensionOf(bytes)}`] = bytes;
      }
    }
    return files;
  }

  async function create(request: CoreRequest) {
    const { pack_id = "", formats = [], include_images = false, include_checks = false } =
      request.json<{ pack_id: string; formats: string[]; include_images: boolean; include_checks: boolean }>();
    const pack = findPack(core, pack_id);
    // Unknown formats are dropped without a word: "pdf" and "csv" leave "csv". The request is
    // refused only when nothing is left.
    const chosen = formats.filter((format) => FORMATS.includes(format));
    if (!chosen.length) refuse(422, "请至少选择一种导出格式");
    const id = randomBytes(16).toString("hex");
    const file_path = `pack-exports/${id}.zip`;
    const manifest = { pack_id, title: pack.title, formats: chosen, created_at: core.now(), ...(include_checks && { checks: checksOf(pack) }) };
    // Every picture is read and converted before anything is written, and the record is stored
    // only after the archive. A picture that fails therefore leaves neither a partial archive nor
    // a record without its file.
    core.files.write(file_path, zipFiles({ "manifest.json": JSON.stringify(manifest, null, 2), ...(await contentOf(pack, chosen, include_images)) }));
    return publicExport(exported.put({ id, export_name: pack.title || pack.id, formats: chosen, status: "完成", created_at: core.now(), file_path, manifest }));
  }

  // Lists and the reply to a new export leave the manifest out; it has a route of its own.
  const publicExport = ({ manifest: _manifest, ...record }: ExportRecord) => record;
  const exportOf = (request: CoreRequest) => found(exported.get(request.param("id")), "导出记录不存在或已删除");
  const trialOf = (request: CoreRequest) => found(trials.get(request.param("id")), "发布记录不存在或已删除");

  return {
    routes: {
      "GET /api/exports/candidates": () => packs.all().map(candidate),
      "GET /api/exports/records": () => newestFirst(exported.all(), (record) => record.created_at).map(publicExport),
      "POST /api/exports/records": create,
      "DELETE /api/exports/records/:id": (request) => {
        const { id, file_path } = exportOf(request);
        // The record goes first, so an export that is still listed is not left without its
        // archive.
        exported.remove(id);
        core.files.remove(file_path);
      },
      "GET /api/exports/records/:id/file": (request) => {
        const { export_name, file_path } = exportOf(request);
        return new FileAnswer(core.files.read(file_path), "application/zip", `${export_name}.zip`);
      },
      "GET /api/exports/records/:id/manifest": (request) => exportOf(request).manifest,

      "GET /api/extensions/stores": () => stores.all().map((store) => ({ id: store.id, name: store.store_name, status: store.available ? "启用" : "停用" })),
      "GET /api/extensions/publish/records": ({ query }) =>
        newestFirst(trials.all(), (record) => record.updated_at)
          .filter((record) => !query.get("pack_id") || record.pack_id === query.get("pack_id"))
          .slice(0, Number(query.get("limit")) || 50),
      "POST /api/extensions/publish/records": (request) => {
        const { pack_id = "", store_id = "", provider_name = "" } = request.json<ExtensionPublishRequest>();
        // The checks are copied into the snapshot but do not block the trial, so a pack that is
        // not ready can be tried too. Later changes to the pack do not reach the snapshot.
        const { title, image_count, checks } = candidate(findPack(core, pack_id));
        const payload_snapshot = { title, image_count, store_id, dry_run: true, checks };
        // `remote_product_id` stays empty because no store is asked; the trial exists only as this
        // record.
        return trials.put({ id: randomUUID(), remote_product_id: "", pack_id, status: "待同步", provider_name, store_id, updated_at: core.now(), payload_snapshot });
      },
      "POST /api/extensions/publish/records/:id/sync": (request) => {
        const record = trialOf(request);
        // Only the stored status moves: 待同步, then 审核中, then 审核通過, where further syncs change
        // nothing but the time. The new time brings the record to the front of the list.
        return trials.put({ ...record, status: NEXT_STATUS[record.status] ?? record.status, updated_at: core.now() });
      },
      "DELETE /api/extensions/publish/records/:id": (request) => trials.remove(trialOf(request).id),
    },
  };
}
