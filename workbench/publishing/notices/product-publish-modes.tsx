/*
 * Shows under which modes a product was published, as coloured tags in the order of `MODES`.
 * Nothing appears unless the workflow status is the successful one. For a published product an
 * error comes first, then loading, then a missing record, and tags appear when none of these
 * applies.
 */
import type { WorkflowDetail } from "../../../contracts/core/products";
import type { PublishMode } from "../../../contracts/core/publication";
import { TableTag, type TagColor } from "../../shared/table/table-tag";

const MODES: readonly { mode: PublishMode; label: string; color: TagColor }[] = [
  { mode: "normal", label: "普通发布", color: "blue" },
  { mode: "opportunity", label: "机会商品发布", color: "purple" },
];

interface Props {
  /** The product's workflow status. */
  status: string;
  /** Absent while it loads. */
  detail: Pick<WorkflowDetail, "successful_publish_modes"> | undefined;
  /** Why it could not be read, or "". */
  error: string;
}

/** The ways in which a product has been published. */
export function ProductPublishModes({ status, detail, error }: Props) {
  if (status !== "发布成功") return null;
  // Goes by `MODES`, so a recorded mode not listed there gets no tag.
  const modes = MODES.filter(({ mode }) => detail?.successful_publish_modes?.includes(mode));
  // Tested before `detail`, or a failed reading would look as if it were still loading.
  if (error) return <Note text="发布方式暂不可用" />;
  if (!detail) return <Note text="发布方式读取中…" />;
  if (!modes.length) return <Note text="发布方式未记录" />;
  return (
    <span className="product-publish-modes">
      {modes.map(({ mode, label, color }) => (
        <TableTag key={mode} color={color}>
          {label}
        </TableTag>
      ))}
    </span>
  );
}

const Note = ({ text }: { text: string }) => <small className="muted-text">{text}</small>;
