/*
 * Checks that the quick set-up and the model settings work on the same Agnes keys, using a core
 * with only these two families. Keys are saved per quota type through one and read or cleared
 * through the other.
 */
import { expect, test } from "vitest";
import type { AgnesMode, AgnesSetup } from "../../../../contracts/core/agnes-setup";
import type { AppSettings } from "../../../../contracts/core/settings";
import { openTestCore } from "../../test-core";
import { settingsFamily } from "../settings/settings";
import { aiSettingsFamily } from "./ai-settings";

test("each quota type keeps its own Agnes key, and a cleared one is gone from the quick set-up too", async () => {
  const { call } = openTestCore({ settings: settingsFamily, ai: aiSettingsFamily });
  const read = () => call<AgnesSetup>("GET", "/api/ai-redesign/model-setup");
  // Reads the revision anew for each save, since every save must name the current one. A null key
  // means the one already kept for that type, and without one the save is refused with 422.
  const save = async (mode: AgnesMode, api_key: string | null, status?: number) =>
    call("PUT", "/api/ai-redesign/model-setup", { revision: (await read()).revision, mode, api_key, confirmed: true }, status);
  const keys = async () => {
    const { text_model_api_key, image_model_api_key } = await call<AppSettings>("GET", "/api/settings/model");
    // Only the last four characters are compared, enough to tell the two keys apart.
    return [text_model_api_key, image_model_api_key].map((key) => key.slice(-4));
  };
  await save("free", null, 422);
  await save("free", "key-1111");
  await save("tokenplan", "key-2222");
  expect(await keys()).toEqual(["2222", "2222"]);
  await save("free", null);
  expect(await keys()).toEqual(["1111", "1111"]);

  // The free type is in use at this point, so its key is the one that goes, while the other type's
  // stays.
  await call("PATCH", "/api/settings/model", { text_model_provider: "agnes", text_model_api_key: "" });
  expect((await read()).key_states.cn).toMatchObject({ free: { configured: false }, tokenplan: { configured: true } });
  await save("free", null, 422);
  await save("tokenplan", null);
  // Switching to the other type and back must not revive the cleared key or borrow the other one.
  await save("free", null, 422);
});
