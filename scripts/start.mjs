import { rmSync } from "node:fs";
import { resolve } from "node:path";
import { inRepository, PlainFailure, runMain } from "./lib/repository.mjs";
import { setUp } from "./lib/setup.mjs";
import { holdInstance } from "./lib/instance.mjs";
import { requireFreeCorePort } from "./lib/core-port.mjs";
import { startMemberService } from "./lib/member-service.mjs";
import { runHost } from "./lib/host.mjs";

runMain(async () => {
  const options = process.argv.slice(2);
  const unknown = options.find((option) => option !== "--fresh");
  if (unknown) throw new PlainFailure(`不支持的参数：${unknown}。可用参数：--fresh（清空开发数据后启动）。`);

  const folder = resolve(process.env.WORKBENCH_DEV_DIR ?? inRepository(".dev"));
  const instance = await holdInstance(folder);
  if (!instance) {
    console.log("工作台已在运行，已切换到它的窗口。");
    return;
  }
  await setUp();
  await requireFreeCorePort();
  const { build } = await import("./lib/build.mjs");
  await build();
  if (options.includes("--fresh")) rmSync(folder, { recursive: true, force: true });

  const member = startMemberService(folder);
  try {
    process.exitCode = await runHost({ folder, instance, member: member.ready });
  } finally {
    member.stop();
  }
});
