/**
 * Renders two plain hash links. The address isn't read here: the page that shows the tabs says
 * through `manual` which one is current.
 */
const TABS = [
  { caption: "采集商品", href: "#/products", manual: false },
  { caption: "自主商品", href: "#/products/manual", manual: true },
];

/** The way between collected and own products. */
export function LibraryTabs({ manual: isManual = false }: { manual?: boolean }) {
  return (
    <nav className="manual-tabs underlined-tabs" aria-label="商品库类型">
      {TABS.map(({ caption, href, manual }) => (
        <a key={href} href={href} {...(manual === isManual && { className: "active", "aria-current": "page" })}>
          {caption}
        </a>
      ))}
    </nav>
  );
}
