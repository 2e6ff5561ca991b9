// Browser environments on this computer that a store can be bound to.

export interface HubEnvironment {
  id?: string;
  bridge_id?: string;
  container_code: string;
  container_name: string;
  group_name: string;
  last_country: string;
  last_city: string;
  last_used_ip: string;
}

export interface HubEnvironmentPage {
  items: HubEnvironment[];
  total: number;
  page: number;
  page_size: number;
}

export interface HubEnvironmentGroup {
  /** "__ungrouped__" stands for environments without a group. */
  code: string;
  name: string;
}
