import type { ModelType } from "../../../contracts/core/settings";

/** Where the captions of the two model types differ. */
export const MODEL_TEXTS = {
  text: {
    name: "文案模型",
    purpose: "用于标题、描述及采集素材包文案生成。",
    tagColor: "blue",
    missingModel: "请选择文本模型",
    customNote: "文案接口需兼容 /chat/completions。填写模型名称、API Key 与基础地址后测试。",
  },
  image: {
    name: "图片模型",
    purpose: "用于商品图、热图及发布素材生成。",
    tagColor: "purple",
    missingModel: "请选择图片模型",
    customNote: "图片接口需兼容 /images/generations；带参考图编辑需兼容 /images/edits。模型需支持任务使用的图片尺寸，请先测试。",
  },
} as const satisfies Record<ModelType, object>;
