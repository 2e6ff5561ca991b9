// The SHEIN operations that may be relayed for a bound store, each written down once. Every list and check of operation
// names comes from this table, also those of the development Core and member service.

interface OperationProperties {
  /** The contract of payload and result, in `operations/shein-gateway-command.ts`. */
  contract:
    | "no_payload" | "supplier_code" | "product_search" | "order_list" | "order_detail" | "attribute_template" | "fill_in_standard"
    | "picture" | "publication" | "structured" | "shipping" | "delivery" | "delivery_workflow" | "procurement";
  /**
   * Whether the same request may be sent again. A "read": after a rate limit and after a passing failure. A "request":
   * after a rate limit only. A "write", which carries a request id, and a "confirmation", which has none: never.
   */
  kind: "read" | "request" | "write" | "confirmation";
  /** An answer above the common limit: a record, or else a list. */
  large?: "record" | "list";
}

/** Creating a delivery order is missing on purpose: the member service does it on confirmation of a preview. */
const SHEIN_OPERATION_TABLE = {
  query_store_info: { contract: "no_payload", kind: "read" },
  query_site_list: { contract: "no_payload", kind: "read" },
  check_publish_permission: { contract: "no_payload", kind: "read" },
  query_category_tree: { contract: "no_payload", kind: "read", large: "record" },
  query_brand_list: { contract: "no_payload", kind: "read" },
  warehouse_list: { contract: "no_payload", kind: "read" },
  query_shelf_quota: { contract: "no_payload", kind: "read" },

  allocate_supplier_code: { contract: "supplier_code", kind: "request" },
  search_products: { contract: "product_search", kind: "read" },
  query_orders: { contract: "order_list", kind: "read" },
  query_order_detail: { contract: "order_detail", kind: "read", large: "list" },

  query_attribute_template: { contract: "attribute_template", kind: "read" },
  query_publish_fill_in_standard: { contract: "fill_in_standard", kind: "read" },
  transform_pic: { contract: "picture", kind: "request" },
  publish_or_edit: { contract: "publication", kind: "write" },

  query_product_detail: { contract: "structured", kind: "read" },
  query_spu_info: { contract: "structured", kind: "read" },
  query_document_state: { contract: "structured", kind: "read" },
  suggest_category: { contract: "structured", kind: "read" },
  query_associated_attribute_rules: { contract: "structured", kind: "read" },
  partial_edit_product: { contract: "structured", kind: "write" },
  update_product_price: { contract: "structured", kind: "write" },
  query_cost_change_reasons: { contract: "structured", kind: "read" },
  update_product_cost: { contract: "structured", kind: "write" },
  get_custom_attribute_permission_config: { contract: "structured", kind: "read" },
  modify_skc_shelf: { contract: "structured", kind: "write" },

  query_order_fulfillment_capabilities: { contract: "shipping", kind: "request" },
  read_order_address: { contract: "shipping", kind: "request" },
  prepare_order_shipment: { contract: "shipping", kind: "write" },
  query_order_warehouses: { contract: "shipping", kind: "request" },
  query_order_channels: { contract: "shipping", kind: "request" },
  quote_order_shipping: { contract: "shipping", kind: "request" },
  place_order_shipment: { contract: "shipping", kind: "write" },
  query_order_shipment: { contract: "shipping", kind: "request" },
  switch_order_self_shipping: { contract: "shipping", kind: "write" },
  print_order_label: { contract: "shipping", kind: "write" },
  upload_order_tracking: { contract: "shipping", kind: "write" },

  query_full_managed_shipping_basic: { contract: "delivery", kind: "request" },
  query_full_managed_receiving_warehouse: { contract: "delivery", kind: "request" },
  print_full_managed_delivery_label: { contract: "delivery", kind: "request" },
  preview_full_managed_delivery: { contract: "delivery_workflow", kind: "request" },
  confirm_full_managed_delivery: { contract: "delivery_workflow", kind: "confirmation" },
  query_full_managed_delivery_attempt: { contract: "delivery_workflow", kind: "request" },
  list_full_managed_delivery_attempts: { contract: "delivery_workflow", kind: "request" },

  query_full_managed_purchase_orders: { contract: "procurement", kind: "request" },
  query_full_managed_deliveries: { contract: "procurement", kind: "request" },
  query_full_managed_stock: { contract: "procurement", kind: "request" },
} as const satisfies Record<string, OperationProperties>;

type Table = typeof SHEIN_OPERATION_TABLE;
export type SheinOperation = keyof Table;
export type OperationContract = OperationProperties["contract"];
export type OperationsOf<C extends OperationContract> = { [K in SheinOperation]: Table[K]["contract"] extends C ? K : never }[SheinOperation];

export const SHEIN_OPERATIONS: readonly SheinOperation[] = Object.freeze(Object.keys(SHEIN_OPERATION_TABLE) as SheinOperation[]);

export const isSheinOperation = (value: unknown): value is SheinOperation =>
  typeof value === "string" && Object.hasOwn(SHEIN_OPERATION_TABLE, value);

export const propertiesOf = (operation: SheinOperation): OperationProperties => SHEIN_OPERATION_TABLE[operation];

export function operationsOf<C extends OperationContract>(contract: C): readonly OperationsOf<C>[] {
  return Object.freeze(SHEIN_OPERATIONS.filter((operation): operation is OperationsOf<C> => propertiesOf(operation).contract === contract));
}

/** The operations that carry a request id, by which the member service knows a repeated write. */
export const WRITE_SHEIN_OPERATIONS: readonly SheinOperation[] = SHEIN_OPERATIONS.filter((operation) => propertiesOf(operation).kind === "write");
