/*
 * Keeps prompt templates and composes prompts. Listed and saved templates must bring a `name` and
 * `tags`. Composing is a POST but goes through `ask`, so losing its answer neither calls the
 * `onLostAnswer` listeners nor marks the outcome as unknown.
 */
import type { ComposedPrompt, PromptComposition, PromptTemplate } from "../../contracts/core/prompts";
import { ask, get, request } from "./client";

const TEMPLATE = { shape: { name: "", tags: [] } } as const;

export const listPrompts = () => get<PromptTemplate[]>("/api/prompts", [{ name: "", tags: [] }]);

export const createPrompt = (template: Partial<PromptTemplate>) =>
  request<PromptTemplate>("/api/prompts", "POST", template, TEMPLATE);

export const updatePrompt = (promptId: string, changes: Partial<PromptTemplate>) =>
  request<PromptTemplate>(`/api/prompts/${promptId}`, "PATCH", changes, TEMPLATE);

export const deletePrompt = (promptId: string) => request(`/api/prompts/${promptId}`, "DELETE");

export const composePrompt = (composition: PromptComposition) =>
  ask<ComposedPrompt>("/api/prompts/compose", composition, { final_prompt: "" });
