/*
 * Puts together the page on which one product's pack is viewed, edited and published. The product
 * and its packs are loaded once for the whole page, and the copy tasks, SKU editor, slot tools and
 * image dragging all work on the same pack. Changes come back either as a new pack through
 * applyPack or by reading it again through refresh. The chosen SKC narrows the pack to the slots
 * that are shown, and one dialog at a time opens over it.
 */
import { App, Button, Spin } from "antd";
import { useMemo, useState } from "react";
import { useLocation, useNavigate, useSearchParams } from "react-router-dom";
import { useAccount } from "../account/account-session";
import { PackImageReviewBar } from "../ai/ai-redesign-ui";
import { useActiveMarket } from "../market/active-market";
import { ReturnToLibrary } from "../workflow";
import { errorMessageOr } from "../shared/requests/error-message";
import { PageHeader } from "../shared/page/page-header";
import { ErrorState, LoadingState } from "../shared/page/state-view";
import { useGuardedOperation } from "../shared/requests/use-guarded-operation";
import { useLostAnswers } from "../shared/requests/use-lost-answers";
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
  // Another market or product gets another key, so React builds the page anew. The chosen SKC,
  // open dialogs and edits of the former product can't carry over.
  return <PackPage key={`${activeMarket}|${productId}`} productId={productId} />;
}

/**
 * The two copy editors are opened through editCopy, which reads the pack first; publishing opens
 * directly.
 */
type PageDialog = "copy" | "market-copy" | "publish";

function PackPage({ productId }: { productId: string }) {
  const { message } = App.useApp();
  const location = useLocation();
  const navigate = useNavigate();
  const { session } = useAccount();
  const { activeMarket } = useActiveMarket();
  const product = useProductPacks(productId);
  const { pack, applyPack } = product;
  const { running: copyRunning, refresh } = useCopyTasks(product);
  const skuEditor = useSkuEditor(pack, applyPack);
  // Separate guards, so that opening a copy editor doesn't show the publish button as loading.
  const publishing = useGuardedOperation();
  const opening = useGuardedOperation();
  const [chosenSkc, chooseSkc] = useState("");
  // A single value rather than one flag for each dialog, so two of them can't be open together.
  const [dialog, setDialog] = useState<PageDialog>();
  const closeDialog = () => setDialog(undefined);

  /** After an add-on has changed the pack, or has ordered a change. */
  const followChange = async () => {
    // Callers start this without waiting for it, so a failure is logged here instead of becoming
    // an unhandled rejection. The page keeps the pack it had.
    try {
      await refresh();
    } catch (error) {
      console.error("The changed pack could not be read again", error);
    }
  };
  // A change whose answer never arrived may still have been carried out; reading the pack again
  // shows what became of it.
  useLostAnswers(followChange);
  /** An editor opened on an older text would save it over the newer one. */
  const editCopy = (editor: PageDialog) =>
    opening.run(async () => {
      try {
        // A truthy result means that the copy is being written, and then no editor opens.
        // Otherwise the editor opens on the pack just read, unless another dialog was opened
        // during the wait: that one stays.
        if (await refresh()) message.info("文案正在生成，完成后再修改");
        else setDialog((open) => open ?? editor);
      } catch (error) {
        // Without a successful read the editor stays closed, since its text might be out of date.
        message.error(errorMessageOr(error, "素材包文案读取失败，请重试"));
      }
    });

  // Kept until the pack or the choice changes, so other updates of the page don't work out the
  // groups and slots again.
  const selection = useMemo(() => scopeSelection(pack, chosenSkc), [pack, chosenSkc]);
  const actions = useSlotActions({ pack, scopeKey: selection.scope?.key, applyPack });
  // Without a pack nothing counts as being generated; the publish button checks for the pack
  // separately.
  const generating = pack?.images.some(isGenerating) ?? false;
  // Dragging is blocked while anything else is changing the pack, as two changes at once could
  // overwrite each other. The identity key combines user and market, for example "u|US".
  const drag = useImageDrag({
    pack,
    scopeKey: selection.scope?.key ?? "",
    identityKey: `${session?.user?.id ?? ""}|${activeMarket}`,
    blocked: copyRunning || generating || actions.busy || skuEditor.busy || publishing.busy,
    onChanged: applyPack,
  });

  // Shared by the early return and the full page, so the way back to the library remains even when
  // loading fails.
  const header = (
    <PageHeader title="采集素材包生成" actions={<ReturnToLibrary location={location} navigate={navigate} />} />
  );
  // Applies until the first load has succeeded. A later reload keeps the page and covers it with
  // the spinner, and a page without a product id passes straight on. React needs the same hooks on
  // each render, so they all have to stay above this return.
  if (productId && !product.loadCount) {
    return (
      <>
        {header}
        {product.loading ? (
          <LoadingState text="正在读取商品与素材包…" />
        ) : (
          <ErrorState message="商品或采集素材包暂时无法读取，请稍后重试。" onRetry={product.reload} />
        )}
      </>
    );
  }

  // The SKU editor is tied to its own editing state rather than to the page's pack, because it
  // holds the pack it was opened on. Publishing counts at least one SKC, even for a pack without
  // groups.
  return (
    <ImageDragBoundary drag={drag}>
      {header}
      <PackImageReviewBar pack={pack} onChanged={() => void followChange()} />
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
            openingCopy={opening.busy}
            actions={actions}
            drag={drag}
            onChanged={followChange}
            onEditCopy={() => void editCopy("copy")}
            onEditMarketCopy={() => void editCopy("market-copy")}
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
          refusal={skuEditor.refusal}
          onSave={(rows) => void skuEditor.save(rows)}
          onClose={skuEditor.close}
        />
      )}
    </ImageDragBoundary>
  );
}
