import type { OpportunityPublishTask, PublishDraft } from "../../contracts/core/publication";

/** The category at the source and the one under which the product is published. */
export function PublishedCategory(_props: { record: PublishDraft | OpportunityPublishTask; successful?: boolean }) {
  return null;
}
