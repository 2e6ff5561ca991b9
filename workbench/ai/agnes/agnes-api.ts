/*
 * Reads and saves the Agnes setup at one address of the Core and asks for a test image below it.
 * Reads and saves both end in the same record of settings, check result and revision, which lets
 * the revised save compare a stored setup with an order.
 */
import type { AgnesSelection, AgnesSetup, AgnesSetupOrder } from "../../../contracts/core/agnes-setup";
import { get, request } from "../../core-api/client";
import { createRevisedSave } from "../../core-api/revised-save";
import { isKeyStored } from "./setup-rules";

const SETUP = "/api/ai-redesign/model-setup";

/**
 * Handed to the client with each read and, nested under settings, with each save.
 */
const SHAPE = {
  revision: 0,
  selected: { region: "cn", mode: "free" },
  key_states: {},
  regions: {},
  profiles: { free: {}, tokenplan: {}, agentplan: {}, rates: {} },
  agent_tiers: {},
  summary: {},
} as const;

export const getAgnesSetup = () => get<AgnesSetup>(SETUP, SHAPE);

const savedSetup = (settings: AgnesSetup, text_verified: boolean) => ({ settings, text_verified, revision: settings.revision });

/** Its check of the key may take longer than the page waits for an answer. */
export const saveAgnesSetup = createRevisedSave<AgnesSetupOrder, ReturnType<typeof savedSetup>>({
  keyOf: () => SETUP,
  save: async (order) => {
    const { settings, text_verified } = await request<{ settings: AgnesSetup; text_verified: boolean }>(SETUP, "PUT", order, { shape: { settings: SHAPE } });
    return savedSetup(settings, text_verified);
  },
  // What came of the check is known to its own answer only.
  read: async () => savedSetup(await getAgnesSetup(), false),
  // An order counts as stored when its key is and every selected field equals the order's. One
  // differing value, such as another size, is enough to deny it.
  holds: ({ settings }, order) =>
    isKeyStored(settings, order) && Object.entries(settings.selected).every(([field, value]) => order[field as keyof AgnesSelection] === value),
});

/**
 * Sends only the revision, not the settings, so it refers to a setup already saved.
 */
export const testAgnesImage = (revision: number) =>
  request<{ image_verified: boolean; width: number; height: number }>(`${SETUP}/validate-image`, "POST", { revision, confirmed: true }, { shape: { width: 0, height: 0 } });
