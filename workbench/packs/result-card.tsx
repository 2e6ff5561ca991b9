/*
 * Renders the preview card of a material pack: a toolbar, the copy, and the pictures divided into
 * product slots and heat slots. ResultCard passes its whole props on to Toolbar and PackImages, so
 * all three work from the same pack and flags. No state is held here: slot edits go through
 * actions and drag, and the add-on buttons report through onChanged. While pack is null the body
 * shows an empty state, but the toolbar stays.
 */
import { PlusOutlined } from "@ant-design/icons";
import { Button, Divider } from "antd";
import type { MaterialPack, PackImage } from "../../contracts/core/packs";
import { BatchCopyButton } from "../ai/ai-copy-batch";
import { BatchImagesButton } from "../ai/ai-redesign-ui";
import { TitleToolsButton } from "../ai/title-workbench-ui";
import { openCaptureInspection } from "../workflow/capture-inspection";
import { EmptyState } from "../shared/page/state-view";
import { marketCopyNotice } from "./editors/market-copy";
import { PackHeatPicker } from "./heat/pack-heat-picker";
import type { ImageDrag } from "./layout/use-image-drag";
import { HeatSlotCard, ImageSlotCard } from "./slot-card";
import { isHeatSlot } from "./slots";
import { PackSupplierCodeButton } from "./supplier-code/supplier-code-button";
import type { SlotActions } from "./use-slot-actions";

/**
 * Shared by ResultCard, Toolbar and PackImages, each of which picks out the props it needs.
 */
interface Props {
  pack: MaterialPack | null;
  /**
   * Used by the batch copy button while pack is null; once there is a pack, its own product_id
   * takes precedence.
   */
  productId: string | undefined;
  market: string;
  /** The slots of the chosen SKC. */
  slots: readonly PackImage[];
  /**
   * False disables the add card, as does an add that is still running.
   */
  canAddSlot: boolean;
  /**
   * Disables the buttons that work on the copy and changes the placeholder for an empty title or
   * description.
   */
  copyRunning: boolean;
  /**
   * Disables both copy editing buttons, so that neither editor can be requested while one is being
   * opened.
   */
  openingCopy: boolean;
  actions: SlotActions;
  drag: ImageDrag;
  /** After an add-on has changed the pack. */
  onChanged: () => Promise<void>;
  onEditCopy: () => void;
  onEditMarketCopy: () => void;
}

/**
 * Heat slots are excluded whatever their status, because they are not generated with the product
 * pictures. A failed slot counts just like one not yet generated, so the same button retries it.
 */
const isMissing = (slot: PackImage) => !isHeatSlot(slot) && (slot.status === "待生成" || slot.status === "失败");

/** The pack's copy and pictures as they will be published. */
export function ResultCard(props: Props) {
  const { pack, copyRunning } = props;
  // Null without a pack. Any falsy notice leaves out the whole 站点 entry, its heading included.
  const siteNotice = pack && marketCopyNotice(pack, props.market);
  // Stands in for an empty string as well as an absent text, since the fields below use || and not
  // ??.
  const nothing = copyRunning ? "文案生成中" : "待生成";
  return (
    <section className="generator-card generator-result-card">
      <header className="generator-card-header">
        <h3>生成结果预览</h3>
        <Toolbar {...props} />
      </header>
      {pack ? (
        <>
          <dl className="pack-copy">
            <dt>标题</dt>
            <dd>
              <strong>{pack.title || nothing}</strong>
            </dd>
            <dt>描述</dt>
            <dd className="pack-description">{pack.description || nothing}</dd>
            {siteNotice && (
              <>
                <dt>站点</dt>
                <dd>{siteNotice}</dd>
              </>
            )}
          </dl>
          <Divider />
          <PackImages {...props} />
        </>
      ) : (
        <EmptyState title="选择商品后生成文案" />
      )}
    </section>
  );
}

/**
 * Without a pack only the inspection and batch copy buttons are shown, the first one disabled. The
 * others need a pack id and are left out altogether.
 */
