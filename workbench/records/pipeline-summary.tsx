import type { ReactNode } from "react";
import type { OpportunityPublishTask, PublishDraft } from "../../contracts/core/publication";
import { PublishedCategory } from "../publishing/notices/published-category";

interface Props {
  title: string;
  store: string;
  publication: PublishDraft | OpportunityPublishTask;
  successful: boolean;
  tags: ReactNode;
}

/** What is being published, and where to. The page-wide look finds open drawers by these classes. */
export function PipelineSummary({ title, store, publication, successful, tags }: Props) {
  return (
    <div className="shein-pipeline-summary">
      <div className="shein-pipeline-target">
        <strong>{title}</strong>
        <span className="muted-text">{store}</span>
        <PublishedCategory record={publication} successful={successful} />
      </div>
      <div className="record-drawer-tags">{tags}</div>
    </div>
  );
}
