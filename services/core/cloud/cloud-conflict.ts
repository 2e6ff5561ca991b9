/*
 * Keeps one open conflict between this computer's settings and those saved by another, and carries
 * out the seller's choice for each. A table maps every mirrored path to a way to read and to write
 * the local setting. Reading pairs the present local values with the stored cloud values;
 * resolving writes the chosen cloud values and closes the conflict.
 */
import { randomUUID } from "node:crypto";
import type { CloudConflict } from "../../../contracts/core/account-cloud";
import { refuse } from "../api-error";
import type { Core } from "../core";
import { createModelSettings } from "../settings/model-settings";
import { instructionOf } from "../redesign/instructions";

/**
 * One row of the table below. A secret's read gives a word for set or not set, so the value itself
 * never leaves through the conflict.
 */
interface MirroredSetting {
  read(): string;
  write(value: string): void;
  isSecret?: boolean;
}

interface StoredConflict {
  id: string;
  /** What another computer saved, by path. */
  cloud: Record<string, string>;
}

/** Settings that this computer and the account cloud hold differently, until the seller has chosen. */
export function createCloudConflict(core: Core) {
  // Kept in the store, so an unanswered conflict outlasts a restart; null means that none is open.
  const open = core.store.value<StoredConflict | null>("cloud-conflict", null);
  const market = core.store.value("active-market", { market_code: "US" });
  const models = createModelSettings(core);
  const instruction = instructionOf(core, "global");
  const settings: Record<string, MirroredSetting> = {
    "preferences.activeMarket": { read: () => market.get().market_code, write: (market_code) => void market.set({ market_code }) },
    "aiRedesign.instruction": {
      read: () => instruction.read().instruction,
      // Spreads the present record first, so that the other fields of the instruction stay as they
      // are.
      write: (text) => void instruction.write({ ...instruction.read(), instruction: text }),
    },
    "models.text.apiKey": {
      read: () => (models.hasKey("text") ? "已设置" : "未设置"), write: (text_model_api_key) => void models.write({ text_model_api_key }), isSecret: true,
    },
  };

  return {
    read(): CloudConflict | undefined {
      const conflict = open.get();
      if (!conflict) return undefined;
      // Local values are read at each call, not when the conflict arose. For a secret the cloud
      // side is a fixed word too.
      const fields = Object.entries(settings).map(([path, { read, isSecret = false }]) => ({
        path, secret: isSecret, local: read(), cloud: isSecret ? "已设置" : conflict.cloud[path],
      }));
      return { id: conflict.id, fields };
    },
    // Refuses a choice made for a conflict that has since been closed or replaced, and one that
    // leaves out any setting. Both checks come before the first write.
    resolve(id: string | undefined, choices: Partial<Record<string, string>> = {}): void {
      const conflict = open.get();
      if (!conflict || conflict.id !== id) return refuse(409, "云端设置已变化，请重新同步后再选择");
      if (Object.keys(settings).some((path) => choices[path] !== "local" && choices[path] !== "cloud")) refuse(422, "请为每一项设置选择来源");
      core.store.transaction(() => {
        // "local" needs no write, since that value is already in place. The conflict is closed in
        // the same transaction, so a failed write leaves it open with no setting half taken over.
        for (const [path, { write }] of Object.entries(settings)) if (choices[path] === "cloud") write(conflict.cloud[path] ?? "");
        open.set(null);
      });
    },
    /** Stands in for another computer that has changed the same settings. */
    provoke(): void {
      // Replaces an open conflict under a new id, so choices for the earlier one get a 409. The
      // market is picked to differ: MX gives US, anything else gives MX.
      open.set({
        id: randomUUID(),
        cloud: {
          "preferences.activeMarket": market.get().market_code === "MX" ? "US" : "MX",
          "aiRedesign.instruction": "保持商品不变，更换为海边度假场景",
          "models.text.apiKey": "key-of-another-computer",
        },
      });
    },
  };
}
