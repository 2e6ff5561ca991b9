/*
 * Lists SHEIN stores, changes their remark, starts their authorization and manages the binding
 * between a store and a hub environment. A binding joins a store to a container code of one
 * provider; the environment and group lists are asked from the same hub side of the API. Calls on
 * one store share an address built from its encoded id. Nothing is kept here, so lists have to be
 * read again after a change.
 */
import type { HubEnvironmentGroup, HubEnvironmentPage } from "../../contracts/core/hub-environments";
import type { ArchiveMetadata } from "../../contracts/core/settings";
import { STORE_UNBOUND_MESSAGE, type HubProvider, type StoreCredential, type StoreHubBinding } from "../../contracts/core/stores";
import { API_BASE, get, request } from "./client";
import { queryString } from "./query";

const storePath = (storeId: string) => `/api/shein/stores/${encodeURIComponent(storeId)}`;

/** Without the stores that the account no longer binds; other retired stores stay in the list. */
export async function listSheinStores(market?: string, signal?: AbortSignal): Promise<StoreCredential[]> {
  const stores = await get<StoreCredential[]>(`/api/shein/stores${queryString({ market_code: market })}`, [], signal);
  // A store is dropped only when both fields match. One that is "已停用" with another error message
  // stays, and so does one with the unbound message but a different status. Changing the wording
  // of either text brings unbound stores back into the list.
  return stores.filter((store) => store.auth_status !== "已停用" || store.error_message !== STORE_UNBOUND_MESSAGE);
}

export const updateStoreRemark = (storeId: string, remark: string) =>
  request<StoreCredential>(`${storePath(storeId)}/remark`, "PATCH", { remark }, { shape: { id: "" } });

export const createStoreAuthorizationUrl = (storeId: string) =>
  request<{ authorization_url: string }>(`${storePath(storeId)}/authorization-url`, "POST", undefined, { shape: { authorization_url: "" } });

export const listStoreHubBindings = () => get<StoreHubBinding[]>("/api/shein/stores/hub-bindings", []);

/** No value when the store has no binding. */
export const getStoreHubBinding = (storeId: string) =>
  get<StoreHubBinding | null | undefined>(`${storePath(storeId)}/hub-binding`, undefined);

/**
 * The provider comes last because it has a default; a caller using another provider must name it,
 * or the binding is saved for hubstudio.
 */
export const saveStoreHubBinding = (storeId: string, containerCode: string, provider: HubProvider = "hubstudio") =>
  request<StoreHubBinding>(`${storePath(storeId)}/hub-binding`, "PUT", { provider, container_code: containerCode }, { shape: { container_code: "" } });

export const deleteStoreHubBinding = (storeId: string) =>
  request(`${storePath(storeId)}/hub-binding`, "DELETE");

export interface HubEnvironmentFilter {
  provider?: HubProvider;
  keyword?: string;
  group_name?: string;
  page?: number;
  page_size?: number;
}

/**
 * The fields are picked one by one, so further properties on the passed object do not reach the
 * address. A new filter field has to be added here as well as in the interface.
 */
export const listHubEnvironments = (filter: HubEnvironmentFilter = {}) =>
  get<HubEnvironmentPage>(
    `/api/shein/hub/environments${queryString({
      provider: filter.provider,
      keyword: filter.keyword,
      group_name: filter.group_name,
      page: filter.page,
      page_size: filter.page_size,
    })}`,
    { items: [] },
  );

export const listHubEnvironmentGroups = (provider: HubProvider = "hubstudio") =>
  get<HubEnvironmentGroup[]>(`/api/shein/hub/environment-groups?provider=${provider}`, []);

export const zhanfuBridgeArchiveUrl = () => `${API_BASE}/api/shein/zhanfu-bridge/archive`;

export const getZhanfuBridgeArchiveMetadata = () =>
  get<ArchiveMetadata>("/api/shein/zhanfu-bridge/archive/metadata", { filename: "" });
