import type { StoreHubBinding } from "../../contracts/core/stores";

interface BrowserDescription {
  provider: string;
  name: string;
  detail: string;
  color: string;
}

type EnvironmentCode = Partial<Pick<StoreHubBinding, "container_code" | "id" | "bridge_id">>;

export const environmentCode = (record: EnvironmentCode): string => String(record.container_code || record.id || record.bridge_id || "");

/** Sessions of Chrome and Edge come through the bridge of another browser and differ from its own by their code. */
export const isChromeSession = (record: EnvironmentCode): boolean => environmentCode(record).startsWith("chrome-");

/** Of a browser that is offered no more; stores may still be bound to one. */
export const isFormerEnvironment = (record: EnvironmentCode): boolean => environmentCode(record).startsWith("varno-");

export function browserDescription(binding: StoreHubBinding): BrowserDescription {
  const name = binding.container_name || binding.container_code || "-";
  const group = binding.group_name;
  if (binding.provider !== "zhanfu") {
    return { provider: "Hubstudio", name, detail: [binding.container_code, group].filter(Boolean).join(" · "), color: "blue" };
  }
  if (isFormerEnvironment(binding)) return { provider: "历史 VARNO（已停用）", name, detail: group, color: "purple" };
  if (isChromeSession(binding)) return { provider: "Chrome / Edge", name, detail: group, color: "cyan" };
  return { provider: "站斧", name, detail: group, color: "gold" };
}
