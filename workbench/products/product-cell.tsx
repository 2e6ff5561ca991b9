/*
 * Draws a product's cell in the library table: picture, title, a second line, tags and buttons. An
 * import placeholder shows its source and progress with the import task's own actions, while
 * another product shows its SKU and the regular buttons. Opening the pack or details, removing and
 * publishing are left to the owner through `actions`; the capture inspection is opened directly
 * from here.
 */
import { memo } from "react";
import type { Product, ProductAsset } from "../../contracts/core/products";
import { PackSizeReuseButton } from "../packs/sizes/size-reuse-button";
import { RowButton } from "../shared/table/row-button";
import { ProductThumbnail } from "../shared/product-thumbnail";
import { openCaptureInspection } from "../workflow/capture-inspection";
import { CatalogRowTags } from "./catalog/row-tags";
import { ImportTaskActions } from "./import-task-actions";
import { isPublishableProduct, isRemovableProduct } from "./product-records";

/**
 * One object can serve all rows. `ProductCell` is memoised and compares props by identity, so the
 * owner should keep this object stable, or each render of the table redraws the cells.
 */
export interface RowActions {
  openPack(product: Product): void;
  openDetails(product: Product): void;
  remove(product: Product): void;
  publish(product: Product): void;
  /**
   * Takes no product: it is called after an import task has changed.
   */
  reload(): void;
}

interface Props {
  product: Product;
  thumbnail: ProductAsset | undefined;
  actions: RowActions;
}

/** What the product is, and what can be done with it. */
export const ProductCell = memo(function ProductCell({ product, thumbnail, actions }: Props) {
  // Decides both the second line and the buttons. Clicks among the buttons stop at their
  // container, so they do not reach a click handler on the row.
  const waiting = product.is_import_placeholder;
  return (
    <div className="collection-product-cell">
      <div className="product-cell">
        <ProductThumbnail asset={thumbnail} title={product.title} />
        <div className="table-text-stack">
          <strong className="table-primary-line" title={product.title}>
            {product.title}
          </strong>
          {waiting ? (
            <span className="table-secondary-line" title={product.import_source_url}>
              {`${product.import_source_platform || "采集任务"} · ${product.import_task_status === "待处理" ? "排队中" : "处理中"}`}
            </span>
          ) : (
            <span className="table-secondary-line">{product.sku || "未设置 SKU"}</span>
          )}
          <CatalogRowTags tags={product.tags} />
        </div>
      </div>
      <div className="collection-product-actions table-actions" onClick={(event) => event.stopPropagation()}>
        {waiting ? (
          <ImportTaskActions record={product} onChanged={actions.reload} />
        ) : (
          <ProductActions product={product} actions={actions} />
        )}
      </div>
    </div>
  );
});

/**
 * Drawn only for products that are not placeholders. `removable` is therefore false here just
 * while the product is being published, which is the reason the delete button's tooltip gives.
 */
function ProductActions({ product, actions }: Omit<Props, "thumbnail">) {
  const removable = isRemovableProduct(product);
  return (
    <>
      <RowButton look={product.pack_status === "待生成" ? "primary" : "default"} onClick={() => actions.openPack(product)}>
        采集素材包
      </RowButton>
      <RowButton onClick={() => actions.openDetails(product)}>
        详情
      </RowButton>
      <RowButton onClick={() => openCaptureInspection(product.id)}>
        采集验收
      </RowButton>
      <PackSizeReuseButton productId={product.id} productTitle={product.title} />
      <RowButton
        look="danger"
        disabled={!removable}
        title={removable ? "" : "发布中的商品不允许删除"}
        onClick={() => actions.remove(product)}
      >
        删除
      </RowButton>
      {isPublishableProduct(product) && (
        <RowButton look="primary" onClick={() => actions.publish(product)}>
          发布到 SHEIN
        </RowButton>
      )}
    </>
  );
}
