/** How the states of runs, their images and candidates read. */
const STATES: Readonly<Record<string, string>> = {
  queued: "排队中",
  running: "处理中",
  analyzing: "分析原图",
  generating: "生成中",
  downloading: "保存图片中",
  checking: "历史复核中",
  ready: "可采用",
  review: "待人工预览",
  pass: "历史辅助检查结果",
  fail: "发现明确问题",
  needs_review: "待人工预览",
  needs_input: "需要调整要求",
  needs_adjustment: "需要调整要求",
  service_error: "服务暂不可用",
  paused: "已暂停",
  cancelled: "已取消",
  canceled: "已取消",
  completed: "待验收",
  done: "待验收",
  reviewed: "已验收",
  failed: "需要处理",
  pending: "候选处理中",
  accepted: "已采用",
  adopted: "已选择",
  waiting: "等待继续",
  held: "等待试图结果",
  attention: "有图片需要处理",
  service_unavailable: "服务暂不可用",
};

/**
 * An undefined or empty state reads as "待处理", while a state without an entry is shown as it came,
 * so a new one stays visible.
 */
export const stateLabel = (state: string | undefined) => (state ? (STATES[state] ?? state) : "待处理");

/**
 * Kept apart from the labels: "pending" and "waiting" have a label but do not count as active.
 */
const ACTIVE_STATES = new Set(["queued", "running", "analyzing", "generating", "downloading", "checking"]);

/**
 * Serves run statuses and image states alike; an unknown text counts as not active.
 */
export const isActive = (state: string) => ACTIVE_STATES.has(state);
