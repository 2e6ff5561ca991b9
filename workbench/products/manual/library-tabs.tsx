/** The way between collected and own products. */
export function LibraryTabs(_props: { manual?: boolean }) {
  return null;
}
