/** Opens in the system's browser. */
export function OutsideLink({ href, children }: { href: string; children: string }) {
  return (
    <a href={href} target="_blank" rel="noreferrer">{`${children} ↗`}</a>
  );
}
