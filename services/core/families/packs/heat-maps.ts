/*
 * Keeps a library of heat pictures, each entry with a status, market and tag. Uploaded files and
 * sample links both go through heatPicture before they are stored. An entry holds only image ids;
 * a second collection maps each id to its file, and heatFile follows that path when a picture is
 * asked for. Batches run through addEach, which collects refusals per picture, while a single
 * replacement passes its refusal on to the caller.
 */
import { randomUUID } from "node:crypto";
import type { HeatMapBatchResult, HeatMapItem, HeatMapStatus } from "../../../../contracts/core/heat-maps";
import { sourcePictureName } from "../../../shared/source-pictures";
import { ApiError, found, refuse } from "../../api-error";
import { imageAnswer, readUpload, storeImage } from "../../assets";
import type { Core, Family } from "../../core";
import { heatPicture } from "../../formats/heat-picture";
import { heatImagesOf } from "../../packs/heat-images";
import { newestFirst } from "../../paging";
import { COLOURS, type ColourKey } from "../../../shared/pictures/colours";
import { drawNamedPicture, pictureName } from "../../../shared/pictures/named-picture";
import { type ShapeKey, SHAPES } from "../../../shared/pictures/shapes";
import { recordsOf } from "../../records";
import type { CoreRequest } from "../../router";

type Batch = Pick<HeatMapItem, "status" | "target_market" | "tag">;

const DEFAULT_TAG = "默认";
const MAX_FILE_BYTES = 20 * 1024 * 1024;

