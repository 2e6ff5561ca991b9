/*
 * Builds a listing title and description from Chinese keywords in the product title, without
 * calling a model. Two ordered tables supply the wording: one noun is chosen, all matching
 * qualities are added, and a fixed sentence completes the description. The same title and market
 * therefore give the same copy each time.
 */
import type { Product } from "../../../contracts/core/products";

/**
 * A further language needs a wording in every table row and its own word order in writeCopy.
 */
type Language = "en" | "es";
type Wording = Record<Language, string>;

/**
 * The first match wins, so a longer word must stand before a shorter one it contains: 双肩包 also
 * matches 包, but gives Backpack because its row comes earlier.
 */
const NOUNS: [string, Wording][] = [
  ["连衣裙", { en: "Midi Dress", es: "Vestido Midi" }], ["礼服", { en: "Party Dress", es: "Vestido de Fiesta" }],
  ["T恤", { en: "T-Shirt", es: "Camiseta" }], ["短袖", { en: "Short Sleeve Top", es: "Blusa de Manga Corta" }],
  ["毛衣", { en: "Knit Sweater", es: "Suéter de Punto" }], ["针织衫", { en: "Knit Sweater", es: "Suéter de Punto" }],
  ["衬衫", { en: "Button Shirt", es: "Camisa" }], ["裤", { en: "Wide Leg Pants", es: "Pantalones de Pierna Ancha" }],
  ["双肩包", { en: "Backpack", es: "Mochila" }], ["包", { en: "Tote Bag", es: "Bolso Tote" }], ["鞋", { en: "Sneakers", es: "Tenis" }],
  ["台灯", { en: "Table Lamp", es: "Lámpara de Mesa" }], ["花瓶", { en: "Ceramic Vase", es: "Florero de Cerámica" }],
  ["杯", { en: "Ceramic Mug", es: "Taza de Cerámica" }], ["抱枕", { en: "Cushion Cover", es: "Funda de Cojín" }],
];

/**
 * Every match is used, in the order of this table and not that of the product title.
 */
const QUALITIES: [string, Wording][] = [
  ["印花", { en: "Printed", es: "Estampado" }], ["波点", { en: "Polka Dot", es: "a Lunares" }],
  ["格", { en: "Plaid", es: "a Cuadros" }], ["条纹", { en: "Striped", es: "a Rayas" }],
  ["收腰", { en: "Tie Waist", es: "con Cintura Ajustada" }], ["高腰", { en: "High Waist", es: "de Talle Alto" }],
  ["宽松", { en: "Loose Fit", es: "Holgado" }], ["复古", { en: "Vintage", es: "Vintage" }],
  ["大容量", { en: "Large Capacity", es: "de Gran Capacidad" }], ["轻便", { en: "Lightweight", es: "Ligero" }],
  ["纯色", { en: "Solid Color", es: "de Color Liso" }], ["客厅", { en: "Home Decor", es: "para el Hogar" }],
];

/** Stands in for the text model: a listing title and description in the market's language. */
export function writeCopy(product: Product): { title: string; description: string } {
  // Only MX gets Spanish; other markets get English.
  const language: Language = product.target_market === "MX" ? "es" : "en";
  const pick = (words: [string, Wording][]) => words.filter(([chinese]) => product.title.includes(chinese)).map(([, text]) => text[language]);
  // A title without a known noun still gets a general one, so the result is never empty.
  const noun = pick(NOUNS)[0] ?? (language === "es" ? "Artículo para Uso Diario" : "Everyday Essential");
  const qualities = pick(QUALITIES);
  if (language === "es") {
    // Spanish puts the noun first: 收腰印花连衣裙 becomes Vestido Midi Estampado con Cintura Ajustada.
    const title = [noun, ...qualities].join(" ");
    return { title, description: `${title}. Diseño versátil para el día a día, con materiales cómodos y fáciles de cuidar.` };
  }
  // English puts it last: the same title becomes Printed Tie Waist Midi Dress.
  const title = [...qualities, noun].join(" ");
  return { title, description: `${title}. An easy everyday piece made from comfortable, easy-care materials. See the size chart before ordering.` };
}

/** A title within the limit, cut between two words where it has any. */
export const shortenTitle = (title: string, limit: number): string =>
  title.length <= limit ? title : title.slice(0, limit + 1).replace(/\s+\S*$/, "").slice(0, limit);
