import { Button, Spin } from "antd";
import { useMemo, useState } from "react";
import { useLocation, useNavigate, useSearchParams } from "react-router-dom";
import { useAccount } from "../account/account-session";
import { PackImageReviewBar } from "../ai/ai-redesign-ui";
import { useActiveMarket } from "../market/active-market";
import { ReturnToLibrary } from "../workflow";
import { PageHeader } from "../shared/page/page-header";
import { ErrorState, LoadingState } from "../shared/page/state-view";
import { useGuardedOperation } from "../shared/use-guarded-operation";
import { ContextCard } from "./context-card";
import { MarketCopyDialog } from "./editors/market-copy-dialog";
import { PackCopyDialog } from "./editors/pack-copy-dialog";
import { SkuEditorDialog } from "./editors/sku-editor-dialog";
import { useSkuEditor } from "./editors/use-sku-editor";
import { ImageDragBoundary } from "./layout/image-drag-boundary";
import { useImageDrag } from "./layout/use-image-drag";
import { PublishPackDialog } from "./publish/publish-pack-dialog";
import { ResultCard } from "./result-card";
import { scopeSelection } from "./scope-selection";
import { SlotDialogs } from "./slot-dialogs";
import { isGenerating } from "./slots";
import { SpecsCard } from "./specs-card";
import { useCopyTasks } from "./use-copy-tasks";
import { useProductPacks } from "./use-product-packs";
import { useSlotActions } from "./use-slot-actions";
import "./packs.css";
import "./packs-dialogs.css";

/** Prepares one collected product for publishing. */
export default function GeneratorPage() {
  const [query] = useSearchParams();
  const { activeMarket } = useActiveMarket();
  const productId = query.get("product_id") ?? "";
  return <PackPage key={`${activeMarket}|${productId}`} productId={productId} />;
}

type PageDialog = "copy" | "market-copy" | "publish";

function PackPage({ productId }: { productId: string }) {
  const location = useLocation();
  const navigate = useNavigate();
  const { session } = useAccount();
  const { activeMarket } = useActiveMarket();
  const product = useProductPacks(productId);
  const { pack, applyPack, rereadPack } = product;
  const copyRunning = useCopyTasks(product);
  const skuEditor = useSkuEditor(pack, applyPack);
  const publishing = useGuardedOperation();
  const [chosenSkc, chooseSkc] = useState("");
  const [dialog, setDialog] = useState<PageDialog>();
  const closeDialog = () => setDialog(undefined);

  const selection = useMemo(() => scopeSelection(pack, chosenSkc), [pack, chosenSkc]);
  const actions = useSlotActions({ pack, scopeKey: selection.scope?.key, applyPack });
  const generating = pack?.images.some(isGenerating) ?? false;
  const drag = useImageDrag({
    pack,
    scopeKey: selection.scope?.key ?? "",
    identityKey: `${session?.user?.id ?? ""}|${activeMarket}`,
    blocked: copyRunning || generating || actions.busy || skuEditor.busy || publishing.busy,
    onChanged: applyPack,
  });

  const header = (
    <PageHeader title="采集素材包生成" actions={<ReturnToLibrary location={location} navigate={navigate} />} />
  );
  if (productId && !product.product) {
    return (
      <>
        {header}
        {product.loading ? (
          <LoadingState text="正在读取商品与素材包…" />
        ) : (
          <ErrorState message="商品暂时无法读取，请稍后重试。" onRetry={product.reload} />
        )}
      </>
    );
  }

  return (
    <ImageDragBoundary drag={drag}>
      {header}
      <PackImageReviewBar pack={pack} onChanged={() => void rereadPack()} />
      <Spin spinning={product.loading}>
        <ContextCard
          {...product}
          copyRunning={copyRunning}
          actions={
            <>
              <Button onClick={product.reload}>刷新</Button>
              <Button
                type="primary"
                disabled={!pack || generating}
                loading={publishing.busy}
                onClick={() => setDialog("publish")}
              >
                发布到 SHEIN
              </Button>
            </>
          }
        />
        <div className="generator-grid">
          <SpecsCard
            pack={pack}
            hasProduct={product.product !== null}
            selection={selection}
            onSelectSkc={chooseSkc}
            skuEditor={skuEditor}
            drag={drag}
          />
          <ResultCard
            pack={pack}
            productId={product.product?.id}
            market={activeMarket}
            slots={selection.slots}
            canAddSlot={selection.scope !== undefined}
            copyRunning={copyRunning}
            actions={actions}
            drag={drag}
            onChanged={rereadPack}
            onEditCopy={() => setDialog("copy")}
            onEditMarketCopy={() => setDialog("market-copy")}
          />
        </div>
      </Spin>

      {pack && (
        <>
          <SlotDialogs {...product} pack={pack} actions={actions} selection={selection} />
          {dialog === "copy" && <PackCopyDialog pack={pack} applyPack={applyPack} onClose={closeDialog} />}
          {dialog === "market-copy" && <MarketCopyDialog pack={pack} applyPack={applyPack} onClose={closeDialog} />}
          {dialog === "publish" && (
            <PublishPackDialog
              pack={pack}
              skcCount={Math.max(1, selection.groups.length)}
              submitting={publishing.busy}
              submit={publishing.run}
              onClose={closeDialog}
            />
          )}
        </>
      )}
      {skuEditor.editing && (
        <SkuEditorDialog
          editing={skuEditor.editing}
          busy={skuEditor.busy}
          onSave={(rows) => void skuEditor.save(rows)}
          onClose={skuEditor.close}
        />
      )}
    </ImageDragBoundary>
  );
}