export function heatMapsFamily(core: Core): Family {
  const { heatMaps } = recordsOf(core.store);
  const images = heatImagesOf(core);
  const item = (request: CoreRequest) => found(heatMaps.get(request.param("id")), "素材不存在或已删除");
  // The order matters: trimming and cutting to 40 characters come before the fallback, so a tag of
  // spaces alone becomes the default.
  const tagOf = (tag: unknown) => String(tag ?? "").trim().slice(0, 40) || DEFAULT_TAG;

  // The entry gets the id without the path, so file paths do not go out with the items.
  const newHeatImage = (file_path: string) => ({ id: images.put({ id: `heat-image-${randomUUID()}`, file_path }).id });
  const storeHeatImage = (bytes: Uint8Array) => newHeatImage(storeImage(core, "heat-maps", bytes));

  function removeImages(entry: HeatMapItem): void {
    for (const { id } of entry.images) images.remove(id);
  }

  function add(batch: Batch, bytes: Uint8Array): HeatMapItem {
    return heatMaps.put({
      id: `heat-map-${randomUUID()}`,
      ...batch,
      usage_count: 0,
      last_used_at: "",
      updated_at: core.now(),
      images: [storeHeatImage(bytes)],
    });
  }

  async function upload(request: CoreRequest): Promise<HeatMapBatchResult> {
    const form = await request.form();
    // Anything but 禁用 means enabled here, whereas the link import refuses an unknown status
    // through checkStatus.
    const batch = {
      status: form.get("status") === "禁用" ? "禁用" : "启用",
      target_market: String(form.get("target_market") ?? ""),
      tag: tagOf(form.get("tag")),
    } as const;
    const files = form.getAll("files").filter((file) => file instanceof File);
    return addEach(files, (file) => file.name, async (file) => add(batch, await uploadedPicture(file)));
  }

  /** One picture that cannot be used does not hold up the others. */
  async function addEach<T>(sources: T[], nameOf: (source: T) => string, addOne: (source: T) => unknown): Promise<HeatMapBatchResult> {
    const failures: HeatMapBatchResult["failures"] = [];
    // Sources are taken one after another, so failures keep their order. Only an ApiError is
    // collected; another kind of error ends the batch.
    for (const source of sources) {
      try {
        await addOne(source);
      } catch (error) {
        if (!(error instanceof ApiError)) throw error;
        failures.push({ source: nameOf(source), error_message: error.detail });
      }
    }
    return { success_count: sources.length - failures.length, failure_count: failures.length, failures };
  }

  // The routes await the new bytes before calling this, so a picture that is refused on the way
  // leaves the old one in place.
  function replace(request: CoreRequest, bytes: Uint8Array): HeatMapItem {
    const entry = item(request);
    removeImages(entry);
    return heatMaps.put({ ...entry, images: [storeHeatImage(bytes)], updated_at: core.now() });
  }

  return {
    seed() {
      const shapes = Object.keys(SHAPES) as ShapeKey[];
      const colours = Object.keys(COLOURS) as ColourKey[];
      const tags = [DEFAULT_TAG, "女装", "家居", "箱包"];
      for (const [marketIndex, target_market] of ["US", "GB", "MX"].entries()) {
        // Makes 14 entries for US, 10 for GB and 6 for MX.
        for (let index = 0; index < 14 - marketIndex * 4; index += 1) {
          const shape = shapes[(index * 5 + marketIndex) % shapes.length] ?? "tee";
          // Four views of one shape, alternating between tilted and scene. The colour index moves
          // on by 2 with each view and wraps round at the end of the list.
          const pictures = [0, 1, 2, 3].map((offset) => pictureName({
            shape, pattern: index % 3 ? "plain" : "leaves", view: offset % 2 ? "scene" : "tilted",
            colour: colours[(index * 3 + offset * 2) % colours.length] ?? "blue",
          }));
          // Runs 0, 2, 4, 1, 3 and repeats, so every fifth entry is unused and gets no time of
          // last use.
          const usage_count = (index * 7) % 5;
          heatMaps.put({
            id: `heat-map-${target_market.toLowerCase()}-${index + 1}`,
            target_market,
            tag: tags[index % tags.length] ?? DEFAULT_TAG,
            status: index % 6 === 5 ? "禁用" : "启用",
            usage_count,
            last_used_at: usage_count ? core.now() : "",
            updated_at: new Date(Date.parse(core.now()) - index * 7_200_000).toISOString(),
            images: pictures.map((picture) => newHeatImage(`heat-maps/samples/${picture}`)),
          });
        }
      }
    },
    routes: {
      "GET /api/heat-maps": ({ query }) =>
        newestFirst(heatMaps.all(), (entry) => entry.updated_at).filter((entry) =>
          (["status", "target_market", "tag"] as const).every((field) => !query.get(field) || entry[field] === query.get(field))),
      "GET /api/heat-maps/tags": () => [...new Set([DEFAULT_TAG, ...heatMaps.all().map((entry) => entry.tag)])],
      "PATCH /api/heat-maps/batch/status": (request) => {
        const { target_market, tag, status } = request.json<Batch>();
        const wanted = checkStatus(status);
        // Entries that already have the wanted status are left out, so updated_count counts real
        // changes and the others keep their updated_at.
        const chosen = heatMaps.all().filter((entry) => entry.target_market === target_market && entry.tag === tag && entry.status !== wanted);
        core.store.transaction(() => chosen.forEach((entry) => heatMaps.put({ ...entry, status: wanted, updated_at: core.now() })));
        return { updated_count: chosen.length };
      },
      "POST /api/heat-maps/batch/uploads": upload,
      "POST /api/heat-maps/batch/imports": (request) => {
        const { urls = [], status, target_market = "", tag } = request.json<Batch & { urls: string[] }>();
        // The status is checked before the first link is read, so a bad one refuses the whole
        // batch instead of failing picture by picture.
        const batch = { status: checkStatus(status), target_market, tag: tagOf(tag) };
        return addEach(urls, (url) => url, async (url) => add(batch, await linkedPicture(url)));
      },
      "PATCH /api/heat-maps/:id": (request) => {
        const entry = item(request);
        // A field left out keeps its value, but an empty tag that is sent becomes the default
        // through tagOf.
        const { status = entry.status, tag = entry.tag } = request.json<Batch>();
        return heatMaps.put({ ...entry, status: checkStatus(status), tag: tagOf(tag), updated_at: core.now() });
      },
      "DELETE /api/heat-maps/:id": (request) => {
        const entry = item(request);
        // The files stay: packs that used the pictures still show them.
        removeImages(entry);
        heatMaps.remove(entry.id);
      },
      "POST /api/heat-maps/:id/image": async (request) => replace(request, await uploadedPicture((await request.form()).get("file"))),
      "POST /api/heat-maps/:id/image/import": async (request) => replace(request, await linkedPicture(request.json<{ url: string }>().url ?? "")),
      "GET /api/heat-maps/:id/images/:image/file": (request) => heatFile(request),
      "GET /api/heat-maps/:id/images/:image/thumbnail": (request) => heatFile(request),
    },
  };

  // Declared after the return, which works because function declarations are hoisted. The image
  // must belong to the entry in the path; an id from another entry is not found.
  function heatFile(request: CoreRequest) {
    const entry = item(request);
    const image = found(entry.images.find(({ id }) => id === request.param("image")), "图片不存在或已删除");
    return imageAnswer(core, found(images.get(image.id), "图片不存在或已删除").file_path);
  }
}

async function uploadedPicture(file: FormDataEntryValue | null): Promise<Uint8Array> {
  // The size is checked before the bytes are read. A missing file passes this line and is left to
  // readUpload.
  if (file instanceof File && file.size > MAX_FILE_BYTES) refuse(413, "图片超过 20 MB，请压缩后重试");
  return heatPicture((await readUpload(file)).bytes);
}

/** This Core loads nothing from outside, so no link can lead it to a private address. It knows the sample sources' pictures. */
function linkedPicture(url: string): Promise<Uint8Array> {
  const drawing = drawNamedPicture(sourcePictureName(url) ?? "");
  // Drawn samples go through heatPicture just as uploads do. The refusal is thrown at once rather
  // than through a promise, but the callers are async functions, so addEach still catches it.
  return drawing ? heatPicture(Buffer.from(drawing)) : refuse(422, "开发环境只能导入示例链接，例如 https://source.example/pictures/mug-red-dots-scene.svg");
}

function checkStatus(status: string | undefined): HeatMapStatus {
  return status === "启用" || status === "禁用" ? status : refuse(422, "素材状态无效");
}
