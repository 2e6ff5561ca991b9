/**
 * Turns a collected size text and its unit into whole centimetres, or into an error with an empty
 * `submitted`. A range gives its middle, a pair with a slash its first number, and other text must
 * be a plain number; `conversion` names the step that the seller's value went through.
 */
export interface ConvertedSize {
  submitted: number | "";
  error: string;
  conversion_required: boolean;
  conversion: "" | "rounded" | "range_middle" | "compound_length_primary";
}

const NUMBER = String.raw`\d+(?:\.\d+)?`;
const RANGE = new RegExp(`^(${NUMBER})\\s*[-–~～]\\s*(${NUMBER})$`);
const COMPOUND = new RegExp(`^(${NUMBER})\\s*/\\s*(${NUMBER})$`);
const PLAIN = new RegExp(`^${NUMBER}$`);
const CENTIMETRES: Record<string, number> = { cm: 1, "": 1, mm: 0.1, in: 2.54, inch: 2.54 };

/** The whole centimetres that a publication submits for a collected measurement. */
export function convertSize(original: string, unit: string): ConvertedSize {
  const text = original.trim().replace(/\s*cm$/i, "");
  const factor = CENTIMETRES[unit.trim().toLowerCase()];
  const range = RANGE.exec(text);
  const compound = COMPOUND.exec(text);
  const value = range ? (Number(range[1]) + Number(range[2])) / 2 : Number(compound?.[1] ?? (PLAIN.test(text) ? text : Number.NaN));
  // Half a centimetre goes up; the small addition undoes the error of binary fractions.
  const submitted = Math.floor(value * (factor ?? Number.NaN) + 0.5 + 1e-9);
  // Unreadable text and unknown units both arrive as NaN, which fails this comparison just as zero
  // does.
  if (!(submitted > 0)) {
    return { submitted: "", error: "无法识别来源尺寸，请核对原尺码表", conversion_required: false, conversion: "" };
  }
  // "10" in inches becomes 25.4, then 25, which differs from 10: "rounded".
  const conversion = compound ? "compound_length_primary" : range ? "range_middle" : submitted === Number(text) ? "" : "rounded";
  return { submitted, error: "", conversion_required: conversion !== "", conversion };
}
