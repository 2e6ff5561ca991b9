/*
 * Shows a note on Agnes membership above the advice for one model type, with a link to the
 * provider's plans. It holds no state; the type alone selects the wording.
 */
import type { ModelType } from "../../contracts/core/settings";
import { AGNES_LINKS } from "./agnes/agnes-links";
import { OutsideLink } from "./agnes/outside-link";

const TEXTS = {
  text: ["文案", "官方已列出 3.0 Flash 和 2.5 Flash；旧 Token Plan 配额表列出 3.0 Flash。3.0 Pro 尚未开放，请按实际已开通模型选择。"],
  image: ["图片", "Image 2.5 Flash 支持参考图生成，旧 Token Plan 已明确包含该模型。新 Agent Plan 按积分规则使用，实际权益以控制台为准。"],
} as const;

export function AgnesModelGuidance({ type }: { type: ModelType }) {
  // Each ModelType needs an entry in TEXTS, as there is no fallback.
  const [name, text] = TEXTS[type];
  return (
    <aside className="agnes-model-guidance" aria-label={`Agnes ${name}模型说明`}>
      <strong>Agnes 会员接入</strong>
      <p>Agnes 快捷配置支持中国站、国际站及对应的额度类型。切换站点请填写对应 Key，实际权限与余额以 Agnes 控制台为准。</p>
      <p>{text}</p>
      <OutsideLink href={AGNES_LINKS.plans}>查看官方会员说明</OutsideLink>
    </aside>
  );
}
