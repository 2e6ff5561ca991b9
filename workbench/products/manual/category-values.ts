import type { ManualProductData } from "../../../contracts/core/manual-products";

/** Whether the seller has filled in anything that another category would empty. */
export const hasAttributeValues = ({ attributes, skcs }: ManualProductData): boolean =>
  attributes.length > 0 ||
  skcs.some(({ sale_attribute, skus }) =>
    Object.keys(sale_attribute).length > 0 || skus.some((sku) => sku.attributes.length > 0 || sku.measurements.length > 0));

/** Attribute values belong to the category whose template asked for them. */
function dropAttributeValues(data: ManualProductData): void {
  data.attributes = [];
  data.size_attributes = [];
  for (const skc of data.skcs) {
    skc.sale_attribute = {};
    for (const sku of skc.skus) {
      sku.attributes = [];
      sku.measurements = [];
    }
  }
}

export function setCategory(data: ManualProductData, categoryId: string, productTypeId: string): void {
  data.category_id = categoryId;
  data.product_type_id = productTypeId;
  dropAttributeValues(data);
}

/** Categories, brands and warehouses are the store's own. */
export function setStore(data: ManualProductData, storeId: string): void {
  data.store_id = storeId;
  data.brand_code = "";
  data.warehouse_id = "";
  setCategory(data, "", "");
}
