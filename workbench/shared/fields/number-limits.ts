import { readDecimal } from "../../../contracts/checks/number-text";

export interface NumberLimits {
  /** What an empty field says; without it the field may stay empty. */
  missing?: string;
  min?: number;
  max?: number;
  /** How many decimals count; 0 for whole numbers. */
  decimals?: number;
}

type Value = string | number | null | undefined;

/** What is wrong with a number field's value, as a sentence for the seller. With `stored` only a changed value is judged. */
export function numberProblem(value: Value, limits: NumberLimits = {}, stored?: Value): string | undefined {
  if (stored !== undefined && value === stored) return undefined;
  const { missing, min = -Infinity, max = Infinity, decimals = Infinity } = limits;
  const text = String(value ?? "").trim();
  if (!text) return missing;
  const decimal = readDecimal(text);
  if (decimal === undefined) return decimals === 0 ? "请输入整数，例如 12" : "请输入数字，例如 12.5";
  const fraction = /\.(\d*[1-9])/.exec(decimal)?.[1] ?? "";
  const kind = decimals === 0 ? "整数" : "数字";
  if (fraction.length > decimals) return decimals === 0 ? "请输入整数" : `最多保留 ${decimals} 位小数`;
  const number = Number(decimal);
  if (number >= min && number <= max) return undefined;
  if (max === Infinity) return `请输入不小于 ${min} 的${kind}`;
  return min === -Infinity ? `请输入不大于 ${max} 的${kind}` : `请输入 ${min}–${max} 的${kind}`;
}

/** The same for `Form.Item rules`. */
export const numberRule = (limits: NumberLimits = {}, stored?: Value) => ({
  validator: async (_rule: unknown, value: Value) => {
    const problem = numberProblem(value, limits, stored);
    if (problem) throw new Error(problem);
  },
});
