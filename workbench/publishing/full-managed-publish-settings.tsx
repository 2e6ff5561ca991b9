import type { PublishDraft } from "../../contracts/core/publication";

/** What a full-managed store wants to know beside the common form. */
export function FullManagedPublishSettings(_props: { draft: PublishDraft; businessMode?: string; onSaved?: () => void }) {
  return null;
}
