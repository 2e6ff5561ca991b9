import type { SheinCommand } from "../../../desktop/gateway/operations/shein-gateway-command";

export type PlannedOutcome = "accepted" | "limited" | "rejected" | "unknown";

// A seller meets every outcome: it hangs on the last two digits of the code that names the product or order.
const OUTCOME_BY_ENDING: Record<string, PlannedOutcome> = { "04": "limited", "06": "rejected", "08": "unknown" };

const NAMING_KEYS = ["spu_name", "supplier_code", "orderNo", "skc_name"];

export function plannedOutcome({ payload }: SheinCommand): PlannedOutcome {
  const name = NAMING_KEYS.map((key) => payload[key]).find((value) => typeof value === "string" && value !== "");
  return OUTCOME_BY_ENDING[String(name).slice(-2)] ?? "accepted";
}
