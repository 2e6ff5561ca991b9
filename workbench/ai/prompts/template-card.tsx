/*
 * Draws one template as a card with its status, tags and action buttons. It holds no state: the
 * buttons call back to the parent, and the captions and the right to become the default come from
 * template-rules. A built-in or default template cannot be deleted here, while editing, previewing
 * and copying are open to all.
 */
import { Button, Tag } from "antd";
import type { Ref } from "react";
import type { PromptTemplate } from "../../../contracts/core/prompts";
import { canBecomeDefault, defaultCaption, slotCaption, TYPE_CAPTIONS } from "./template-rules";

interface Props {
  template: PromptTemplate;
  /**
   * Affects the copy button alone; the other actions stay usable meanwhile.
   */
  copying: boolean;
  /**
   * Put on the article element, by which the page scrolls a new copy into view; undefined for the
   * other cards.
   */
  ref?: Ref<HTMLElement> | undefined;
  onEdit: () => void;
  onPreview: () => void;
  onMakeDefault: () => void;
  onCopy: () => void;
  onDelete: () => void;
}

export function PromptTemplateCard({ template, copying, ref, onEdit, onPreview, onMakeDefault, onCopy, onDelete }: Props) {
  const { name, status, provider_type, slot_key, is_default, is_builtin } = template;
  return (
    <article ref={ref} className="prompt-card">
      <header>
        <strong title={name}>{name}</strong>
        <Tag color={status === "启用" ? "green" : "default"}>{status}</Tag>
      </header>
      <p>{template.template_prompt || template.system_prompt || "未设置模板提示词"}</p>
      <div className="prompt-card-tags">
        <Tag color="blue">{TYPE_CAPTIONS[provider_type] ?? provider_type}</Tag>
        {is_default && <Tag color="purple">{defaultCaption(template)}</Tag>}
        {is_builtin && <Tag>内置</Tag>}
        {slot_key && <Tag>{slotCaption(slot_key)}</Tag>}
      </div>
      <footer>
        <Button size="small" onClick={onEdit}>编辑</Button>
        <Button size="small" onClick={onPreview}>预览合并</Button>
        <Button size="small" disabled={is_default || !canBecomeDefault(template)} onClick={onMakeDefault}>设为默认</Button>
        <Button size="small" loading={copying} onClick={onCopy}>创建副本</Button>
        <Button size="small" danger disabled={is_builtin || is_default} onClick={onDelete}>删除</Button>
      </footer>
    </article>
  );
}
