/*
 * Computes a fixed list of browser environments for either provider and remembers which one each
 * store is bound to. The list is rebuilt by index arithmetic on each request, so the bindings are
 * all that is stored. Binding looks a code up in that list and copies its names into the
 * collection, and the query route filters the same list before paging it.
 */
import { searchText } from "../../../../contracts/checks/search-text";
import type { HubEnvironment } from "../../../../contracts/core/hub-environments";
import type { HubProvider, StoreHubBinding } from "../../../../contracts/core/stores";
import { found, refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { pageOf } from "../../paging";
import type { CoreRequest } from "../../router";
import { findStore } from "../../stores/credentials";

/**
 * Stands in queries for the empty group name, because an empty group_name parameter already means
 * that no group is asked for.
 */
const UNGROUPED = "__ungrouped__";
const CITIES = [["United States", "Los Angeles"], ["United States", "New York"], ["México", "Guadalajara"]];
const GROUPS = ["美国店铺", "墨西哥店铺", ""];

/** Environments as the browsers on this computer would list them. */
function sampleEnvironments(provider: HubProvider): HubEnvironment[] {
  // The prefix goes round by index and the number is index + 1 in three digits: index 1 gives
  // "10002" for hubstudio and "chrome-002" for zhanfu. The seeded bindings below depend on these
  // codes.
  const codes = provider === "hubstudio" ? ["10"] : ["20", "chrome-", "varno-"];
  return Array.from({ length: provider === "hubstudio" ? 26 : 15 }, (_, index) => {
    const number = String(index + 1).padStart(3, "0");
    const [last_country = "", last_city = ""] = CITIES[index % CITIES.length] ?? [];
    return {
      container_code: `${codes[index % codes.length]}${number}`,
      container_name: `${provider === "hubstudio" ? "店铺环境" : "浏览器"} ${number}`,
      group_name: GROUPS[index % GROUPS.length] ?? "",
      last_country, last_city, last_used_ip: `203.0.113.${index + 10}`,
    };
  });
}

interface StoredBinding extends StoreHubBinding {
  /** The store's id: a store has one environment. */
  id: string;
}

export function browserEnvironmentsFamily(core: Core): Family {
  const bindings = core.store.collection<StoredBinding>("hub-bindings");
  // A missing or unknown provider reads as hubstudio here, whereas the PUT route refuses it.
  const providerOf = (query: URLSearchParams): HubProvider => (query.get("provider") === "zhanfu" ? "zhanfu" : "hubstudio");

  function bind(storeId: string, provider: HubProvider, code: string): StoreHubBinding {
    // The names come from the list and not from the request, so a caller chooses no more than the
    // code. Nothing is stored for a code that the provider's list lacks.
    const { container_code, container_name, group_name } =
      found(sampleEnvironments(provider).find((environment) => environment.container_code === code), "没有找到这个浏览器环境，请刷新后重试");
    return bindings.put({ id: storeId, store_credential_id: storeId, provider, container_code, container_name, group_name });
  }

  function environments({ query }: CoreRequest) {
    // The keyword passes through the same searchText as the names it is compared with, so both
    // sides have one form. If that leaves an empty string, it matches each row.
    const keyword = searchText(query.get("keyword"));
    const group = query.get("group_name");
    return pageOf(sampleEnvironments(providerOf(query)).filter(({ container_code, container_name, group_name }) =>
      (!group || group_name === (group === UNGROUPED ? "" : group)) && searchText(container_name, container_code).includes(keyword)), query);
  }

  return {
    seed() {
      bind("store-us-1", "hubstudio", "10001");
      bind("store-us-7", "zhanfu", "chrome-002");
      bind("store-mx-1", "hubstudio", "10002");
    },
    routes: {
      "GET /api/shein/stores/hub-bindings": () => bindings.all(),
      "GET /api/shein/stores/:id/hub-binding": (request) => bindings.get(request.param("id")) ?? null,
      "PUT /api/shein/stores/:id/hub-binding": (request) => {
        // A missing code becomes an empty string, which equals none of the computed codes, so bind
        // stops there.
        const { provider, container_code = "" } = request.json<{ provider: HubProvider; container_code: string }>();
        if (provider !== "hubstudio" && provider !== "zhanfu") return refuse(422, "不支持这种浏览器");
        return bind(findStore(core, request.param("id")).id, provider, container_code);
      },
      "DELETE /api/shein/stores/:id/hub-binding": (request) => bindings.remove(request.param("id")),
      "GET /api/shein/hub/environment-groups": () => GROUPS.map((name) => (name ? { code: name, name } : { code: UNGROUPED, name: "未分组" })),
      "GET /api/shein/hub/environments": environments,
    },
  };
}
