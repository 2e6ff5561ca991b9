/*
 * Builds the attribute template for a product type from the shared colour, size and category
 * tables. The type is traced back to its shape, which decides the sizes and whether the clothing
 * attributes are added; `attribute` fills in the common defaults. Nothing is stored, so each call
 * returns new objects.
 */
import { COLOURS } from "./pictures/colours";
import { SIZES } from "./product-table";
import type { ShapeKey } from "./pictures/shapes";
import { LEAF_CATEGORIES } from "./category-table";

interface AttributeValue {
  attribute_value_id: number;
  attribute_value: string;
  attribute_value_en: string;
}

/** SHEIN's kinds: 1 sale attribute, 2 size attribute, 3 composition, 4 product attribute. */
interface Attribute {
  attribute_id: number;
  attribute_name: string;
  attribute_name_en: string;
  attribute_type: number;
  /** 1 marks the main sale attribute. */
  attribute_label: number;
  /** 0 typed text, 1 several choices, 3 one choice. */
  attribute_mode: number;
  /** 3: a product must have it. */
  attribute_status: number;
  is_color: boolean;
  attribute_value_info_list: AttributeValue[];
}

export interface AttributeTemplate {
  product_type_id: number;
  attribute_infos: Attribute[];
}

/**
 * These shapes get the extra material, the two measurements and the pattern: a tee has seven
 * attributes, a mug four.
 */
const CLOTHES = new Set<ShapeKey>(["tee", "sweater", "shirt", "dress", "trousers"]);

export function attributeTemplate(productType: number): AttributeTemplate | undefined {
  // Looks the table up in reverse. The first match wins, so two shapes must not share a product
  // type.
  const shape = (Object.keys(LEAF_CATEGORIES) as ShapeKey[]).find((key) => LEAF_CATEGORIES[key].productType === productType);
  if (!shape) return undefined;
  // A shape without sizes still gets one value, so the size attribute is never an empty choice.
  const sizes = SIZES[shape].length > 0 ? SIZES[shape] : ["均码"];
  const materials = [["棉", "Cotton"], ["聚酯纤维", "Polyester"], ["陶瓷", "Ceramic"], ["帆布", "Canvas"], ["合成革", "PU Leather"]];
  if (CLOTHES.has(shape)) materials.push(["面料", "Fabric"]);
  const infos: Attribute[] = [
    attribute(27, "颜色", "Color", { attribute_type: 1, attribute_label: 1, is_color: true }, Object.entries(COLOURS).map(([key, { name }]) => [name, key])),
    attribute(87, "尺码", "Size", { attribute_type: 1 }, sizes.map((size) => [size, size === "均码" ? "one-size" : size])),
    attribute(160, "材质", "Material", {}, materials),
    attribute(62, "风格", "Style", { attribute_mode: 1, attribute_status: 2 }, [["休闲", "Casual"], ["优雅", "Elegant"], ["度假", "Boho"], ["简约", "Minimalist"]]),
  ];
  // The two measurements are typed in, so their value lists are empty.
  if (CLOTHES.has(shape)) {
    infos.push(
      attribute(20, "胸围（厘米）", "Bust (cm)", { attribute_type: 2, attribute_mode: 0 }, []),
      attribute(55, "衣长（厘米）", "Length (cm)", { attribute_type: 2, attribute_mode: 0 }, []),
      attribute(39, "图案", "Pattern Type", {}, [["纯色", "Plain"], ["条纹", "Striped"], ["格纹", "Plaid"], ["波点", "Polka Dot"], ["印花", "Floral"]]),
    );
  }
  return { product_type_id: productType, attribute_infos: infos };
}

/**
 * Unless `changes` says otherwise, the result is a required product attribute with one choice.
 * Value ids come from the position: the third material of attribute 160 gets 160 * 1000 + 2 + 1 =
 * 160003. Inserting a value in the middle therefore renumbers those after it, and new ones belong
 * at the end.
 */
function attribute(id: number, name: string, englishName: string, changes: Partial<Attribute>, values: string[][]): Attribute {
  return {
    attribute_id: id,
    attribute_name: name,
    attribute_name_en: englishName,
    attribute_type: 4,
    attribute_label: 0,
    attribute_mode: 3,
    attribute_status: 3,
    is_color: false,
    ...changes,
    attribute_value_info_list: values.map(([value = "", english = ""], index) => ({
      attribute_value_id: id * 1000 + index + 1,
      attribute_value: value,
      attribute_value_en: english,
    })),
  };
}
