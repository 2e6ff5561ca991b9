import { join } from "node:path";
import { startHost } from "./main";
import { createChromiumPlatform } from "./platform/chromium/platform";

const environment = process.env;
const { WORKBENCH_DEV_DIR, WORKBENCH_BROWSER, WORKBENCH_INSTANCE_SOCKET } = environment;
if (!WORKBENCH_DEV_DIR || !WORKBENCH_BROWSER || !WORKBENCH_INSTANCE_SOCKET) {
  console.error("请用 npm start 启动工作台。");
  process.exit(1);
}

const platform = createChromiumPlatform({
  applicationFolder: join(import.meta.dirname, ".."),
  dataFolder: join(WORKBENCH_DEV_DIR, "app-data"),
  browserFile: WORKBENCH_BROWSER,
  headless: environment.WORKBENCH_HEADLESS === "1",
  instanceSocket: WORKBENCH_INSTANCE_SOCKET,
  scriptedAnswers: environment.WORKBENCH_DIALOG_ANSWERS,
  trustedKey: environment.WORKBENCH_TRUSTED_KEY,
  remoteDebugging: environment.WORKBENCH_REMOTE_DEBUGGING === "1",
  exit: (code) => process.exit(code),
});
process.on("SIGINT", platform.app.quit);
process.on("SIGTERM", platform.app.quit);
try {
  await startHost(platform);
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exit(1);
}
