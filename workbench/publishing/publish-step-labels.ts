/*
 * Holds the step labels and their lookup; the Record type makes the compiler demand a label for
 * every step key.
 */
import type { PublishStepKey } from "../../contracts/core/publication";

/** The steps of a publication in their order. */
export const publishStepLabels: Readonly<Record<PublishStepKey, string>> = {
  select_context: "选择资料包与授权店铺",
  sync_store: "同步店铺信息",
  sync_catalog: "同步发布规则",
  upload_images: "上传图片",
  auto_fill: "自动补齐发布字段",
  build_payload: "生成发布参数",
  validate: "本地必填校验",
  submit: "提交 SHEIN",
};

export function publishStepLabel(key: string | undefined): string | undefined {
  // A plain index with "toString" would return a function inherited from Object.prototype; the
  // own-property test gives undefined.
  return key !== undefined && Object.hasOwn(publishStepLabels, key) ? publishStepLabels[key as PublishStepKey] : undefined;
}
