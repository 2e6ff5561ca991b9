// The least source stock for normal publishing, which the Core remembers for the next time.
import { LEAST_SOURCE_STOCK } from "../../../contracts/checks/publication-limits";
import { get, request } from "../../core-api/client";

const PATH = "/api/normal-publish-inventory";

export interface NormalMinimumStock {
  minimum_source_stock: number;
}

/**
 * Returns the setting unchanged or throws. Number.isInteger also refuses a missing value, NaN and
 * a number sent as text, so nothing but a whole number within the limits passes.
 */
function checked(setting: NormalMinimumStock): NormalMinimumStock {
  const stock = setting?.minimum_source_stock;
  const { min, max } = LEAST_SOURCE_STOCK;
  if (!Number.isInteger(stock) || stock < min || stock > max) throw new Error(`最低采集库存须为 ${min}–${max} 的整数`);
  return setting;
}

export const loadNormalMinimumStock = async () => checked(await get<NormalMinimumStock>(PATH, { minimum_source_stock: 0 }));

/**
 * Checked twice: the inner call refuses a bad number before anything is sent, the outer one tests
 * what the Core answers.
 */
export const saveNormalMinimumStock = async (minimum_source_stock: number) =>
  checked(await request<NormalMinimumStock>(PATH, "PUT", checked({ minimum_source_stock }), { shape: { minimum_source_stock: 0 } }));
