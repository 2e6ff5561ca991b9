/*
 * Checks convertSize against readable sizes with their expected centimetres, and against texts and
 * units that it must refuse.
 */
import { expect, test } from "vitest";
import { convertSize } from "./convert-size";

// "106–72" shows that a range may run downwards: (106 + 72) / 2 is 89.
test.each([
  ["10–12", "cm", 11, "range_middle"],
  ["10-11", "cm", 11, "range_middle"],
  ["106–72", "cm", 89, "range_middle"],
  ["60.0/56.1", "cm", 60, "compound_length_primary"],
  ["88", "cm", 88, ""],
  ["88.5 cm", "cm", 89, "rounded"],
  ["10", "in", 25, "rounded"],
])("%s %s is submitted as %i cm", (original, unit, submitted, conversion) => {
  expect(convertSize(original, unit)).toEqual({ submitted, error: "", conversion, conversion_required: conversion !== "" });
});

test.each([["均码", "cm"], ["", "cm"], ["0", "cm"], ["12", "寸"]])("%j %s cannot be read", (original, unit) => {
  expect(convertSize(original, unit)).toMatchObject({ submitted: "", error: expect.stringContaining("无法识别") });
});