function Toolbar({ pack, productId, market, copyRunning, openingCopy, onChanged, onEditCopy, onEditMarketCopy }: Props) {
  // Discards the promise, so the buttons given reread do not wait for the refresh. The supplier
  // code button and the heat picker receive onChanged itself and can await it.
  const reread = () => void onChanged();
  // With neither a pack nor a chosen product this is undefined, and the batch button receives an
  // empty list instead of a list holding undefined.
  const copiedProductId = pack?.product_id ?? productId;
  // Collected from the images of the whole pack, not from the slots of the chosen SKC. With two
  // ungenerated slots in one colour and one failed slot in another, all three ids go to the
  // button, whichever colour is on screen. An empty list disables it.
  const missing = pack?.images.filter(isMissing).map((slot) => slot.id) ?? [];
  return (
    <div className="generator-result-actions">
      <Button
        type="text"
        className="generator-toolbar-action"
        disabled={!pack}
        onClick={() => pack && openCaptureInspection(pack.product_id)}
      >
        采集验收
      </Button>
      <BatchCopyButton
        productIds={copiedProductId ? [copiedProductId] : []}
        targetMarket={market}
        disabled={copyRunning}
        onChanged={reread}
      />
      {pack && (
        <>
          <TitleToolsButton productId={pack.product_id} packId={pack.id} disabled={copyRunning} onChanged={reread} />
          <Button type="text" className="generator-toolbar-action" disabled={copyRunning || openingCopy} onClick={onEditCopy}>
            修改文案
          </Button>
          <Button type="text" className="generator-toolbar-action" disabled={copyRunning || openingCopy} onClick={onEditMarketCopy}>
            站点文案
          </Button>
          <Divider orientation="vertical" />
          <BatchImagesButton
            packId={pack.id}
            imageIds={missing}
            entry="pack"
            label="生成缺失图片"
            disabled={!missing.length}
            onChanged={reread}
          />
          <PackSupplierCodeButton packId={pack.id} onChanged={onChanged} />
          <PackHeatPicker packId={pack.id} onChanged={onChanged} />
        </>
      )}
    </div>
  );
}

/**
 * The heat cards get no drag prop, so dragging concerns the product pictures alone. The heat
 * section, with its second picker, appears only when the chosen SKC has heat slots; otherwise the
 * picker in the toolbar is the way to add the first.
 */
function PackImages({ pack, slots, canAddSlot, actions, drag, onChanged }: Props) {
  // The same predicate, negated, fills the product grid below, so a slot appears in exactly one of
  // the two grids.
  const heatSlots = slots.filter(isHeatSlot);
  return (
    <>
      <section className="capture-product-images">
        <header>
          <h4>商品图片</h4>
          <p className="muted-text">拖动图片卡片可交换位置；左侧采集原图可拖入替换。仅调整当前款色，保存后用于发布。</p>
        </header>
        <div className="image-slot-grid">
          {slots.filter((slot) => !isHeatSlot(slot)).map((slot) => (
            <ImageSlotCard key={slot.id} slot={slot} actions={actions} drag={drag} onChanged={() => void onChanged()} />
          ))}
          <button
            type="button"
            className="image-slot-add-card"
            disabled={actions.adding || !canAddSlot}
            onClick={() => void actions.add()}
          >
            <PlusOutlined />
            <strong>新增槽位</strong>
            <span>为当前 SKC 添加一个细节图位置</span>
          </button>
        </div>
      </section>
      {heatSlots.length > 0 && (
        <details className="capture-extra-heat">
          <summary>
            额外热图 · 素材库（<b>{heatSlots.length}</b> 张）
          </summary>
          {pack && <PackHeatPicker packId={pack.id} onChanged={onChanged} />}
          <p className="muted-text">这些图片来自热图库，不属于源商品采集图片；是否用于发布按当前热图配置执行。</p>
          <div className="image-slot-grid">
            {heatSlots.map((slot) => (
              <HeatSlotCard key={slot.id} slot={slot} actions={actions} />
            ))}
          </div>
        </details>
      )}
    </>
  );
}
