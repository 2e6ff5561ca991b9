import { Form, Input } from "antd";

export interface PackCopy {
  title: string;
  description: string;
}

const TITLE_LENGTH = 150;
const DESCRIPTION_LENGTH = 8000;

const copyRules = (label: string, max: number) => [
  { required: true, whitespace: true, message: `请输入${label}` },
  { max, message: `${label}最多 ${max} 个字符，请缩短后保存` },
];

/** A text that is too long stays whole, for the seller to shorten. */
export const PackCopyFields = () => (
  <>
    <Form.Item name="title" label="标题" rules={copyRules("标题", TITLE_LENGTH)}>
      <Input count={{ show: true, max: TITLE_LENGTH }} />
    </Form.Item>
    <Form.Item name="description" label="描述" rules={copyRules("描述", DESCRIPTION_LENGTH)}>
      <Input.TextArea rows={8} count={{ show: true, max: DESCRIPTION_LENGTH }} />
    </Form.Item>
  </>
);
