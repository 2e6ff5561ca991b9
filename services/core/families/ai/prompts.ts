/*
 * Keeps the prompt templates and turns one of them into a finished prompt for a product. Creating
 * and changing both end in one save step, which sees to it that a pair of provider type and slot
 * has at most one default. Seeding writes directly instead, which works because its defaults all
 * belong to different pairs.
 */
import { randomUUID } from "node:crypto";
import type { ComposedPrompt, PromptComposition, PromptTemplate } from "../../../../contracts/core/prompts";
import { found, refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import type { CoreRequest } from "../../router";

/**
 * The slot serves twice: "main" becomes the id "prompt-main" and the slot_key "main".
 */
const IMAGE_PROMPTS: [slot: string, name: string, prompt: string][] = [
  ["main", "主图 - 干净棚拍", "{product_title}，正面完整展示，浅色纯净背景，柔和棚拍光线"],
  ["showcase", "款式展示", "{product_title}，四分之三侧面角度，突出版型与轮廓"],
  ["scene", "生活场景", "{product_title}，自然光下的真实使用场景，符合 {target_market} 消费者审美"],
  ["detail", "材质细节", "{product_title}，近景特写，清晰呈现面料纹理与做工"],
  ["marketing", "营销图", "{product_title}，留白构图，色彩明快，适合活动页面"],
  ["ad", "广告图", "{product_title}，主体居中，强对比背景，适合信息流广告"],
  ["extra", "备用补充", "{product_title}，背面或侧面角度，补充主图未展示的信息"],
];

export function promptsFamily(core: Core): Family {
  const prompts = core.store.collection<PromptTemplate>("prompts");
  const template = (id: string) => found(prompts.get(id), "提示词模板不存在或已删除");

  const checkName = (name: string) => void (name.trim() || refuse(422, "请输入模板名称"));

  // Takes the default mark from other templates of the same type and slot before storing the new
  // default. Making "prompt-holiday" the default of image and main removes the mark from
  // "prompt-main"; templates of other slots are left alone.
  function save(saved: PromptTemplate): PromptTemplate {
    if (saved.is_default) {
      const rivals = prompts.all().filter((other) =>
        other.id !== saved.id && other.is_default && other.provider_type === saved.provider_type && other.slot_key === saved.slot_key);
      for (const rival of rivals) prompts.put({ ...rival, is_default: false });
    }
    return prompts.put(saved);
  }

  return {
    seed() {
      prompts.put(builtIn("prompt-copy", "标题与描述", "text", "", "根据 {product_title} 为 {target_market} 站点撰写标题和描述，突出材质、版型与使用场景"));
      for (const [slot, name, prompt] of IMAGE_PROMPTS) prompts.put(builtIn(`prompt-${slot}`, name, "image", slot, prompt));
      prompts.put({
        ...builtIn("prompt-holiday", "主图 - 节日氛围", "image", "main", "{product_title}，节日装饰背景，暖色灯光"),
        is_builtin: false, is_default: false, status: "草稿",
      });
    },
    routes: {
      "GET /api/prompts": () => prompts.all(),
      "POST /api/prompts": (request) => {
        const { name = "", ...fields } = request.json<PromptTemplate>();
        checkName(name);
        // Later spreads win: the request may ask to be the default, but its id and built-in mark
        // are replaced. The base is a text template, so a new image template without a
        // negative_prompt gets an empty one, not the built-in wording.
        return save({ ...builtIn("", "", "text", "", ""), is_default: false, ...fields, name, id: `prompt-${randomUUID()}`, is_builtin: false });
      },
      "PATCH /api/prompts/:id": (request) => {
        const current = template(request.param("id"));
        const changes = request.json<PromptTemplate>();
        checkName(changes.name ?? current.name);
        // The id and the built-in mark follow the changes, so a request can neither move a
        // template nor make a built-in one deletable.
        return save({ ...current, ...changes, id: current.id, is_builtin: current.is_builtin });
      },
      "DELETE /api/prompts/:id": (request: CoreRequest) => {
        const { id, is_builtin, is_default } = template(request.param("id"));
        // A default can go once another template has taken its place or its mark was removed; a
        // built-in one stays in either case.
        if (is_builtin || is_default) refuse(409, "内置模板和默认模板不能删除");
        prompts.remove(id);
      },
      "POST /api/prompts/compose": (request): ComposedPrompt => {
        const order = request.json<PromptComposition>();
        const { system_prompt, template_prompt, negative_prompt } = template(order.template_id ?? "");
        // The two named fields come after the free variables and win over variables of the same
        // name.
        const values: Record<string, string | undefined> = {
          ...order.variables, product_title: order.product_title, target_market: order.target_market,
        };
        // A placeholder without a value stays as written: with the title "Mug", "{product_title}
        // {colour}" becomes "Mug {colour}". An empty value does replace it.
        const fill = (text: string) => text.replaceAll(/\{(\w+)\}/g, (whole, name: string) => values[name] ?? whole);
        const join = (...parts: (string | undefined)[]) => parts.filter((part) => part?.trim()).join("\n");
        // Placeholders are filled in the system and template prompts; the custom and negative
        // texts are passed on as they are. Blank parts are dropped, so they leave no empty lines.
        return {
          final_prompt: join(fill(system_prompt), fill(template_prompt), order.custom_prompt),
          negative_prompt: join(negative_prompt, order.negative_prompt),
        };
      },
    },
  };
}

function builtIn(id: string, name: string, provider_type: string, slot_key: string, template_prompt: string): PromptTemplate {
  return {
    id, name, category: "", provider_type, slot_key, is_default: true, is_builtin: true, system_prompt: "", template_prompt,
    negative_prompt: provider_type === "image" ? "文字，水印，商品变形" : "", default_params: {}, tags: [], status: "启用",
  };
}
