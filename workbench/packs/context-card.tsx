/*
 * Shows the chosen product beside a selector for its material packs, with the page's own actions
 * at the end. The card keeps no state: product, packs and the current pack come in as props, and a
 * choice goes back out as a pack id. Without a product it offers the way to the product list, and
 * without packs a short text takes the selector's place.
 */
import { Button, Select, Tag } from "antd";
import type { ReactNode } from "react";
import { useNavigate } from "react-router-dom";
import type { MaterialPack } from "../../contracts/core/packs";
import type { Product } from "../../contracts/core/products";

interface Props {
  product: Product | null;
  packs: readonly MaterialPack[];
  /**
   * May be null while there are packs; the selector then has no value and the status tag is left
   * out.
   */
  pack: MaterialPack | null;
  /**
   * Takes precedence over the pack's stored status in the tag.
   */
  copyRunning: boolean;
  /**
   * Receives the id alone; the owner finds the pack and passes it back in.
   */
  selectPack: (packId: string) => void;
  actions: ReactNode;
}

/** Which product and which of its packs the page works on. */
export function ContextCard({ product, packs, pack, copyRunning, selectPack, actions }: Props) {
  const navigate = useNavigate();
  return (
    <section className="generator-card generator-context-card">
      <div className="generator-context-product">
        <span className="generator-caption">商品</span>
        {product ? (
          <>
            <strong title={product.title}>{product.title}</strong>
            <span className="muted-text">{product.sku || product.id}</span>
          </>
        ) : (
          <>
            <strong>请先从采集商品库选择商品</strong>
            <Button size="small" onClick={() => void navigate("/products")}>
              返回采集商品库
            </Button>
          </>
        )}
      </div>
      <div className="generator-context-pack">
        <span className="generator-caption">当前采集素材包</span>
        <div>
          {packs.length ? (
            <Select
              aria-label="当前采集素材包"
              value={pack?.id ?? null}
              options={packs.map(({ id, title }, index) => ({ value: id, label: title || `采集素材包 ${index + 1}` }))}
              onChange={selectPack}
            />
          ) : (
            <strong>当前商品暂无采集素材包</strong>
          )}
          {pack && (
            <Tag color={copyRunning ? "processing" : "default"}>{copyRunning ? "文案生成中" : pack.status || "未生成"}</Tag>
          )}
        </div>
      </div>
      <div className="generator-context-actions">{actions}</div>
    </section>
  );
}
