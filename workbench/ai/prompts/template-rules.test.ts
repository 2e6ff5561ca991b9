/*
 * Checks the template rules as plain functions, without rendering: who may become the default and
 * under which caption, what the filter lets through, and what is sent after an edit or for a copy.
 * The helper below supplies a complete, enabled, built-in text template, of which a case changes
 * only what it is about.
 */
import { expect, it } from "vitest";
import type { PromptTemplate } from "../../../contracts/core/prompts";
import { buildTemplateCopy, buildTemplateEdit, canBecomeDefault, defaultCaption, shownTemplates } from "./template-rules";

const template = (changes: Partial<PromptTemplate>): PromptTemplate => ({
  id: "p", name: "夏季 Dress", category: "女装", provider_type: "text", slot_key: "", is_default: false, is_builtin: true,
  system_prompt: "s", template_prompt: "t", negative_prompt: "n", default_params: { size: 1 }, tags: ["a"], status: "启用", ...changes,
});

// The caption ignores the status, so a disabled text template keeps its own. A slot without a
// caption, such as poster, appears under its key.
it.each([
  [{}, true, "默认文案"],
  [{ status: "停用" as const }, false, "默认文案"],
  [{ provider_type: "image", slot_key: "main" }, true, "默认主图"],
  [{ provider_type: "image", slot_key: "poster" }, true, "默认poster"],
  [{ provider_type: "image" }, false, "默认"],
  [{ provider_type: "video", slot_key: "main" }, false, "默认"],
])("%o may become the default: %s, captioned %s", (changes, eligible, caption) => {
  expect(canBecomeDefault(template(changes))).toBe(eligible);
  expect(defaultCaption(template(changes))).toBe(caption);
});

it("finds templates by kind and by name in any case", () => {
  const all = [template({ id: "1" }), template({ id: "2", provider_type: "image", is_default: true })];
  const found = (filter: Partial<Parameters<typeof shownTemplates>[1]>) =>
    shownTemplates(all, { kind: "all", search: "", onlyDefaults: false, ...filter }).map(({ id }) => id);
  expect(found({ search: " DRESS " })).toEqual(["1", "2"]);
  // A blank search matches every name, so only the switch for defaults narrows the list here.
  expect(found({ search: "   ", onlyDefaults: true })).toEqual(["2"]);
  expect(found({ kind: "text" })).toEqual(["1"]);
});

it("saves only what the template's type has", () => {
  // Mixes both kinds of comma with a line break and ends in empty parts, which must not become
  // tags.
  const form = { ...template({ slot_key: "main" }), tags: "a, b，c\n d ,," };
  // The type is still text, so slot, category, system prompt and tags are emptied although the
  // form has them.
  expect(buildTemplateEdit(form)).toMatchObject({ slot_key: "", category: "", system_prompt: "", tags: [], negative_prompt: "n" });
  expect(buildTemplateEdit({ ...form, provider_type: "video" })).toMatchObject({
    slot_key: "main", category: "女装", system_prompt: "s", tags: ["a", "b", "c", "d"],
  });
  // Saving an edit must not touch which template is the default, even if the form carries the
  // flag.
  expect(buildTemplateEdit(form)).not.toHaveProperty("is_default");
});

it("a copy is the member's own", () => {
  const copy = buildTemplateCopy(template({ is_default: true }));
  expect(copy).toMatchObject({ name: "夏季 Dress - 副本", is_default: false, default_params: { size: 1 }, tags: [] });
  expect(copy).not.toHaveProperty("is_builtin");
});
