import type { PublishDraft } from "../../contracts/core/publication";

/** What to do about a submission whose result is unknown. */
export function PublicationOutcomePanel(_props: { draft: PublishDraft; onChanged: () => void }) {
  return null;
}
