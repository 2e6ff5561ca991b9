/*
 * Holds the fixed captions, limits and rules of the set-up form, plus pure functions that combine
 * them with the state received from the service. The caption tables double as the lists of allowed
 * choices. Limits start from the quota type and serve both the number fields and the check before
 * a save, so the two can't disagree. Stored keys, profiles and most rates are looked up in the
 * setup record instead, by site, type, tier or size.
 */
import type { AgnesMode, AgnesRegion, AgnesSelection, AgnesSetup, AgnesSize, AgnesTier } from "../../../contracts/core/agnes-setup";
import { numberProblem } from "../../shared/fields/number-limits";

interface ModeFacts {
  caption: string;
  text: string;
  headline: string;
  note: string;
  /** Text requests per minute; the tier decides where it is absent. */
  textRate?: number;
  /**
   * Upper end of the daily budget the user may enter for this quota type.
   */
  mostImagesPerDay: number;
}

export const MODES: Readonly<Record<AgnesMode, ModeFacts>> = {
  free: {
    caption: "免费 / 默认 Key",
    text: "入门与轻量使用",
    headline: "适合先完成配置，再开始少量生成",
    note: "文字与 Image 2.5 Flash 当前有免费优惠，平台仍限制请求频率。",
    textRate: 10,
    mostImagesPerDay: 100_000,
  },
  tokenplan: {
    caption: "Token Plan",
    text: "原有订阅用户",
    headline: "旧 Token Plan 权益继续保留",
    note: "官方现有配额包含 Image 2.5 Flash，每日 4000 张图片；仍需使用对应类型的 Key。",
    textRate: 1000,
    mostImagesPerDay: 4000,
  },
  agentplan: {
    caption: "Agent Plan",
    text: "按积分使用",
    headline: "文字、图片和视频共用 Credits",
    note: "请选择控制台中实际购买的档位；切换此选项不会购买套餐或增加平台额度。",
    mostImagesPerDay: 100_000,
  },
};

export const TIERS: Readonly<Record<AgnesTier, string>> = { lite: "Lite", plus: "Plus", pro: "Pro", max: "Max" };

export const REGIONS: Readonly<Record<AgnesRegion, string>> = { cn: "中国站 · 新注册用户", global: "国际站 · 已有账户" };

export const SIZES: Readonly<Record<AgnesSize, string>> = {
  "1K": "1K · 速度优先",
  "2K": "2K · 清晰度优先",
  "3K": "3K · 更高分辨率",
  "4K": "4K · 更高分辨率",
};

export const TEXT_MODELS = { "agnes-3.0-flash": "Agnes 3.0 Flash", "agnes-2.5-flash": "Agnes 2.5 Flash" } as const;

export const IMAGE_MODELS = {
  "agnes-image-2.5-flash": "Image 2.5 Flash · 推荐",
  "agnes-image-2.1-flash": "Image 2.1 Flash · 保留原选择",
} as const;

/** A type added by the provider later reads like the free one. */
export const modeFacts = (mode: AgnesMode): ModeFacts => MODES[mode] ?? MODES.free;

/**
 * Whole numbers only. The missing text is added only when given, so a limit without one carries no
 * such property at all.
 */
const wholeNumber = (min: number, max: number, missing?: string) => ({ min, max, decimals: 0, ...(missing && { missing }) });

/**
 * The daily budget has no missing text because it is optional, while the two others have to be
 * filled in. For "tokenplan" it ranges from 1 to 4000.
 */
export const numberLimits = (mode: AgnesMode) => ({
  daily_budget: wholeNumber(1, modeFacts(mode).mostImagesPerDay),
  timeout_seconds: wholeNumber(60, 360, "请输入请求超时"),
  max_concurrency: wholeNumber(1, 64, "请输入改图并发上限"),
});

const NUMBER_CAPTIONS = { daily_budget: "本机每日图片保护上限", timeout_seconds: "请求超时（秒）", max_concurrency: "改图并发上限" } as const;

/** The first number that can't be sent. It names its field, which may be folded away. */
export function selectionProblem(selection: AgnesSelection): string | undefined {
  const limits = numberLimits(selection.mode);
  // The order of the caption table decides which problem is reported first when several fields are
  // wrong.
  for (const [field, caption] of Object.entries(NUMBER_CAPTIONS) as [keyof typeof NUMBER_CAPTIONS, string][]) {
    const problem = numberProblem(selection[field], limits[field]);
    if (problem) return `${caption}：${problem}`;
  }
  return undefined;
}

/** The Agent Plan exists on the Chinese site only. */
export const isPairOffered = (region: AgnesRegion, mode: AgnesMode) => !(region === "global" && mode === "agentplan");

/**
 * Translates a stored profile into form fields: vision_model becomes text_model and model becomes
 * image_model. The region is left out on purpose of merging, so the chosen site survives a change
 * of type.
 */
export function profileOf(setup: AgnesSetup, mode: AgnesMode): Partial<AgnesSelection> {
  // A profile without a tier starts at "lite".
  const { tier = "lite", vision_model, model, size, daily_budget, timeout_seconds, max_concurrency } = setup.profiles[mode];
  return { mode, tier, text_model: vision_model, image_model: model, size, daily_budget, timeout_seconds, max_concurrency };
}

/**
 * Keys are kept per site and type; a missing entry at either level counts as no key.
 */
export const isKeyStored = (setup: AgnesSetup, { region, mode }: AgnesSelection) =>
  Boolean(setup.key_states[region]?.[mode]?.configured);

/** Requests per minute; undefined where the Core names none. */
export function ratesOf(setup: AgnesSetup, { mode, tier, size }: AgnesSelection) {
  // Here both rates depend on the tier: "plus" with "2K" reads the text and "2K" entries of
  // agent_tiers.plus. For "free", the text rate is the fixed 10 and only the image rate comes from
  // the setup.
  if (mode === "agentplan") {
    const rates = setup.agent_tiers[tier];
    return { text: rates?.text, image: rates?.[size] };
  }
  return { text: modeFacts(mode).textRate, image: setup.profiles.rates[mode]?.[size] };
}

/** Both are copies of one record, so their fields stand in the same order. */
export const isSameSelection = (one: AgnesSelection, other: AgnesSelection) => JSON.stringify(one) === JSON.stringify(other);
