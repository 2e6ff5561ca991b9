/** Colours of the sample products: the Chinese name and the cloth's or glaze's own colour. */
export const COLOURS = {
  black: { name: "黑色", hex: "#34343a" },
  white: { name: "米白", hex: "#f1ece2" },
  grey: { name: "浅灰", hex: "#b9bbc0" },
  navy: { name: "藏青", hex: "#2f4263" },
  blue: { name: "雾蓝", hex: "#8fa9c4" },
  green: { name: "鼠尾草绿", hex: "#98a78b" },
  olive: { name: "橄榄绿", hex: "#6d7152" },
  pink: { name: "豆沙粉", hex: "#d9a7a0" },
  red: { name: "砖红", hex: "#a94f42" },
  orange: { name: "杏橙", hex: "#e0a26c" },
  yellow: { name: "奶油黄", hex: "#ecd596" },
  brown: { name: "焦糖棕", hex: "#a6774e" },
  khaki: { name: "卡其", hex: "#cbb594" },
  lilac: { name: "香芋紫", hex: "#b5a5c9" },
} as const;

export type ColourKey = keyof typeof COLOURS;

/** Moves a colour towards another; 0 keeps it, 1 gives the other. */
export function mix(from: string, to: string, share: number): string {
  const channels = [1, 3, 5].map((start) => {
    const [a, b] = [from, to].map((hex) => Number.parseInt(hex.slice(start, start + 2), 16));
    return Math.round((a ?? 0) * (1 - share) + (b ?? 0) * share);
  });
  return `#${channels.map((channel) => channel.toString(16).padStart(2, "0")).join("")}`;
}
