import { startHost } from "./main";
import { createElectronPlatform } from "./platform/electron/platform";

// Not awaited: the runtime becomes ready only after this module has been evaluated.
startHost(createElectronPlatform(import.meta.dirname)).catch((error: unknown) => {
  console.error(error);
  process.exit(1);
});
