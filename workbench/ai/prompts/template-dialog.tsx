/*
 * Edits one existing template in a modal form whose fields follow the chosen type. Text and image
 * templates get one prompt and a folded field for exclusions; other types also have a system
 * prompt, a category and tags. On submit, Ant Design checks the fields and calls save, which sends
 * the values through buildTemplateEdit. Success is passed to onSaved, while a failure leaves the
 * dialog open with its input.
 */
import { App, Collapse, Form, Input, Select } from "antd";
import type { PromptTemplate } from "../../../contracts/core/prompts";
import { updatePrompt } from "../../core-api/prompts";
import { LockedModal } from "../../shared/page/locked-modal";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useReportFailure } from "../../shared/requests/use-report-failure";
import { buildTemplateEdit, isSimpleType, SLOT_CAPTIONS, TYPE_CAPTIONS, type TemplateForm } from "./template-rules";

interface Props {
  template: PromptTemplate;
  onClose: () => void;
  onSaved: () => void;
}

/**
 * TYPE_CAPTIONS yields two options, text and image. A template of another type shows its raw type
 * in the select, and once it has been switched there is no option that leads back.
 */
const choices = (captions: Readonly<Record<string, string>>) => Object.entries(captions).map(([value, label]) => ({ value, label }));
const STATUSES = ["启用", "草稿", "停用"].map((status) => ({ value: status, label: status }));

export function PromptTemplateDialog({ template, onClose, onSaved }: Props) {
  const { message } = App.useApp();
  const report = useReportFailure();
  const [form] = Form.useForm<TemplateForm>();
  const { busy, run } = useGuardedOperation();
  // useWatch gives undefined until the field is registered. Without the fallback, the first render
  // of a text template would show the full set of fields.
  const type = Form.useWatch("provider_type", form) ?? template.provider_type;

  // The values hold only fields that are mounted. After a switch from video to text, the category,
  // slot, system prompt and tags are missing here and are saved as empty.
  const save = (values: TemplateForm) =>
    run(async () => {
      try {
        await updatePrompt(template.id, buildTemplateEdit(values));
        void message.success("模板已保存");
        onSaved();
      } catch (error) {
        report("模板保存失败", error);
      }
    });

  // Ant Design takes initialValues when the form mounts, so another template needs a newly mounted
  // dialog. An empty slot becomes undefined to let the placeholder show, and the tags are joined
  // with commas, at which buildTemplateEdit splits them again.
  return (
    <LockedModal
      open
      title="编辑提示词模板"
      width={680}
      okText="保存"
      busy={busy}
      hasChanges={() => form.isFieldsTouched()}
      onOk={form.submit}
      onCancel={onClose}
    >
      <Form
        form={form}
        className="dialog-form"
        layout="vertical"
        requiredMark={false}
        initialValues={{ ...template, slot_key: template.slot_key || undefined, tags: template.tags.join(", ") }}
        onFinish={save}
      >
        <Form.Item name="name" label="模板名称" rules={[{ required: true, whitespace: true, message: "请输入模板名称" }]}>
          <Input placeholder="例如 女装 - 欧美夏季度假" />
        </Form.Item>
        <div className="prompt-form-row">
          <Form.Item name="provider_type" label="类型">
            <Select options={choices(TYPE_CAPTIONS)} />
          </Form.Item>
          <Form.Item name="status" label="状态">
            <Select options={STATUSES} />
          </Form.Item>
          {type !== "text" && (
            <Form.Item name="slot_key" label="槽位">
              <Select allowClear placeholder="可选" options={choices(SLOT_CAPTIONS)} />
            </Form.Item>
          )}
          {!isSimpleType(type) && (
            <Form.Item name="category" label="类目">
              <Input placeholder="例如 女装 / 连衣裙" />
            </Form.Item>
          )}
        </div>
        {isSimpleType(type) ? <SimplePrompt image={type === "image"} /> : <FullPrompt />}
      </Form>
    </LockedModal>
  );
}

/**
 * The flag changes only the placeholders. The field names are the same for text and image, so
 * switching between the two keeps what was typed.
 */
function SimplePrompt({ image }: { image: boolean }) {
  return (
    <>
      <Form.Item
        name="template_prompt"
        label="提示词内容"
        extra="支持商品标题、类目和目标市场等变量"
        rules={[{ required: true, whitespace: true, message: "请输入提示词内容" }]}
      >
        <Input.TextArea
          rows={7}
          placeholder={image ? "用清晰、连贯的自然语言描述主体、场景、构图、光线和用途" : "说明输入资料、写作目标、内容要求和输出格式"}
        />
      </Form.Item>
      <Collapse
        size="small"
        items={[
          {
            key: "advanced",
            label: "高级设置",
            forceRender: true, // A field that never mounts would be saved as empty.
            children: (
              <Form.Item name="negative_prompt" label="排除内容" extra="只填写本模板额外需要排除的元素、缺陷或表达。">
                <Input.TextArea
                  rows={3}
                  placeholder={image ? "例如：文字，水印，商品变形，模糊" : "例如：虚假卖点，竞品品牌，关键词堆砌"}
                />
              </Form.Item>
            ),
          },
        ]}
      />
    </>
  );
}

/**
 * Nothing is required here, unlike in the simple form, so a template of another type can be saved
 * with empty prompts.
 */
function FullPrompt() {
  return (
    <>
      <Form.Item name="system_prompt" label="系统提示词">
        <Input.TextArea rows={3} />
      </Form.Item>
      <Form.Item name="template_prompt" label="模板提示词" extra="支持变量：{product_title}、{target_market}">
        <Input.TextArea rows={5} />
      </Form.Item>
      <Form.Item name="negative_prompt" label="负面提示词">
        <Input.TextArea rows={3} />
      </Form.Item>
      <Form.Item name="tags" label="标签">
        <Input placeholder="多个标签用逗号分隔" />
      </Form.Item>
    </>
  );
}
