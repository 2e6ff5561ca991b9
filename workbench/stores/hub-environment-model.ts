/*
 * Translates between the browsers a seller can choose and the providers under which bindings are
 * stored. Chrome and Edge have no provider of their own: they are stored as "zhanfu" and
 * recognised by the prefix of their code. Filtering, the opening choice and the description all
 * rest on that prefix.
 */
import type { HubProvider, StoreHubBinding } from "../../contracts/core/stores";

/** What the seller chooses from. Chrome and Edge sessions come through the bridge of another browser. */
export type EnvironmentChoice = HubProvider | "chrome";

type EnvironmentRecord = Partial<Pick<StoreHubBinding, "container_code" | "id" | "bridge_id">>;

/**
 * Takes the first code that is not empty, so a later field counts only when those before it are
 * missing or blank.
 */
const hasCode = (record: EnvironmentRecord, prefix: string) =>
  String(record.container_code || record.id || record.bridge_id || "").startsWith(prefix);

/**
 * Loses the difference between "chrome" and "zhanfu"; choiceOf restores it from the code.
 */
export const QNTA_PROVIDER = (choice: EnvironmentChoice): HubProvider => (choice === "chrome" ? "zhanfu" : choice);

export const QNTA_CHROME_ID = (record: EnvironmentRecord): boolean => hasCode(record, "chrome-");

/** Of a browser that is offered no more; stores may still be bound to one. */
export const QNTA_VARNO_ID = (record: EnvironmentRecord): boolean => hasCode(record, "varno-");

/**
 * Keeps the order of the items. For "hubstudio" they pass unfiltered, whatever their prefix.
 */
export function QNTA_FILTER<Item extends EnvironmentRecord>(items: readonly Item[], choice: EnvironmentChoice): Item[] {
  if (choice === "chrome") return items.filter(QNTA_CHROME_ID);
  return items.filter((item) => choice === "hubstudio" || (!QNTA_CHROME_ID(item) && !QNTA_VARNO_ID(item)));
}

export function choiceOf(binding: StoreHubBinding | undefined): EnvironmentChoice {
  // Neither case has a choice of its own, so both open on the first one offered.
  if (!binding || binding.provider === "bitbrowser") return "hubstudio";
  return binding.provider === "zhanfu" && QNTA_CHROME_ID(binding) ? "chrome" : binding.provider;
}

interface BrowserDescription {
  provider: string;
  name: string;
  detail: string;
  color: string;
}

/**
 * Prefixes are looked at only under "zhanfu"; a Hubstudio code that began with "chrome-" would
 * still read as Hubstudio.
 */
export function browserDescription(binding: StoreHubBinding): BrowserDescription {
  if (binding.provider === "bitbrowser") {
    const detail = binding.profile_id ? `环境 ID：${binding.profile_id}` : "环境 ID 待核对";
    return { provider: "比特浏览器", name: binding.profile_name || "待核对环境", detail, color: "geekblue" };
  }
  const name = binding.container_name || binding.container_code || "-";
  const group = binding.group_name;
  if (binding.provider !== "zhanfu") {
    return { provider: "Hubstudio", name, detail: [binding.container_code, group].filter(Boolean).join(" · "), color: "blue" };
  }
  if (QNTA_VARNO_ID(binding)) return { provider: "历史 VARNO（已停用）", name, detail: group, color: "purple" };
  if (QNTA_CHROME_ID(binding)) return { provider: "Chrome / Edge", name, detail: group, color: "cyan" };
  return { provider: "站斧", name, detail: group, color: "gold" };
}
