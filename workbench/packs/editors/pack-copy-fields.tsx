import { Form, Input } from "antd";

export interface PackCopy {
  title: string;
  description: string;
}

export const PackCopyFields = () => (
  <>
    <Form.Item name="title" label="标题" rules={[{ required: true, message: "请输入标题" }]}>
      <Input maxLength={150} showCount />
    </Form.Item>
    <Form.Item name="description" label="描述" rules={[{ required: true, message: "请输入描述" }]}>
      <Input.TextArea rows={8} maxLength={8000} showCount />
    </Form.Item>
  </>
);
