import { canonicalHash } from "../../../contracts/checks/canonical-json";
import type { ProductVariant } from "../../../contracts/core/products";
import type { Core } from "../core";
import { recordsOf, type SourcePart, type StoredImportSource } from "../records";

/** The account takes no longer list. */
const MOST_PARTS = 100;

const optionsOf = (variant: ProductVariant): string[] => variant.option_values.map((option) => option.source_value_id || option.value);

export function wholeProduct(productId: string): Omit<SourcePart, "options"> {
  const partId = canonicalHash(productId);
  return { groupId: uuidOf(partId), partId, partIds: [partId] };
}

/** The part that these SKUs are: a colour, or a single SKU. */
export function partOf(core: Core, source: StoredImportSource, members: ProductVariant[]): SourcePart {
  const { groupId } = source.part ?? wholeProduct(source.product_id);
  const options = members.slice(0, 1).flatMap(optionsOf).slice(0, members.length === 1 ? undefined : 1);
  return { groupId, partId: idOf(groupId, options), partIds: source.part?.partIds ?? allParts(core, source.product_id, groupId), options };
}

const idOf = (groupId: string, options: string[]) => canonicalHash([groupId, options]);

/**
 * Every colour and every SKU. The account wants the same list with each part: so what is split further, or anew, can still
 * go out after the others.
 */
function allParts(core: Core, productId: string, groupId: string): string[] {
  const skus = recordsOf(core.store).variants.all().filter((variant) => variant.product_id === productId).map(optionsOf);
  const colours = skus.map((options) => options.slice(0, 1));
  const distinct = (list: string[][]) => [...new Set(list.map((options) => idOf(groupId, options)))];
  const parts = distinct([...colours, ...skus]);
  return parts.length > MOST_PARTS ? distinct(colours) : parts;
}

/** The products that hold some of the same goods: a colour and its SKUs, or what was split off twice. */
export function sameGoods(core: Core, productId: string): Set<string> {
  const { importSources } = recordsOf(core.store);
  const own = importSources.get(`${productId}-source`)?.part;
  const holdsSame = ({ part }: StoredImportSource) =>
    part?.groupId === own?.groupId && part?.options.every((option, index) => option === (own?.options[index] ?? option));
  return new Set([productId, ...(own ? importSources.all().filter(holdsSame).map((source) => source.product_id) : [])]);
}

/** The same product has the same group, however often it is tried. */
const uuidOf = (hash: string) => hash.replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12}).*$/, "$1-$2-8$3-8$4-$5");
