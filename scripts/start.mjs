/*
 * Starts the development application: holds the state folder, prepares the machine, builds, then
 * runs the member service and the host side by side. The script's exit code is that of the host.
 */
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { inRepository, PlainFailure, runMain } from "./lib/repository.mjs";
import { setUp } from "./lib/setup.mjs";
import { holdInstance } from "./lib/instance.mjs";
import { requireFreeCorePort } from "./lib/core-port.mjs";
import { startMemberService } from "./lib/member-service.mjs";
import { runHost } from "./lib/host.mjs";

/** Raised with each new field of stored records: the sample data is written once. */
const DATA_VERSION = "1";

runMain(async () => {
  const options = process.argv.slice(2);
  const unknown = options.find((option) => option !== "--fresh");
  if (unknown) throw new PlainFailure(`不支持的参数：${unknown}。可用参数：--fresh（清空开发数据后启动）。`);

  const folder = resolve(process.env.WORKBENCH_DEV_DIR ?? inRepository(".dev"));
  // Comes before the build and the clearing of data, so a second start touches neither while the
  // first is running.
  const instance = await holdInstance(folder);
  if (!instance) {
    console.log("工作台已在运行，已切换到它的窗口。");
    return;
  }
  await setUp();
  await requireFreeCorePort();
  const { build } = await import("./lib/build.mjs");
  await build();
  // Only after the folder is held and the port is free, so no running service loses its data.
  if (options.includes("--fresh")) rmSync(folder, { recursive: true, force: true });
  tellOfEarlierData(folder);

  const member = startMemberService(folder);
  try {
    process.exitCode = await runHost({ folder, instance, member: member.ready });
  } finally {
    // Also reached when the host fails, so the service does not outlive it.
    member.stop();
  }
});

function tellOfEarlierData(folder) {
  const file = join(folder, "data-version");
  const version = existsSync(file) ? readFileSync(file, "utf8") : "";
  if (version === DATA_VERSION) return;
  // The certificate shows that the folder was used before. The version file is then left as it is,
  // and the message returns at each start until the data is cleared.
  if (existsSync(join(folder, "member-service.crt"))) {
    console.log("已有的示例数据来自较早的版本，部分功能可能出错。要重新开始，请退出后运行 npm start -- --fresh（会清空这些数据）。");
  } else {
    mkdirSync(folder, { recursive: true });
    writeFileSync(file, DATA_VERSION);
  }
}
