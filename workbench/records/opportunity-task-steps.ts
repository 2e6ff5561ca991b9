import type { OpportunityPublishTask } from "../../contracts/core/publication";

export interface OpportunityStep {
  title: string;
  description: string;
  state: "done" | "failed" | "running" | "waiting";
}

interface StepRule {
  title: string;
  description: string;
  isDone: (task: OpportunityPublishTask) => boolean;
}

const STEPS: readonly StepRule[] = [
  {
    title: "创建机会商品发布任务",
    description: "确认采集素材包、授权店铺与本次发布参数。",
    isDone: () => true,
  },
  {
    title: "匹配目标店铺类目",
    description: "调用类目匹配接口并保存目标店铺的完整类目层级。",
    isDone: ({ category_match: match }) => Boolean(match),
  },
  {
    title: "准备发布资源",
    description: "通过安全发布环境校验店铺登录，并准备当前类目所需的发布资源。",
    isDone: ({ opportunity }) => Object.keys(opportunity ?? {}).length > 0,
  },
  {
    title: "生成并校验发布字段",
    description: "生成发布字段、上传图片并执行提交前校验。",
    isDone: ({ validation }) => validation?.ready === true,
  },
  {
    title: "提交 SHEIN",
    description: "通过安全发布环境提交商品发布请求。",
    isDone: () => false,
  },
];

/** The Core reports no steps for an opportunity task; what it holds by now tells how far it has come. */
export function opportunityTaskSteps(task: OpportunityPublishTask): OpportunityStep[] {
  const done = STEPS.map(({ isDone }) => task.status === "成功" || isDone(task));
  const current = done.indexOf(false);
  const stopped = task.status === "失败" || task.status === "已取消";
  return STEPS.map(({ title, description }, index) => {
    const state = done[index] ? "done" : index !== current ? "waiting" : stopped ? "failed" : "running";
    return { title, description, state };
  });
}
