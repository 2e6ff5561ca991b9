import { startHost } from "./main";
import { createElectronPlatform } from "./platform/electron/platform";

await startHost(createElectronPlatform(import.meta.dirname));
