import { Form, Input } from "antd";

export interface PackCopy {
  title: string;
  description: string;
}

const TITLE_LENGTH = 150;
const DESCRIPTION_LENGTH = 8000;

/** A text that is too long stays whole, for the seller to shorten; one that was opened so and left alone is saved as it is. */
const copyRule = (label: string, max: number, opened: string) => ({
  validator: async (_rule: unknown, text = "") => {
    if (text === opened) return;
    if (!text.trim()) throw new Error(`请输入${label}`);
    if (text.length > max) throw new Error(`${label}最多 ${max} 个字符，请缩短后保存`);
  },
});

export const PackCopyFields = ({ opened }: { opened: PackCopy }) => (
  <>
    <Form.Item name="title" label="标题" required rules={[copyRule("标题", TITLE_LENGTH, opened.title)]}>
      <Input count={{ show: true, max: TITLE_LENGTH }} />
    </Form.Item>
    <Form.Item name="description" label="描述" required rules={[copyRule("描述", DESCRIPTION_LENGTH, opened.description)]}>
      <Input.TextArea rows={8} count={{ show: true, max: DESCRIPTION_LENGTH }} />
    </Form.Item>
  </>
);
