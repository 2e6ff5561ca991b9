import type { AgnesSelection } from "../../../contracts/core/agnes-setup";
import type { Core } from "../core";
import type { ServiceKeys } from "./model-settings";

interface StoredSetup {
  revision: number;
  is_new: boolean;
  selected: AgnesSelection;
  /** Of the sites and quota types that are not selected, by "region:mode". Those in use are the model settings' own. */
  kept_keys: Partial<Record<string, ServiceKeys>>;
}

const DEFAULT_SELECTION: AgnesSelection = {
  region: "cn", mode: "free", tier: "lite", text_model: "agnes-3.0-flash", image_model: "agnes-image-2.5-flash",
  size: "1K", daily_budget: 50, timeout_seconds: 180, max_concurrency: 2,
};

export const agnesSetupOf = (core: Core) =>
  core.store.value<StoredSetup>("agnes-setup", { revision: 1, is_new: true, selected: DEFAULT_SELECTION, kept_keys: {} });
