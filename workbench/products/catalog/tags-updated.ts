/**
 * Carries news of changed tags over the window, so dialog and filter need no common parent.
 */
const TAGS_UPDATED = "catalog-management-tags-updated";

export const tellTagsUpdated = (): boolean => window.dispatchEvent(new Event(TAGS_UPDATED));

export function onTagsUpdated(listener: () => void): () => void {
  window.addEventListener(TAGS_UPDATED, listener);
  return () => window.removeEventListener(TAGS_UPDATED, listener);
}
