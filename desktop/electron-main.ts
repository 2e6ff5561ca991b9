import { startHost } from "./main";
import { createElectronPlatform } from "./platform/electron/platform";
import { messageOf } from "./shared/errors";

// Not awaited: the runtime becomes ready only after this module has been evaluated.
const platform = createElectronPlatform(import.meta.dirname);
startHost(platform).catch(async (error: unknown) => {
  console.error(messageOf(error));
  await platform.dialogs.errorBox("启动失败", messageOf(error));
  process.exit(1);
});
