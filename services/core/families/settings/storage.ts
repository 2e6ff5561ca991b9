/*
 * Reports how much disk space the data takes, empties chosen folders and copies the database.
 * Usage and preview both measure through core.files, and cleanup starts from a fresh preview, so
 * the blocking rule and the sizes have one source. A folder name serves throughout as the key that
 * the page sends back.
 */
import { copyFileSync, mkdirSync, statSync } from "node:fs";
import { join } from "node:path";
import type { CleanupCategory, CleanupPreview, CleanupResult, StorageUsage } from "../../../../contracts/core/settings";
import { beijingText } from "../../../shared/beijing-time";
import { refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { recordsOf } from "../../records";

/**
 * Each folder name is passed to core.files.usage and is also the section's key in the answer.
 */
const SECTIONS: [folder: string, label: string][] = [
  ["products", "采集图片"], ["packs", "素材包图片"], ["heat-maps", "热图素材"], ["cache", "图片缓存"],
  ["exports", "导出临时文件"], ["pack-exports", "导出的素材包"], ["recycled", "已删除素材"], ["backups", "数据库备份"],
];

type Cleanable = Pick<CleanupCategory, "key" | "label" | "description" | "warning" | "group" | "default_selected" | "conflicts_with">;

/** The key is the folder that is emptied. */
const CLEANABLE: Cleanable[] = [
  { key: "cache", label: "图片缓存", description: "预览图缓存，需要时会重新生成", warning: "", group: "safe", default_selected: true, conflicts_with: [] },
  { key: "exports", label: "导出临时文件", description: "已完成的导出留下的临时文件", warning: "", group: "safe", default_selected: true, conflicts_with: [] },
  {
    key: "recycled", label: "已删除素材", description: "删除商品后保留的图片", warning: "清理后无法恢复已删除的素材",
    group: "advanced", default_selected: false, conflicts_with: ["backups"],
  },
  {
    key: "backups", label: "数据库备份", description: "本机保存的数据库备份", warning: "清理后无法恢复到较早的数据",
    group: "advanced", default_selected: false, conflicts_with: ["recycled"],
  },
];

export function storageFamily(core: Core): Family {
  const { tasks } = recordsOf(core.store);
  const { databasePath, dataDir, assetDir } = core.environment;

  function usage(): StorageUsage {
    // The database is a single file measured by its own path; the folders are measured through
    // core.files.
    const sections = [
      { key: "database", label: "数据库", bytes: statSync(databasePath).size, files: 1 },
      ...SECTIONS.map(([key, label]) => ({ key, label, ...core.files.usage(key) })),
    ];
    return { data_dir: dataDir, total_bytes: sections.reduce((sum, section) => sum + section.bytes, 0), sections };
  }

  function preview(): CleanupPreview {
    // One waiting or running task is enough to block the exports folder, since a task may still
    // need its files there. The other categories stay open.
    const working = tasks.all().some((task) => task.status === "待处理" || task.status === "运行中");
    return {
      categories: CLEANABLE.map((category) => {
        const { bytes, files } = core.files.usage(category.key);
        const blocked_reason = category.key === "exports" && working ? "仍有任务在处理，请等待任务结束" : "";
        return { ...category, blocked_reason, reclaimable_bytes: bytes, item_count: files };
      }),
    };
  }

  function cleanup(keys: string[]): CleanupResult {
    // Measured before anything is removed, because afterwards the size of an emptied folder could
    // no longer be reported as released.
    const categories = new Map(preview().categories.map((category) => [category.key, category]));
    const results = keys.map((key) => {
      // A key outside CLEANABLE is refused here, so a folder such as products can't be emptied
      // through this route.
      const { blocked_reason, reclaimable_bytes } = categories.get(key) ?? refuse(422, "清理项目不存在，请刷新后重试");
      // A blocked category is a result, not an error: it adds 0 bytes and the remaining keys are
      // still handled.
      if (blocked_reason) return { key, status: "blocked", message: blocked_reason, released_bytes: 0 };
      core.files.remove(key);
      return { key, status: "completed", message: "已清理", released_bytes: reclaimable_bytes };
    });
    return { released_bytes: results.reduce((sum, result) => sum + result.released_bytes, 0), results };
  }

  return {
    seed() {
      // 64 KiB for each file, so the cache folder starts with 12 × 64 = 768 KiB to clean up.
      const sample = "x".repeat(64 * 1024);
      for (const [folder, files] of [["cache", 12], ["exports", 3], ["recycled", 5]] as const) {
        for (let number = 1; number <= files; number += 1) core.files.write(`${folder}/sample-${number}.bin`, sample);
      }
    },
    routes: {
      "GET /api/settings/storage": usage,
      "GET /api/settings/storage/cleanup-preview": preview,
      "POST /api/settings/storage/cleanup": (request) => cleanup(request.json<{ category_keys: string[] }>().category_keys ?? []),
      "POST /api/settings/storage/database-backup": () => {
        const folder = join(assetDir, "backups");
        // With recursive set, an existing folder is no error, so each backup can run this.
        mkdirSync(folder, { recursive: true });
        // Stripping everything but digits leaves a file name without colons or spaces, which some
        // file systems refuse.
        const target = join(folder, `app-${beijingText(Date.parse(core.now())).replaceAll(/\D/g, "")}.sqlite3`);
        // Between two requests no write is under way, so the file is whole.
        copyFileSync(databasePath, target);
        return { size_bytes: statSync(target).size };
      },
    },
  };
}
