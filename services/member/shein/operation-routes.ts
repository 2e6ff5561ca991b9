/*
 * Serves the one route through which a member runs an operation on a store. The handler normalizes
 * the command, finds the store and wraps the operation in an action that also checks the answer.
 * Commands without a `requestId` run that action directly, while the others go through `publish`
 * and the ledger.
 */
import { normalizeSheinCommand, normalizeSheinCommandResult, type SheinCommand } from "../../../desktop/gateway/operations/shein-gateway-command";
import { MemberServiceError, refuse } from "../errors";
import type { Route } from "../routes";
import type { Stores } from "../stores";
import type { Operations } from "./operations";
import type { SourceUses } from "./source-uses";
import type { WriteLedger } from "./write-ledger";

export interface OperationRouteOptions {
  stores: Stores;
  ledger: WriteLedger;
  sourceUses: SourceUses;
  operations: Operations;
}

export function operationRoutes({ stores, ledger, sourceUses, operations }: OperationRouteOptions): Route[] {
  function publish(memberId: string, command: SheinCommand, action: () => unknown): unknown {
    const { requestId = "", storeId, payload, sourcePublication, confirmedRepublication } = command;
    // A request the ledger already holds with a hash is not announced or settled a second time.
    if (!sourcePublication || ledger.find(memberId, requestId)?.requestHash) return ledger.perform(memberId, command, action);
    // Stands before the `try`, so if it throws, nothing is performed or settled.
    sourceUses.announce(memberId, storeId, requestId, sourcePublication, confirmedRepublication?.supplierCode);
    const code = String(payload.supplier_code);
    try {
      const response = ledger.perform(memberId, command, action);
      sourceUses.settle(memberId, requestId, "succeeded", code);
      return response;
    } catch (error) {
      // An unknown outcome is kept apart from `dropped`, because the publication may have gone
      // through.
      const isUnknown = error instanceof MemberServiceError && error.code === "UPSTREAM_OUTCOME_UNKNOWN";
      sourceUses.settle(memberId, requestId, isUnknown ? "unknown" : "dropped", code);
      throw error;
    }
  }

  return [
    {
      method: "POST",
      path: "shein/stores/:storeId/operations/:operation",
      access: "member",
      handle({ member, params, body }) {
        // The path values come after the body and override fields of the same name.
        const command = normalizeSheinCommand({ ...body, storeId: params.storeId, operation: params.operation }) ?? refuse("INVALID_REQUEST");
        const store = stores.usable(member.dataId, command.storeId);
        const operation = operations[command.operation];
        const action = () => {
          const result = operation({ store, payload: command.payload });
          // Checked inside the action, so that the ledger sees a malformed answer as a failure.
          if (normalizeSheinCommandResult(command, result) === null) {
            console.error(`[member] ${command.operation} answered against its contract`, JSON.stringify(result).slice(0, 2000));
            refuse("SHEIN_RESPONSE_INVALID");
          }
          return result;
        };
        return command.requestId === undefined ? action() : publish(member.dataId, command, action);
      },
    },
  ];
}
