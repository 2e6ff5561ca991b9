import type { ComposedPrompt, PromptComposition, PromptTemplate } from "../../contracts/core/prompts";
import { get, request } from "./client";

export const listPrompts = () => get<PromptTemplate[]>("/api/prompts", [{ name: "", tags: [] }]);

export const createPrompt = (template: Partial<PromptTemplate>) =>
  request<PromptTemplate>("/api/prompts", "POST", template);

export const updatePrompt = (promptId: string, changes: Partial<PromptTemplate>) =>
  request<PromptTemplate>(`/api/prompts/${promptId}`, "PATCH", changes);

export const deletePrompt = (promptId: string) => request<unknown>(`/api/prompts/${promptId}`, "DELETE");

export const composePrompt = (composition: PromptComposition) =>
  request<ComposedPrompt>("/api/prompts/compose", "POST", composition, { shape: { final_prompt: "" } });
