/*
 * Builds zip archives in memory for download: two placeholder tools and a log bundle. The bundle
 * joins counts from the store, the Core's recent requests and the search events that the page has
 * posted.
 */
import type { Core, Family } from "../../core";
import { recordsOf } from "../../records";
import { FileAnswer } from "../../router";
import { zipFiles } from "../../formats/zip";

/**
 * Both the metadata route and the download use this constant, so the announced name and the saved
 * one agree.
 */
const EXTENSION_ARCHIVE = "采集插件-开发版.zip";
const BRIDGE_ARCHIVE = "站斧会话助手-开发版.zip";
const KEPT_EVENTS = 200;

/** The archives that the host saves for the member, and the page's search diagnostics. */
export function supportFamily(core: Core): Family {
  // Held in memory, so the events are gone when the family is created anew.
  const searchEvents: unknown[] = [];
  const zip = (filename: string, files: Record<string, string>) => new FileAnswer(zipFiles(files), "application/zip", filename);

  return {
    routes: {
      "GET /api/imports/browser-extension/archive/metadata": () => ({ filename: EXTENSION_ARCHIVE }),
      "GET /api/imports/browser-extension/archive": () =>
        zip(EXTENSION_ARCHIVE, {
          "manifest.json": JSON.stringify({ manifest_version: 3, name: "商品采集插件（开发版）", version: "1.0.0" }, null, 2),
          "使用说明.txt": "开发环境的采集插件只包含清单文件，不会采集商品。\n",
        }),
      "GET /api/shein/zhanfu-bridge/archive/metadata": () => ({ filename: BRIDGE_ARCHIVE }),
      "GET /api/shein/zhanfu-bridge/archive": () =>
        zip(BRIDGE_ARCHIVE, { "使用说明.txt": "开发环境的站斧会话助手只包含本说明。\n" }),
      "GET /api/logs/export": () => {
        const { products, packs, tasks } = recordsOf(core.store);
        // Carries counts, and for failed tasks the id and message, rather than whole records.
        const summary = {
          version: core.environment.appVersion,
          exported_at: core.now(),
          products: products.all().length,
          packs: packs.all().length,
          failed_tasks: tasks.all().filter((task) => task.status === "失败").map(({ id, error_message }) => ({ id, error_message })),
        };
        return zip("logs.zip", {
          "summary.json": JSON.stringify(summary, null, 2),
          "requests.log": `${core.recentRequests().join("\n")}\n`,
          "search-events.json": JSON.stringify(searchEvents, null, 2),
        });
      },
      "POST /api/support/search-diagnostics": (request) => {
        searchEvents.push(request.json());
        // Drops the oldest events beyond the limit: with 201 held, one goes. Below 200 the count
        // is negative, which splice treats as zero.
        searchEvents.splice(0, searchEvents.length - KEPT_EVENTS);
      },
    },
  };
}
