import { join } from "node:path";
import { startHost } from "./main";
import type { DevelopmentService } from "./platform/chromium/browser-launcher";
import { createChromiumPlatform } from "./platform/chromium/platform";
import { messageOf } from "./shared/errors";

const environment = process.env;
const { WORKBENCH_DEV_DIR, WORKBENCH_BROWSER } = environment;
if (!WORKBENCH_DEV_DIR || !WORKBENCH_BROWSER || !process.send) {
  console.error("请用 npm start 启动工作台。");
  process.exit(1);
}

const isHeadless = environment.WORKBENCH_HEADLESS === "1";

/** This program loads while the member service starts; the start script tells where that service is when it runs. */
function startedService(): Promise<DevelopmentService> {
  return new Promise((resolve) => {
    const leave = () => process.exit(1);
    process.once("disconnect", leave);
    process.once("message", (service: DevelopmentService) => {
      process.off("disconnect", leave);
      resolve(service);
    });
  });
}

const developmentService = await startedService();
const platform = createChromiumPlatform({
  applicationFolder: join(import.meta.dirname, ".."),
  dataFolder: join(WORKBENCH_DEV_DIR, "app-data"),
  browserFile: WORKBENCH_BROWSER,
  headless: isHeadless,
  // The start script holds the single instance, and has nothing else to tell from now on.
  onSecondLaunch: (reaction) => process.on("message", reaction),
  scriptedAnswers: environment.WORKBENCH_DIALOG_ANSWERS,
  developmentService,
  remoteDebugging: environment.WORKBENCH_REMOTE_DEBUGGING === "1",
  exit: (code) => process.exit(code),
});
process.on("SIGINT", platform.app.quit);
process.on("SIGTERM", platform.app.quit);
process.on("disconnect", platform.app.quit); // the member service has gone with the start script
try {
  await startHost(platform, { memberServiceUrl: developmentService.baseUrl });
} catch (error) {
  const message = messageOf(error);
  console.error(message);
  // Without a display the terminal is all there is, and it has the sentence already.
  if (!isHeadless) await platform.dialogs.errorBox("启动失败", message).catch(() => {});
  process.exit(1);
}
