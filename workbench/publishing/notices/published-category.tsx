/*
 * Shows the source category above the category submitted or about to be submitted, as named by the
 * publication's own record.
 */
import type { OpportunityPublishTask, PublishDraft } from "../../../contracts/core/publication";
import { getPublishedCategory } from "./published-category-name";
import { SourceCategory } from "./source-category";

interface Props {
  record: PublishDraft | OpportunityPublishTask;
  successful?: boolean;
}

/** The category at the source and the one under which the product is published. */
export function PublishedCategory({ record, successful = false }: Props) {
  const { id, path } = getPublishedCategory(record);
  const named = path.join(" › ");
  // A name wins over the id, and the id over a fallback. With id 12 and no names the text is
  // `名称未留存（ID：12）`.
  const label = named || (id ? `名称未留存（ID：${id}）` : successful ? "未记录" : "尚未确定");
  return (
    <>
      <SourceCategory record={record} />
      <div
        className="published-category-summary"
        role="note"
        aria-label="本次发布类目"
        title={named || "此发布记录未保存可核对的类目名称"}
      >
        {successful ? "发布类目：" : "待发布类目："}
        {label}
      </div>
    </>
  );
}
