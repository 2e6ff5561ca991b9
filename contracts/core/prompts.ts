/**
 * Carries a prompt from its stored template, through a composition that names the template by
 * template_id and supplies variables as text, to the final prompt and its negative prompt.
 */
export interface PromptTemplate {
  id: string;
  name: string;
  category: string;
  provider_type: string;
  slot_key: string;
  is_default: boolean;
  is_builtin: boolean;
  system_prompt: string;
  template_prompt: string;
  negative_prompt: string;
  default_params: Record<string, unknown>;
  tags: string[];
  status: "启用" | "草稿" | "停用";
}

export interface PromptComposition {
  template_id: string;
  product_title: string;
  target_market: string;
  custom_prompt: string;
  negative_prompt: string;
  variables: Record<string, string>;
}

export interface ComposedPrompt {
  final_prompt: string;
  negative_prompt: string;
}
