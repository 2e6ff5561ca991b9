import type { SourcePublication } from "../../../desktop/gateway/operations/source-publication-command";
import type { ServiceContext } from "../context";
import { refuse } from "../errors";

interface SourceUse {
  memberId: string;
  storeId: string;
  requestId: string;
  source: SourcePublication;
  state: "running" | "succeeded" | "unknown";
  /** The main code under which it has arrived. */
  code?: string;
}

/** Which collected product went to which store, so that none is published twice unnoticed. */
export interface SourceUses {
  /** Announces a publication of a collected product, or refuses a second one, unless the seller allows it under a new code. */
  announce(memberId: string, storeId: string, requestId: string, source: SourcePublication, newCode: string | undefined): void;
  settle(memberId: string, requestId: string, outcome: "succeeded" | "unknown" | "dropped", code?: string): void;
}

export function createSourceUses({ state }: ServiceContext): SourceUses {
  const data = state.section("source-uses", () => ({ uses: [] as SourceUse[] }));
  const isSame = (use: SourceUse, memberId: string, requestId: string) => use.memberId === memberId && use.requestId === requestId.toLowerCase();

  return {
    announce(memberId, storeId, requestId, source, newCode) {
      if (data.uses.some((use) => isSame(use, memberId, requestId))) return;
      const earlier = data.uses.filter(
        (use) =>
          use.memberId === memberId &&
          use.storeId === storeId &&
          use.source.sourcePlatform === source.sourcePlatform &&
          use.source.sourceProductId === source.sourceProductId &&
          // A confirmed success may be followed by a publication that the seller has asked for.
          !(use.state === "succeeded" && ((newCode && newCode !== use.code) || use.source.roundId !== source.roundId)),
      );
      if (earlier.some((use) => use.source.groupId !== source.groupId)) refuse("SOURCE_PUBLICATION_CONFLICT");
      if (earlier.some((use) => String(use.source.partIds) !== String(source.partIds))) refuse("SOURCE_PUBLICATION_GROUP_CHANGED");
      if (earlier.some((use) => use.source.partId === source.partId)) refuse("SOURCE_PUBLICATION_PART_BLOCKED");
      data.uses.push({ memberId, storeId, requestId: requestId.toLowerCase(), source, state: "running" });
    },
    settle(memberId, requestId, outcome, code) {
      const use = data.uses.find((candidate) => isSame(candidate, memberId, requestId));
      if (!use) return;
      if (code) use.code = code;
      if (outcome !== "dropped") use.state = outcome;
      else if (use.state === "running") data.uses.splice(data.uses.indexOf(use), 1); // SHEIN's own answer outweighs a report
    },
  };
}
