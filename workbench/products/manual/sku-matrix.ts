/*
 * Combines typed colours and sizes into styles and SKUs, returning either new draft data or an
 * error text. Nothing passed in is altered: the count is checked against the limit first, then
 * extended copies are built.
 */
import type { ManualProductData, ManualSkc, ManualSku } from "../../../contracts/core/manual-products";
import { splitList } from "../../shared/fields/split-list";
import { blankSkc, blankSku, filled } from "./draft-records";

const MOST_SKUS = 300;

const isBlankSku = ({ id: _id, attributes, measurements, ...values }: ManualSku): boolean =>
  !attributes.length && !measurements.length && !Object.values(values).some(filled);

/** A style in which nothing at all was entered yet, such as the one a new draft may begin with. */
const isBlankSkc = ({ name, sale_attribute, pictures, skus }: ManualSkc): boolean =>
  !filled(name) && !Object.keys(sale_attribute).length && !pictures.length && skus.every(isBlankSku);

/** Every colour in every size. What the draft holds already stays as it is. */
export function matrix(
  data: ManualProductData,
  colourText: string,
  sizeText: string,
): { error: string } | { data: ManualProductData } {
  const colours = splitList(colourText);
  const sizes = splitList(sizeText);
  if (!colours.length || !sizes.length) return { error: "请输入颜色和尺码，以逗号分隔" };

  // Sizes match by exact name. With no style given, every size is missing.
  const missingSizes = (skc?: ManualSkc) => sizes.filter((size) => !skc?.skus.some(({ name }) => name === size));
  const named = (colour: string) => data.skcs.find(({ name }) => name === colour);
  const present = data.skcs.reduce((sum, { skus }) => sum + skus.length, 0);
  // With Red holding S, entering Red,Blue and S,M adds 1 + 2 = 3 SKUs to the 1 present.
  const added = colours.reduce((sum, colour) => sum + missingSizes(named(colour)).length, 0);
  if (present + added > MOST_SKUS) return { error: `添加后超过 ${MOST_SKUS} 个 SKU，请减少颜色或尺码` };

  const extended = (skc: ManualSkc): ManualSkc => ({ ...skc, skus: [...skc.skus, ...missingSizes(skc).map((size) => blankSku(size))] });
  const kept = data.skcs.filter((skc) => !isBlankSkc(skc));
  // Where two styles share a name, only the first is extended, as named finds the first; the count
  // above relies on the same choice.
  return {
    data: {
      ...data,
      skcs: [
        ...kept.map((skc) => (skc === named(skc.name) && colours.includes(skc.name) ? extended(skc) : skc)),
        ...colours.filter((colour) => !named(colour)).map((colour) => extended(blankSkc(colour, []))),
      ],
    },
  };
}
