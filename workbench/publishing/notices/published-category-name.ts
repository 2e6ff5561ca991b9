// The category that was submitted, named only by records that speak of the same category id:
// a later change of the store's category tree must not rename a past publication.
import type { OpportunityPublishTask, PublishDraft } from "../../../contracts/core/publication";
import { isRecord } from "../../../contracts/checks/contract-values";

type Fields = Record<string, unknown>;

export interface PublishedCategoryName {
  id: string;
  /** Root first; empty when no name was kept. */
  path: string[];
}

export function getPublishedCategory(publication: PublishDraft | OpportunityPublishTask | undefined): PublishedCategoryName {
  const record = fieldsOf(publication);
  const payload = fieldsOf(record.payload);
  const form = fieldsOf(record.form);
  const match = fieldsOf(record.category_match);
  const ownId = categoryId(record.category_id);
  const id = categoryId(payload.category_id) || ownId || categoryId(match.category_id) || categoryId(form.category_id);
  if (!id) return { id, path: [] };

  const candidates: [Fields, string][] = [
    [payload, categoryId(payload.category_id)],
    [form, categoryId(form.category_id) || ownId],
    [match, categoryId(match.category_id)],
  ];
  for (const [candidate, candidateId] of candidates) {
    if (candidateId !== id || !endsWith(candidate.category_id_path, id)) continue;
    const path = [candidate.category_name_path, candidate.category_path, [candidate.category_name]].map(namePath).find((names) => names.length);
    if (path) return { id, path };
  }
  return { id, path: [] };
}

/** The names, or nothing as soon as one of them is missing or only a number. */
export function namePath(value: unknown): string[] {
  const names = Array.isArray(value) ? value.map((name) => (typeof name === "string" ? name.trim() : "")) : [];
  return names.every((name) => name && !/^\d+$/.test(name)) ? names : [];
}

function categoryId(value: unknown): string {
  const text = typeof value === "string" || typeof value === "number" ? String(value).trim() : "";
  return /^[1-9]\d*$/.test(text) ? text : "";
}

const endsWith = (idPath: unknown, id: string) => !Array.isArray(idPath) || !idPath.length || categoryId(idPath.at(-1)) === id;

const fieldsOf = (value: unknown): Fields => (isRecord(value) ? value : {});
