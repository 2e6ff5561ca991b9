import type { JsonRecord } from "../../../contracts/checks/contract-values";
import type { SheinOperation } from "../../../desktop/gateway/shein-operations";
import type { BoundStore } from "../stores";

export interface OperationCall {
  store: BoundStore;
  /** As the command's contract has accepted it. */
  payload: Readonly<JsonRecord>;
}

/** What SHEIN answers for a store. One without an answer does not compile where `shein-side.ts` puts them together. */
export type Operations = Record<SheinOperation, (call: OperationCall) => unknown>;
