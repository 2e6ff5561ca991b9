// The rows of the local publication records, and the words that all their screens use.
import type {
  DraftSkuSummary,
  OpportunityPublishTask,
  PublicationRecord,
  PublishDraft,
  RecordDisplayStatus,
} from "../../contracts/core/publication";
import { marketLabel } from "../shared/markets";

interface RowBase {
  key: string;
  record: PublicationRecord;
}

export interface OpportunityRow extends RowBase {
  kind: "opportunity";
  task: OpportunityPublishTask;
}

export interface SkuRow extends RowBase {
  kind: "sku";
  draft: PublishDraft;
  sku: DraftSkuSummary;
}

export interface DraftRow extends RowBase {
  kind: "draft";
  draft: PublishDraft;
  children?: SkuRow[];
}

export type PublicationRecordRow = OpportunityRow | DraftRow | SkuRow;

export const normalRecordId = (draftId: string) => `normal:${draftId}`;
export const opportunityRecordId = (taskId: string) => `opportunity:${taskId}`;

export function recordOfKey(key: string): { mode: string; id: string } {
  const end = key.indexOf(":");
  return { mode: key.slice(0, end), id: key.slice(end + 1) };
}

/** One row a record, in the Core's order; a draft of several SKUs carries them as its children. */
export function publicationRecordRows(records: readonly PublicationRecord[]): (OpportunityRow | DraftRow)[] {
  return records.flatMap((record): (OpportunityRow | DraftRow)[] => {
    const { id: key, draft, opportunity_task: task } = record;
    if (record.publish_mode === "opportunity") return task ? [{ key, kind: "opportunity", record, task }] : [];
    if (!draft) return [];
    const skus = draft.sku_summaries ?? [];
    if (skus.length < 2) return [{ key, kind: "draft", record, draft }];
    const children = skus.map(
      (sku, index): SkuRow => ({ key: `${key}:sku:${sku?.key ?? index}`, kind: "sku", record, draft, sku }),
    );
    return [{ key, kind: "draft", record, draft, children }];
  });
}

const ACTIVE_TASK_STATES = new Set(["待准备", "准备中", "待确认", "发布中"]);

export const isTaskActive = (task: OpportunityPublishTask): boolean => ACTIVE_TASK_STATES.has(task.status);

export function opportunityDisplayStatus({ status }: OpportunityPublishTask): RecordDisplayStatus {
  return status === "成功" || status === "失败" || status === "已取消" ? status : "处理中";
}

const STATUS_COLORS: Readonly<Partial<Record<string, string>>> = {
  待核对: "orange",
  成功: "green",
  失败: "red",
  已取消: "default",
};

export const displayStatusColor = (status: string): string => STATUS_COLORS[status] ?? "processing";

export function siteLabel(siteAbbreviation: string, market: string): string {
  const label = marketLabel(market);
  return label !== market ? `${label}站` : siteAbbreviation || market || "-";
}
