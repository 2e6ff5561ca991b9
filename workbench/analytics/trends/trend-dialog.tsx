/*
 * Asks for one keyword by hand and passes it to its owner for saving. The form keeps the lists as
 * plain text, and they are split only when a valid form is saved. Closing after success is the
 * owner's part.
 */
import { Form, Input } from "antd";
import { useState } from "react";
import type { TrendKeywordInput } from "../../../contracts/core/trends";
import { NumberField } from "../../shared/fields/typed-fields";
import { numberRule } from "../../shared/fields/number-limits";
import { LockedModal } from "../../shared/page/locked-modal";
import { splitTrendList } from "../trend-csv";

/**
 * Fills the field at first, and also stands in when the user has emptied it.
 */
const BY_HAND = "手动";

/**
 * What the form holds: sources and tags are one text each, and an optional field nobody has
 * touched is undefined, hence the defaults in save.
 */
interface Fields {
  keyword: string;
  category?: string;
  score: number;
  sources?: string;
  tags?: string;
  observation?: string;
}

interface Props {
  /** Never fails; the dialog stays open when the keyword was not saved. */
  onSave: (keyword: TrendKeywordInput) => Promise<void>;
  /**
   * For cancelling; after a successful save the page removes the dialog from within onSave.
   */
  onClose: () => void;
}

export function TrendDialog({ onSave, onClose }: Props) {
  const [form] = Form.useForm<Fields>();
  const [saving, setSaving] = useState(false);

  const save = async () => {
    // Invalid fields make this reject. The form already shows the messages beside them, so the
    // attempt just ends here, before the dialog turns busy.
    const fields = await form.validateFields().catch(() => undefined);
    if (!fields) return;
    const { keyword, category = "", score, observation = "", sources, tags } = fields;
    setSaving(true);
    await onSave({
      keyword, category, score, observation,
      sources: splitTrendList(sources || BY_HAND), tags: splitTrendList(tags),
    });
    // Reached after a failed save too, because onSave does not reject; otherwise the dialog would
    // stay busy for good.
    setSaving(false);
  };

  return (
    <LockedModal open title="新增趋势关键词" okText="保存" cancelText="取消" busy={saving} hasChanges={() => form.isFieldsTouched()} onOk={() => void save()} onCancel={onClose}>
      <Form<Fields> className="dialog-form" form={form} layout="vertical" initialValues={{ score: 50, sources: BY_HAND }}>
        <Form.Item name="keyword" label="关键词" rules={[{ required: true, whitespace: true, message: "请输入关键词" }]}>
          <Input placeholder="例如 crochet beach dress" />
        </Form.Item>
        <Form.Item name="category" label="类目"><Input placeholder="例如 女装 / 连衣裙" /></Form.Item>
        <Form.Item name="score" label="热度分" rules={[numberRule({ min: 0, max: 100, missing: "请输入热度分" })]}><NumberField /></Form.Item>
        <Form.Item name="sources" label="来源"><Input placeholder="多个来源用逗号分隔" /></Form.Item>
        <Form.Item name="tags" label="标签"><Input placeholder="多个标签用逗号分隔" /></Form.Item>
        <Form.Item name="observation" label="竞争观察"><Input.TextArea rows={3} /></Form.Item>
      </Form>
    </LockedModal>
  );
}
