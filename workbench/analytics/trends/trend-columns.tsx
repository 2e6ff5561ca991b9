/*
 * Describes the columns of the trend table, with the buttons of each row. It holds no state: the
 * page passes in what the buttons do and whether a draft is being created, and gets new columns
 * with each render. The status of a keyword decides whether its row leads to the product or offers
 * to create one.
 */
import type { TableColumnsType } from "antd";
import type { TrendKeyword } from "../../../contracts/core/trends";
import { EllipsisText } from "../../shared/table/ellipsis-text";
import { RowButton } from "../../shared/table/row-button";
import { TableTag } from "../../shared/table/table-tag";

/**
 * Has to equal the status text as it arrives with a keyword. The tag's colour, the choice of
 * button and the page's warning before deletion all depend on this comparison.
 */
export const HAS_PRODUCT = "已建商品";

/**
 * The lowest score shown in green: 85 is green, 84 orange.
 */
const HOT = 85;

interface Actions {
  /** One draft at a time. */
  creating: boolean;
  /**
   * Offered only once the status is HAS_PRODUCT.
   */
  onView: (keyword: TrendKeyword) => void;
  /**
   * Offered for any other status, and disabled in all rows while one draft is being created.
   */
  onCreateDraft: (keyword: TrendKeyword) => void;
  onDelete: (keyword: TrendKeyword) => void;
}

export function trendColumns({ creating, onView, onCreateDraft, onDelete }: Actions): TableColumnsType<TrendKeyword> {
  return [
    {
      title: "关键词",
      width: 280,
      render: (_value, { keyword, tags }) => (
        <div className="table-text-stack">
          <strong className="table-primary-line" title={keyword}>{keyword}</strong>
          <span className="table-secondary-line" title={tags.join("、")}>{tags.join("、") || "暂无标签"}</span>
        </div>
      ),
    },
    { title: "类目", width: 220, render: (_value, { category }) => <EllipsisText text={category || "未设置类目"} /> },
    {
      title: "来源",
      width: 160,
      render: (_value, { sources }) => (
        <span className="table-actions">{sources.map((source) => <TableTag key={source} color="blue">{source}</TableTag>)}</span>
      ),
    },
    { title: "热度分", width: 90, render: (_value, { score }) => <TableTag color={score >= HOT ? "green" : "orange"}>{score}</TableTag> },
    { title: "竞争观察", width: 320, render: (_value, { observation }) => <EllipsisText text={observation || "暂无观察"} /> },
    { title: "状态", width: 110, render: (_value, { status }) => <TableTag color={status === HAS_PRODUCT ? "blue" : "orange"}>{status}</TableTag> },
    {
      title: "操作",
      width: 180,
      fixed: "right",
      // The two keys differ so that React puts in a new button when the status changes. With the
      // same element reused, the focus left on the draft button would move on to the view button.
      render: (_value, keyword) => (
        <div className="table-actions">
          {keyword.status === HAS_PRODUCT
            ? <RowButton key="view" onClick={() => onView(keyword)}>查看商品</RowButton>
            : <RowButton key="draft" look="primary" disabled={creating} onClick={() => onCreateDraft(keyword)}>创建草稿</RowButton>}
          <RowButton look="danger" onClick={() => onDelete(keyword)}>删除</RowButton>
        </div>
      ),
    },
  ];
}
