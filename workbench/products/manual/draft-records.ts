/*
 * Gives the editor its shared basics: the step names, makers of blank records, number limits, and
 * the checks and fallback names built on them.
 */
import type { ManualSkc, ManualSku } from "../../../contracts/core/manual-products";
import { numberProblem, type NumberLimits } from "../../shared/fields/number-limits";
import { PRICE } from "../../shared/fields/sku-values";

/**
 * The position is the step number, by which `stepIssues` and the frame's CONTENTS are read too; a
 * step that is added or moved has to change there as well.
 */
export const steps = ["基本资料", "店铺与类目", "图片与规格", "价格与库存", "检查并发布"] as const;

/** The step that has no fields of its own. */
export const REVIEW_STEP = steps.length - 1;

export const languageOptions = [
  { value: "es", label: "西班牙语" },
  { value: "en", label: "英语" },
  { value: "pt", label: "葡萄牙语" },
  { value: "fr", label: "法语" },
  { value: "de", label: "德语" },
  { value: "zh", label: "中文" },
];

export const currencies = ["CNY", "USD", "MXN", "EUR", "GBP", "BRL"];

/**
 * Stock starts as null, which keeps "not given" apart from a real 0.
 */
export const blankSku = (name = ""): ManualSku => ({
  id: crypto.randomUUID(),
  name,
  price: "",
  stock: null,
  cost: "",
  cost_currency: "",
  weight: "",
  length: "",
  width: "",
  height: "",
  attributes: [],
  measurements: [],
});

/**
 * The default is evaluated on each call, so styles never share a SKU or its id.
 */
export const blankSkc = (name = "", skus = [blankSku()]): ManualSkc => ({
  id: crypto.randomUUID(),
  name,
  sale_attribute: {},
  pictures: [],
  skus,
});

/**
 * 0 is filled; text of spaces alone isn't.
 */
export const filled = (value: unknown): boolean => value !== null && value !== undefined && String(value).trim() !== "";

/** Prices, weights and lengths. */
export const AMOUNT = PRICE;
export const COST: NumberLimits = { min: 0, decimals: 2 };
export const STOCK: NumberLimits = { min: 0, decimals: 0 };
/** Per cent of a whole. */
export const SHARE: NumberLimits = { min: 0, max: 100 };

export const positive = (value: string): boolean => filled(value) && !numberProblem(value, AMOUNT);

/**
 * The index counts from 0, so a nameless second style is "款式 2".
 */
export const skcName = (skc: ManualSkc, index: number): string => skc.name || `款式 ${index + 1}`;

export const skuName = (sku: ManualSku): string => sku.name.trim() ? sku.name : "标准款";
