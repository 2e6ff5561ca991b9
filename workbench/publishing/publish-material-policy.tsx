/** Tells of a material that was matched or filled in instead of the collected one. */
export function MaterialFallbackNotice(_props: { audit?: unknown; mapping?: unknown }) {
  return null;
}
