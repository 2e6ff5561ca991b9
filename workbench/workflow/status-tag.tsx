import { Tag } from "antd";

/** Made anew for each text: the page's look puts a mark into a success, which must not stay in what follows it. */
export const StatusTag = ({ color, text }: { color: string; text: string }) => (
  <Tag key={text} color={color}>
    {text}
  </Tag>
);
