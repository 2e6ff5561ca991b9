/** The lowest price that a seller can give a product or SKU, in any currency. */
export const LEAST_PRICE = 0.01;
