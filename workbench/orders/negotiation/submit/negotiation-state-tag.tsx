import { TableTag, type TagColor } from "../../../shared/table/table-tag";
import { stateNames } from "../rules/negotiation-texts";

const COLORS: Readonly<Record<string, TagColor>> = {
  confirmed: "green",
  rejected: "red",
  unknown: "orange",
  platform_handled_unattributed: "orange",
};

/** What became of an operation; `unknown` names a state without a text of its own. */
export function StateTag({ state, unknown }: { state: string; unknown: string }) {
  return <TableTag color={COLORS[state] ?? "default"}>{stateNames[state] ?? unknown}</TableTag>;
}
