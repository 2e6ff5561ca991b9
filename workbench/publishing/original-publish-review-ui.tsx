/** Looks up the original request of a publication whose result is unknown. */
export function OriginalPublishReviewButton(_props: { disabled?: boolean }) {
  return null;
}
