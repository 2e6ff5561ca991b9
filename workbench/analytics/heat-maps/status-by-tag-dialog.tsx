/*
 * Sets one status on the images of a chosen tag in one market, with a single request. Confirming
 * leads to `save`, which checks the form, sends the request, tells how many images were changed
 * and then calls `onSaved`. After a failed request the fields keep their values and `onClose` is
 * not called, so the same choice can be sent again.
 */
import { App, Form, Radio, Select } from "antd";
import { useState } from "react";
import type { HeatMapStatus } from "../../../contracts/core/heat-maps";
import { updateHeatMapStatuses } from "../../core-api/heat-maps";
import { FIND_BY_LABEL } from "../../shared/fields/find-by-label";
import { LockedModal } from "../../shared/page/locked-modal";
import { errorMessageOr } from "../../shared/requests/error-message";
import { DEFAULT_TAG } from "./library-rules";

interface Props {
  market: string;
  tags: readonly string[];
  /** The tag that the list is filtered by; "" for none. */
  tag: string;
  onClose: () => void;
  onSaved: () => void;
}

export function StatusByTagDialog({ market, tags, tag: filtered, onClose, onSaved }: Props) {
  const { message } = App.useApp();
  const [form] = Form.useForm<{ tag: string; status: HeatMapStatus }>();
  const [saving, setSaving] = useState(false);

  const save = async () => {
    // Rejects when a field breaks its rule. The form shows the message at the field itself, so all
    // that is left to do here is stop.
    const fields = await form.validateFields().catch(() => undefined);
    if (!fields) return;
    const { tag, status } = fields;
    setSaving(true);
    try {
      const { updated_count: updated } = await updateHeatMapStatuses({ target_market: market, tag, status });
      // Zero is not an error: the request went through but changed no image, which is told as
      // information rather than as success.
      if (updated > 0) message.success(`已${status}“${tag}”标签下的 ${updated} 张热图`);
      else message.info(`“${tag}”标签下没有需要${status}的热图`);
      onSaved();
    } catch (error) {
      message.error(errorMessageOr(error, "批量修改失败"));
    } finally {
      setSaving(false);
    }
  };

  return (
    <LockedModal open title="按标签批量修改状态" okText="确认修改" cancelText="取消" busy={saving} onOk={() => void save()} onCancel={onClose}>
      <Form className="dialog-form" form={form} layout="vertical" initialValues={{ tag: filtered || DEFAULT_TAG, status: "启用" }}>
        <Form.Item name="tag" label="标签" rules={[{ required: true, message: "请选择标签" }]}>
          <Select
            showSearch={FIND_BY_LABEL}
            placeholder="请选择标签"
            options={tags.map((name) => ({ value: name, label: name }))}
          />
        </Form.Item>
        <Form.Item name="status" label="目标状态" rules={[{ required: true, message: "请选择目标状态" }]}>
          <Radio.Group options={["启用", "禁用"]} />
        </Form.Item>
      </Form>
    </LockedModal>
  );
}
