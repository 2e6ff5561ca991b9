/*
 * Draws one heat image as a card with its picture, tag, status, usage and buttons. It keeps no
 * state: the tick comes in through selected, and each action is handed to the parent through a
 * callback.
 */
import { Image } from "antd";
import type { HeatMapItem } from "../../../contracts/core/heat-maps";
import { heatMapImageUrl } from "../../core-api/heat-maps";
import { formatDateTime } from "../../shared/date-time";
import { RowButton } from "../../shared/table/row-button";
import { TableTag } from "../../shared/table/table-tag";
import { DEFAULT_TAG } from "./library-rules";

interface Props {
  item: HeatMapItem;
  selected: boolean;
  /**
   * Locks the tick box and the three buttons; the picture preview stays usable.
   */
  disabled: boolean;
  onSelect: (on: boolean) => void;
  onEdit: () => void;
  onToggle: () => void;
  onDelete: () => void;
}

export function HeatMapCard({ item, selected, disabled, onSelect, onEdit, onToggle, onDelete }: Props) {
  // An empty tag is shown as the default one, here and in the labels for screen readers.
  const tag = item.tag || DEFAULT_TAG;
  // Decides the look, the tag colour and the button text together, so any other status is drawn as
  // disabled and offers "启用".
  const isEnabled = item.status === "启用";
  // Only the first image is shown. With an empty list this is undefined and the placeholder text
  // appears instead.
  const [image] = item.images;
  return (
    <article className={`heat-card ${selected ? "is-selected" : ""} ${isEnabled ? "" : "is-disabled"}`}>
      <div className="heat-card-picture">
        {image ? (
          <Image
            key={image.id}
            src={heatMapImageUrl(item.id, image.id, true)}
            preview={{ src: heatMapImageUrl(item.id, image.id), cover: "预览" }}
            alt={`${tag} 素材`}
            loading="lazy"
          />
        ) : (
          <span>暂无图片</span>
        )}
        <input
          type="checkbox"
          className="row-tick"
          aria-label={`选择 ${tag} 素材`}
          checked={selected}
          disabled={disabled}
          onChange={(event) => onSelect(event.target.checked)}
        />
      </div>
      <header>
        <strong title={tag}>{tag}</strong>
        <TableTag color={isEnabled ? "green" : "default"}>{item.status}</TableTag>
      </header>
      <dl>
        <dt>累计使用</dt>
        <dd>{item.usage_count || 0} 次</dd>
        <dt>最近使用</dt>
        <dd>{formatDateTime(item.last_used_at, "尚未使用")}</dd>
        <dt>更新时间</dt>
        <dd>{formatDateTime(item.updated_at, "尚未使用")}</dd>
      </dl>
      <footer>
        <RowButton disabled={disabled} onClick={onEdit}>编辑</RowButton>
        <RowButton disabled={disabled} onClick={onToggle}>{isEnabled ? "禁用" : "启用"}</RowButton>
        <RowButton look="danger" disabled={disabled} onClick={onDelete}>删除</RowButton>
      </footer>
    </article>
  );
}
