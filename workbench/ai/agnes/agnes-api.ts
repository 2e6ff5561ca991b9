import type { AgnesSetup, AgnesSetupOrder } from "../../../contracts/core/agnes-setup";
import { get, request } from "../../core-api/client";

const SETUP = "/api/ai-redesign/model-setup";

export const getAgnesSetup = () => get<AgnesSetup>(SETUP, { revision: 0 });

export const saveAgnesSetup = (order: AgnesSetupOrder) =>
  request<{ settings: AgnesSetup; text_verified: boolean }>(SETUP, "PUT", order);

export const testAgnesImage = (revision: number) =>
  request<{ image_verified: boolean; width: number; height: number }>(`${SETUP}/validate-image`, "POST", { revision, confirmed: true });
