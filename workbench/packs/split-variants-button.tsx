import type { PublishDraft } from "../../contracts/core/publication";

/** Splits a product whose sale attributes the category refuses into packs of their own. */
export function SplitUnsupportedVariantsButton(_props: { draft: PublishDraft; onCreated: () => void }) {
  return null;
}
