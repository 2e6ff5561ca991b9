import type { JsonRecord } from "../../../contracts/checks/contract-values";
import type { BoundStore } from "../stores";

export interface OperationCall {
  store: BoundStore;
  /** As the command's contract has accepted it. */
  payload: Readonly<JsonRecord>;
}

/** What SHEIN answers for a store, by operation. */
export type Operations = Record<string, (call: OperationCall) => unknown>;
