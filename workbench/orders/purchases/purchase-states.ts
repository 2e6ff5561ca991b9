/**
 * Gives the three purchase states, by code, the captions shown to the seller.
 */
export const purchaseStates: Readonly<Record<string, string>> = {
  planned: "待采购",
  ordered: "已采购",
  received: "已到货",
};
