/*
 * Holds the rules for prompt templates as pure functions: captions, which template may become the
 * default, which ones a filter shows, and what is sent for an edit, a copy or a preview. The page,
 * the card and the dialog share them. isSimpleType ties two of them together: the dialog hides
 * category, system prompt and tags by it, and buildTemplateEdit empties the same fields, so the
 * two must change together.
 */
import { searchText } from "../../../contracts/checks/search-text";
import type { PromptComposition, PromptTemplate } from "../../../contracts/core/prompts";

export const SLOT_CAPTIONS: Readonly<Record<string, string>> = {
  main: "主图",
  showcase: "款式展示",
  scene: "场景展示",
  detail: "材质细节",
  marketing: "营销图",
  ad: "广告图",
  extra: "备用",
};

export const TYPE_CAPTIONS: Readonly<Record<string, string>> = { text: "文案", image: "图片" };

/** Templates of other types, kept from earlier versions, have a system prompt, a category and tags of their own. */
export const isSimpleType = (type: string) => type === "text" || type === "image";

type Kind = Pick<PromptTemplate, "provider_type" | "slot_key">;

export const slotCaption = (slot: string) => SLOT_CAPTIONS[slot] ?? slot;

/**
 * An image template must also name a slot, and types other than text and image never qualify.
 */
export const canBecomeDefault = ({ status, provider_type, slot_key }: Kind & Pick<PromptTemplate, "status">) =>
  status === "启用" && (provider_type === "text" || (provider_type === "image" && slot_key !== ""));

export function defaultCaption({ provider_type, slot_key }: Kind): string {
  if (provider_type === "text") return "默认文案";
  return provider_type === "image" && slot_key ? `默认${slotCaption(slot_key)}` : "默认";
}

export interface TemplateFilter {
  kind: "all" | "text" | "image";
  search: string;
  onlyDefaults: boolean;
}

/**
 * Both the name and the search go through searchText, so " DRESS " finds "夏季 Dress". An empty
 * search is contained in every name and filters nothing.
 */
export function shownTemplates(templates: readonly PromptTemplate[], { kind, search, onlyDefaults }: TemplateFilter): PromptTemplate[] {
  const wanted = searchText(search);
  return templates.filter(
    ({ is_default, provider_type, name }) =>
      (is_default || !onlyDefaults) && (kind === "all" || provider_type === kind) && searchText(name).includes(wanted),
  );
}

/** The fields of the dialog; those that the chosen type does not show may be absent. */
export type TemplateForm = Partial<Omit<PromptTemplate, "tags">> & { tags?: string };

/**
 * Fields that are absent or unused by the type are sent as empty rather than left out, which
 * erases what an earlier type had stored. A text form with slot "main" and tags "a, b" gives slot
 * "" and no tags. is_default and default_params are not part of the result.
 */
export function buildTemplateEdit(form: TemplateForm): Partial<PromptTemplate> {
  const provider_type = form.provider_type || "text";
  const simple = isSimpleType(provider_type);
  return {
    name: form.name ?? "",
    category: simple ? "" : (form.category ?? ""),
    provider_type,
    slot_key: provider_type === "text" ? "" : (form.slot_key ?? ""),
    system_prompt: simple ? "" : (form.system_prompt ?? ""),
    template_prompt: form.template_prompt ?? "",
    negative_prompt: form.negative_prompt ?? "",
    tags: simple ? [] : splitTags(form.tags ?? ""),
    status: form.status || "启用",
  };
}

/**
 * "a, b，c\n d ,," becomes a, b, c and d; repeated tags are kept.
 */
const splitTags = (text: string) =>
  text
    .split(/[,，\n\r]/)
    .map((tag) => tag.trim())
    .filter(Boolean);

/** The copy is the member's own, whatever the template was. */
export function buildTemplateCopy(template: PromptTemplate): Partial<PromptTemplate> {
  // id and is_builtin are left behind on purpose of the result: the copy is sent without either.
  // Unlike an edit, a copy keeps the category and slot whatever the type is.
  const { name, category, provider_type, slot_key, system_prompt, template_prompt, negative_prompt, default_params, tags, status } = template;
  const simple = isSimpleType(provider_type);
  return {
    name: `${name} - 副本`,
    category,
    provider_type,
    slot_key,
    is_default: false,
    system_prompt: simple ? "" : system_prompt,
    template_prompt,
    negative_prompt,
    default_params,
    tags: simple ? [] : tags,
    status,
  };
}

/** Every variable stands for itself, so the preview shows where its value will go. */
export function previewComposition(templateId: string): PromptComposition {
  // Gives sku the value "{sku}" and so on. The product title and target market are missing from
  // this list because they have fields of their own.
  const names = ["sku", "category", "description", "tags", "bullet_points", "keywords"];
  return {
    template_id: templateId,
    product_title: "{product_title}",
    target_market: "{target_market}",
    custom_prompt: "",
    negative_prompt: "",
    variables: Object.fromEntries(names.map((name) => [name, `{${name}}`])),
  };
}
