/*
 * Shows a market's own title and description where the pack has them, so the seller knows which
 * text will be published.
 */
import { Alert } from "antd";
import type { MaterialPack } from "../../../contracts/core/packs";
import { marketLabel } from "../../shared/markets";

/** A site's own copy goes out in place of the pack's. */
export function MarketCopyNotice({ pack, market }: { pack: MaterialPack; market: string }) {
  const own = pack.localizations.find((entry) => entry.market_code === market);
  // A market without an entry gets no notice, as the pack's copy applies there.
  if (!own) return null;
  return (
    <Alert
      type="info"
      showIcon
      title={`发布到${marketLabel(market)}时使用站点文案，需要修改请打开“站点文案”`}
      description={
        <>
          <strong>{own.title}</strong>
          <p className="pack-description">{own.description}</p>
        </>
      }
    />
  );
}
