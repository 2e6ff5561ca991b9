/*
 * Shows one image group as a row that can be chosen: its name, code and review state beside its
 * pictures. The row holds no state; clicks and keys go to the parent through callbacks, and new
 * images come back as props. Only the active row offers actions on its pictures, and these compute
 * a complete new list with the helpers from `image-groups` before passing it to `onChange`.
 */
import { ArrowLeftOutlined, ArrowRightOutlined, DeleteOutlined } from "@ant-design/icons";
import { Button } from "antd";
import type { ProductReview, StoreImageScope, StoreProductImage } from "../../../contracts/core/store-products";
import { canMove, deleteImage, imageTypeLabel, moveImage } from "./image-groups";
import { ListedImage } from "./listed-image";
import { reviewStatusTag } from "./review-status-tag";

interface Props {
  scope: StoreImageScope;
  images: readonly StoreProductImage[];
  /** Of the whole product; it holds the reviews of its SKCs. */
  review: ProductReview | null;
  isActive: boolean;
  /** While an image is being added or all are being saved. */
  isLocked: boolean;
  /** Nothing changes any more that would then be left out. */
  isSaving: boolean;
  onActivate: () => void;
  /**
   * Receives the group's whole new list, not just the image that changed.
   */
  onChange: (images: readonly StoreProductImage[]) => void;
  onStopSale: () => void;
}

export function ImageScopeRow({ scope, images, review, isActive, isLocked, isSaving, onActivate, onChange, onStopSale }: Props) {
  // Added images have no item id, so their React key joins position and address, which keeps the
  // same picture added twice apart.
  return (
    <div
      className={`shein-product-image-scope-row ${isActive ? "is-active" : ""}`.trim()}
      role="group"
      aria-label={scope.label || scope.scope_id}
      tabIndex={0}
      onClick={onActivate}
      onKeyDown={(event) => {
        // Key presses from the buttons inside bubble up to the row. Without the target test, Enter
        // on a delete button would be cancelled below and activate the row instead.
        if (event.target !== event.currentTarget || (event.key !== "Enter" && event.key !== " ")) return;
        // Keeps the space bar from scrolling the page.
        event.preventDefault();
        onActivate();
      }}
    >
      <ScopeFacts scope={scope} review={review} isLocked={isLocked} onStopSale={onStopSale} />
      <div className="shein-product-image-strip">
        {images.map((image, position) => (
          <figure key={image.image_item_id ?? `${position}:${image.image_url}`} className="shein-product-image-tile">
            <ListedImage src={image.image_url} alt={imageTypeLabel(image.image_type)} size={112} fallback="图片无法显示" />
            <span className={`shein-product-image-type is-type-${image.image_type}`}>{imageTypeLabel(image.image_type)}</span>
            {isActive && <TileActions images={images} position={position} isSaving={isSaving} onChange={onChange} />}
          </figure>
        ))}
        {!images.length && <span className="shein-product-image-empty">暂无图片</span>}
      </div>
    </div>
  );
}

/**
 * Only saving disables these buttons. They stay usable while an image is being added, since that
 * image is appended to whatever the list is by then.
 */
function TileActions({ images, position, isSaving, onChange }: Pick<Props, "images" | "isSaving" | "onChange"> & { position: number }) {
  // Step -1 swaps with the left neighbour, 1 with the right. For the main image both buttons are
  // disabled, as `canMove` refuses position 0.
  const move = (step: 1 | -1) => onChange(moveImage(images, position, step));
  return (
    <div className="shein-product-image-actions">
      <Button
        size="small"
        icon={<ArrowLeftOutlined />}
        aria-label="前移图片"
        title="前移"
        disabled={isSaving || !canMove(images.length, position, -1)}
        onClick={() => move(-1)}
      />
      <Button
        size="small"
        icon={<ArrowRightOutlined />}
        aria-label="后移图片"
        title="后移"
        disabled={isSaving || !canMove(images.length, position, 1)}
        onClick={() => move(1)}
      />
      <Button
        size="small"
        danger
        icon={<DeleteOutlined />}
        aria-label="删除图片"
        title="删除"
        disabled={isSaving}
        onClick={() => onChange(deleteImage(images, position))}
      />
    </div>
  );
}

function ScopeFacts({ scope, review, isLocked, onStopSale }: Pick<Props, "scope" | "review" | "isLocked" | "onStopSale">) {
  const isProduct = scope.scope_type === "spu";
  const code = `${isProduct ? "SPU" : "SKC"}：${scope.scope_id ?? "—"}`;
  // An SKC's review is found by name among those of the product. Without a match there is neither
  // a status tag nor a reason.
  const own = isProduct ? review : review?.skc_statuses?.find(({ skc_name }) => skc_name === scope.scope_id);
  // An empty list of reasons joins to "", which hides the line below.
  const reasons = own?.failure_reasons.join("；");
  return (
    <div className="shein-product-image-scope-meta">
      <strong>{scope.label || (isProduct ? "SPU 商品图片" : scope.scope_id)}</strong>
      <span className="table-secondary-line" title={code}>{code}</span>
      {own && reviewStatusTag(own.status)}
      {reasons && <span className="shein-product-image-reasons" title={reasons}>{reasons}</span>}
      {!isProduct && (
        <Button
          size="small"
          danger
          disabled={isLocked}
          onClick={(event) => {
            // Without this the click would also reach the row and make it the active group.
            event.stopPropagation();
            onStopSale();
          }}
        >
          删除 SKC
        </Button>
      )}
    </div>
  );
}
