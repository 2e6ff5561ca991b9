// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { DataLocationProgress } from "../../contracts/bridge";
import "../test-page";
import { createSystemMaintenance } from "./system-maintenance";

/**
 * 1536 bytes are expected as "1.5 KB", and the zero files as "0", not as an unknown number. The
 * directory contains the word that branding rewrites elsewhere and must be shown unchanged.
 */
const usage = { data_dir: "D:\\热图\\data", total_bytes: null, sections: [{ key: "db", label: "数据库", bytes: 1536, files: 0 }] };
const category = { key: "cache", label: "缓存", description: "d", warning: "", blocked_reason: "", default_selected: true, reclaimable_bytes: 2048 };

let replies: Record<string, () => Response>;
const sent: string[] = [];

beforeEach(() => {
  // Emptied in place, because the stub and the tests hold on to this same array.
  sent.length = 0;
  // Keys are compared with the end of the address, so "/storage" does not answer for
  // "/storage/cleanup". An address without a reply gets status 500. The second category is
  // selected by default but blocked, and the block has to win.
  replies = {
    "/storage": () => Response.json(usage),
    "/cleanup-preview": () => Response.json({ categories: [category, { ...category, key: "log", blocked_reason: "使用中" }] }),
  };
  vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
    // Recorded as method, path after "/settings" and body, so a test can compare a whole request
    // as one string.
    sent.push(`${init.method} ${url.replace(/.*\/settings/, "")}${init.body ? ` ${String(init.body)}` : ""}`);
    const reply = Object.entries(replies).find(([end]) => url.endsWith(end))?.[1];
    return reply?.() ?? new Response("", { status: 500 });
  });
  document.body.innerHTML = `<div class="collection-settings-card"><div class="ant-card-body"><form>
    <div class="collection-settings-actions"></div></form></div></div>`;
});
afterEach(() => {
  // The bridge is assigned to window directly, not through vi.stubGlobal, so unstubbing would not
  // remove it.
  delete window.zarorEzudiro;
  vi.unstubAllGlobals();
});

/**
 * A timer fires only after the pending microtasks have run, by which time the stubbed requests and
 * what follows them are through.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve));
const status = () => document.querySelector(".marvik-system-status")!;
const press = async (caption: string) => {
  // A caption that is not found clicks nothing and raises no error here; the expectations after it
  // have to notice.
  [...document.querySelectorAll("button")].find((button) => button.textContent === caption)?.click();
  await settle();
};
/**
 * Each test creates its own step and with it fresh usage, failure and migration state. The first
 * step starts the reading, whose result is shown after settling.
 */
const open = async () => {
  const step = createSystemMaintenance();
  step();
  await settle();
  return step;
};

it("stands before the save bar and is built anew only for new content", async () => {
  const step = await open();
  const block = document.querySelector(".marvik-merged-system")!;
  expect(block.nextElementSibling?.className).toBe("collection-settings-actions");
  expect(block.textContent).toContain("本地数据目录：D:\\热图\\data");
  expect(block.querySelector(".storage-usage-item")?.textContent).toBe("数据库1.5 KB0 个文件");
  const title = block.querySelector("header");
  step();
  expect(block.querySelector("header")).toBe(title);
});

it("never reports a failed reading as refreshed, nor a finished backup as failed", async () => {
  await open();
  await press("刷新占用");
  expect(status().textContent).toBe("存储占用已刷新");
  replies["/storage"] = () => Response.json({}, { status: 503 });
  await press("刷新占用");
  // Failing twice matters: the second attempt must report its error again. The tile from the
  // earlier successful reading stays on show throughout.
  await press("刷新占用");
  expect([status().textContent, status().classList.contains("is-error")]).toEqual(["请求失败（503）", true]);
  expect(document.querySelectorAll(".storage-usage-item")).toHaveLength(1);
  replies["/database-backup"] = () => Response.json({ size_bytes: 2048 });
  await press("备份数据库");
  // The backup itself succeeded, so the line carries no error mark and mentions the failed reading
  // only as an addition.
  expect([status().textContent, status().classList.contains("is-error")]).toEqual(["数据库备份完成 · 2.0 KB；存储占用暂未刷新", false]);
});

it("says when a clean-up has left something behind", async () => {
  await open();
  await press("清理缓存");
  expect([...document.querySelectorAll("input")].map(({ checked, disabled }) => [checked, disabled])).toEqual([[true, false], [false, true]]);
  // A refusal with a known reason keeps the dialog open and shows the server's text there, so the
  // next press can try again from the same dialog.
  replies["/cleanup"] = () => Response.json({ detail: "任务正在运行" }, { status: 409 });
  await press("开始清理");
  expect(document.querySelector(".marvik-cleanup-note")?.textContent).toBe("任务正在运行");
  // Success as a request, yet one category was only partly cleared. The message has to count it,
  // even with zero bytes released.
  replies["/cleanup"] = () => Response.json({ released_bytes: 0, results: [{ key: "cache", status: "partial" }] });
  await press("开始清理");
  expect(sent).toContain('POST /storage/cleanup {"category_keys":["cache"]}');
  expect(document.querySelector(".marvik-cleanup-dialog")).toBeNull();
  expect(status().textContent).toBe("缓存清理完成，1 个项目因运行状态或文件占用未完全清理");
});

it("never calls a clean-up or backup failed whose answer was lost", async () => {
  await open();
  await press("清理缓存");
  // The request succeeds but its answer has no content to read, so the clean-up may well have been
  // done. The dialog closes and the status says that no result arrived.
  replies["/cleanup"] = () => Response.json(null);
  await press("开始清理");
  expect(status().textContent).toContain("没有收到处理结果");
  expect(document.querySelector(".marvik-cleanup-dialog")).toBeNull();
  await press("刷新占用");
  // A page of HTML in place of JSON is treated in the same way for the backup.
  replies["/database-backup"] = () => new Response("<html>");
  await press("备份数据库");
  expect(status().textContent).toContain("没有收到处理结果");
});

it("follows a migration of the data and refuses everything else meanwhile", async () => {
  // Both variables are filled by the bridge below, so the test decides when the member chooses and
  // when progress is reported.
  let choose = (_choice: unknown) => {};
  let report = (_progress: DataLocationProgress) => {};
  Object.assign(window, {
    zarorEzudiro: {
      chooseDataLocation: () => new Promise((resolve) => (choose = resolve)),
      executeDataLocation: () => Promise.reject(new Error("目标磁盘空间不足")),
      onDataLocationProgress: (listener: typeof report) => {
        report = listener;
        return () => {};
      },
    },
  });
  await open();
  await press("更改目录并安全迁移");
  expect([...document.querySelectorAll("button")].every((button) => button.disabled)).toBe(true);
  // Sent while the choice is still open, to show that progress reaches the status line during the
  // migration.
  report({ phase: "copying", completed: 120, total: 400 });
  expect(status().textContent).toBe("正在复制并校验文件 120/400");
  // A plan leads on to the execution, which the bridge rejects; its message must appear as an
  // error and the buttons must be usable for the next press.
  choose({ planId: "p" });
  await settle();
  expect([status().textContent, status().classList.contains("is-error")]).toEqual(["目标磁盘空间不足", true]);
  await press("更改目录并安全迁移");
  // Cancelling ends the migration without an error, and its message replaces the one left by the
  // failed attempt.
  choose({ cancelled: true });
  await settle();
  expect(status().textContent).toBe("已取消选择，数据目录未更改");
});
