import type { PipelineStep, PublishDraft } from "../../contracts/core/publication";

/** How many of a draft's images have reached SHEIN. */
export function PublishImageProgress(_props: { draft: PublishDraft; step: PipelineStep }) {
  return null;
}
