/*
 * Renders a fixed 52-pixel picture for one SKC, trying three sources in order: the group's main
 * pack image with a preview, then a product asset, then a one-letter tile. The first source
 * present wins, so assetId is ignored once a main image id exists.
 */
import { Image } from "antd";
import type { MaterialPack } from "../../contracts/core/packs";
import { packImageFileUrl } from "../core-api/packs";
import { AssetImage } from "../shared/asset-image";
import type { PackSkcGroup } from "./skc-groups";
import { withVersionParam } from "./slots";

interface Props {
  pack: Pick<MaterialPack, "id" | "product_id">;
  label: string;
  image?: Pick<PackSkcGroup, "mainImageId" | "mainImageVersion"> | undefined;
  /** Stands in while the pack has no main picture. */
  assetId?: string | undefined;
}

const SIZE = 52;

export function SkcThumbnail({ pack, label, image, assetId }: Props) {
  if (image?.mainImageId) {
    return (
      <Image
        className="variant-image-thumb"
        src={withVersionParam(packImageFileUrl(pack.id, image.mainImageId), image.mainImageVersion ?? "")}
        alt={label}
        width={SIZE}
        height={SIZE}
        loading="lazy"
        preview={{ cover: "预览" }}
      />
    );
  }
  // With no asset either, the tile shows the first character of the trimmed label. Spreading the
  // string splits by code point, so an emoji is not cut in half; a blank label gives "S".
  if (assetId) return <AssetImage className="variant-image-thumb" productId={pack.product_id} assetId={assetId} size={SIZE} alt={label} />;
  return (
    <span className="product-row-thumb product-row-thumb-empty" style={{ width: SIZE, height: SIZE }} aria-hidden="true">
      {([...label.trim()][0] ?? "S").toUpperCase()}
    </span>
  );
}
