import type { AgnesSetup, AgnesSetupOrder } from "../../../contracts/core/agnes-setup";
import { get, request } from "../../core-api/client";

const SETUP = "/api/ai-redesign/model-setup";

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

export const saveAgnesSetup = (order: AgnesSetupOrder) =>
  request<{ settings: AgnesSetup; text_verified: boolean }>(SETUP, "PUT", order, { shape: { settings: SHAPE } });

export const testAgnesImage = (revision: number) =>
  request<{ image_verified: boolean; width: number; height: number }>(`${SETUP}/validate-image`, "POST", { revision, confirmed: true }, { shape: { width: 0, height: 0 } });
