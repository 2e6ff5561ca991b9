/*
 * Edits the image groups of one product in a working copy that is kept apart from the loaded
 * detail. Rows and the add bar change only `working`, which is keyed by `scopeKey`; comparing it
 * with the detail tells whether there is anything to save. Saving checks the groups and sends them
 * all in one edit. Stopping the sale of an SKC and removing heat images are separate ways out that
 * leave the working copy unsaved, so both warn when there are changes. `adding` is shared with the
 * add bar, so a running addition also holds back saving.
 */
import { App, Button, Skeleton, Spin } from "antd";
import { useEffect, useState } from "react";
import type { StoreImageScope, StoreProductDetail, StoreProductSummary } from "../../../contracts/core/store-products";
import { isAbortedRequest } from "../../core-api/client";
import { disableStoreProductSkc, editStoreProduct, getStoreProductDetail } from "../../core-api/store-products";
import { ConfirmAction } from "../../shared/page/confirm-action";
import { confirmWith } from "../../shared/page/confirm-with";
import { LockedModal } from "../../shared/page/locked-modal";
import { EmptyState } from "../../shared/page/state-view";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { ImageAddBar } from "./image-add-bar";
import { appendImage, buildImageGroupEdit, imageGroupFault, isSameImages, normaliseScopeImages, scopeKey, scopeName, type WorkingImages } from "./image-groups";
import { ImageScopeRow } from "./image-scope-row";
import { ProductHeading } from "./product-heading";
import "./store-product-image-layout.css";

interface Props {
  storeId: string;
  product: StoreProductSummary;
  language: string;
  /**
   * Keep its identity stable between renders: the loading effect depends on it, and a new function
   * each time would load again and overwrite the pictures being edited.
   */
  onClose: () => void;
  /**
   * Runs once a request to SHEIN has settled, failed or not, and also when the removal of heat
   * images finishes.
   */
  onSent: () => void;
  /** Hands the product over to the removal of its heat images; absent where there is none. */
  onCleanUp?: (onFinish: () => void) => void;
}

/** The pictures of a listed product, colour by colour. Nothing reaches SHEIN before the seller saves. */
export function ImageGroupEditor({ storeId, product, language, onClose, onSent, onCleanUp }: Props) {
  const { message, modal } = App.useApp();
  const spu = product.spu_name;
  const [detail, setDetail] = useState<StoreProductDetail>();
  // Images per group as the seller has them now; empty until the detail has arrived.
  const [working, setWorking] = useState<WorkingImages>({});
  const [link, setLink] = useState("");
  // Key of the group being edited. While it is "" no group matches, so the add bar has no target
  // and saving is disabled.
  const [activeKey, setActiveKey] = useState("");
  const [saving, setSaving] = useState(false);
  // The SKC whose stop of sale is awaiting confirmation; undefined keeps that dialog away.
  const [stopping, setStopping] = useState<StoreImageScope>();
  const adding = useGuardedOperation();

  // A change of store, product or language cancels the running request and starts afresh,
  // replacing the working copy with the newly loaded images.
  useEffect(() => {
    const cancellation = new AbortController();
    getStoreProductDetail(storeId, spu, language, cancellation.signal).then(
      (answer) => {
        const [first] = answer.image_scopes;
        setDetail(answer);
        setWorking(normaliseScopeImages(answer.image_scopes));
        // The first group starts out active; a product without groups leaves the key empty.
        setActiveKey(first ? scopeKey(first) : "");
      },
      (error: unknown) => {
        // The cleanup below causes this rejection itself, so it must neither show an error nor
        // close the editor.
        if (isAbortedRequest(error)) return;
        message.error(errorMessageOr(error, "SHEIN 商品详情加载失败"));
        onClose();
      },
    );
    return () => cancellation.abort();
  }, [storeId, spu, language, message, onClose]);

  // The pictures being edited stay, and are compared with what the product has then.
  useLostAnswers(() => getStoreProductDetail(storeId, spu, language).then(setDetail, () => {}));

  const scopes = detail?.image_scopes ?? [];
  const active = scopes.find((scope) => scopeKey(scope) === activeKey);
  // Both sides are normalised alike, so a type corrected on loading does not count as an edit.
  // Before the detail arrives both are empty and therefore equal.
  const isEdited = !isSameImages(working, normaliseScopeImages(scopes));
  // Given to the removal of heat images as its `onFinish`, which closes this editor and then
  // reports that something was sent.
  const finish = () => {
    onClose();
    onSent();
  };

  const save = async () => {
    if (!detail || !scopes.length) return;
    // An address left in the field belongs to no group yet and would be lost when the editor
    // closes.
    if (link.trim()) return void message.warning("粘贴的图片链接还没有加入图片组，请先新增或清空");
    // Looks at every group, since all of them are sent, whereas the save button only tests the
    // active one for being empty.
    const fault = imageGroupFault(scopes, working);
    if (fault) return void message.warning(fault);
    if (!isEdited) return void message.info("商品图片未发生变化");
    setSaving(true);
    try {
      // `finally` calls `onSent` after a failure as well, and before the message is shown or the
      // editor closes. The error still reaches the catch below.
      await editStoreProduct(storeId, spu, buildImageGroupEdit(detail, working)).finally(onSent);
      message.success(scopes.length > 1 ? `${scopes.length} 个图片组的修改已一次性提交 SHEIN 审核` : "商品图片修改已提交 SHEIN 审核");
      onClose();
    } catch (error) {
      message.error(errorMessageOr(error, "SHEIN 商品编辑失败"));
      // Unlocks the editor for another try with the working copy intact. Success needs no reset
      // because the editor closes.
      setSaving(false);
    }
  };

  // Counts more than edited groups: an image still being added and an address typed but not added
  // would be lost too.
  const hasChanges = () => isEdited || adding.busy || link.trim() !== "";
  // With nothing to lose the product is handed over at once; otherwise the seller first agrees to
  // drop the changes.
  const cleanUp = () => {
    if (!hasChanges()) return onCleanUp?.(finish);
    confirmWith(modal, {
      title: "放弃未保存的图片修改？",
      content: "删除核价图单独提交，刚才新增、移动或删除的图片不会一起保存。如需保留，请先保存。",
      okText: "放弃修改并继续",
      okButtonProps: { danger: true },
      cancelText: "继续编辑",
      onOk: () => onCleanUp?.(finish),
    });
  };

  // The removal of heat images needs at least one SKC group, so its button is disabled for a
  // product with only an SPU group and while the detail loads.
  return (
    <>
      <LockedModal
        open
        width={1440}
        className="shein-product-image-modal"
        title="编辑商品图片"
        busy={saving}
        hasChanges={hasChanges}
        cancelText="取消"
        onCancel={onClose}
        footer={(_, { CancelBtn }) => (
          <>
            <CancelBtn />
            {onCleanUp && (
              <Button danger loading={saving} disabled={!scopes.some(({ scope_type }) => scope_type === "skc")} onClick={cleanUp}>
                删除核价图并保存
              </Button>
            )}
            <Button type="primary" loading={saving} disabled={adding.busy || !working[activeKey]?.length} onClick={() => void save()}>
              保存
            </Button>
          </>
        )}
      >
        {detail ? (
          <div className="shein-product-image-editor">
            <ProductHeading product={product} detail={detail}>　类目 ID：{detail.category_id || "-"}</ProductHeading>
            {scopes.length ? (
              <>
                <p className="shein-product-image-editor-hint">点击颜色行选择要编辑的图片组；前移、后移和删除仅作用于当前颜色。</p>
                <div className="shein-product-image-scope-table">
                  <div className="shein-product-image-scope-header">
                    <span>颜色 / 图片范围</span>
                    <span>商品图片</span>
                  </div>
                  {scopes.map((scope) => {
                    // Serves as React key, as index into `working` and as the value that marks the
                    // active row, so all three must keep using `scopeKey`. Changes are applied to
                    // the latest state, which keeps an image added to another group in the
                    // meantime.
                    const key = scopeKey(scope);
                    return (
                      <ImageScopeRow
                        key={key}
                        scope={scope}
                        images={working[key] ?? []}
                        review={detail.latest_review}
                        isActive={key === activeKey}
                        isLocked={saving || adding.busy}
                        isSaving={saving}
                        onActivate={() => setActiveKey(key)}
                        onChange={(images) => setWorking((known) => ({ ...known, [key]: images }))}
                        onStopSale={() => setStopping(scope)}
                      />
                    );
                  })}
                </div>
                <ImageAddBar
                  storeId={storeId}
                  scope={active}
                  link={link}
                  onLink={setLink}
                  disabled={saving}
                  adding={adding}
                  onAdded={(scope, image) =>
                    setWorking((known) => ({ ...known, [scopeKey(scope)]: appendImage(known[scopeKey(scope)] ?? [], image) }))
                  }
                />
              </>
            ) : (
              <EmptyState title="没有图片组" text="SHEIN 未返回可编辑的 SPU/SKC 图片组，请确认商品已启用对应图片模式后刷新重试。" />
            )}
          </div>
        ) : (
          <ImagesLoading />
        )}
      </LockedModal>
      {stopping && (
        <ConfirmAction
          title={`删除 SKC：${scopeName(stopping)}`}
          confirm="确认停售"
          failure="SKC 停售失败"
          action={async () => {
            // Sent straight away and without the working images, hence the warning in the dialog.
            // A failure skips the success message and the closing, and is passed on to
            // `ConfirmAction`.
            await disableStoreProductSkc(storeId, spu, stopping.scope_id, { confirm_live_edit: true }).finally(onSent);
            message.success("SKC 停售修改已提交 SHEIN 审核");
            onClose();
          }}
          onClose={() => setStopping(undefined)}
        >
          {hasChanges() && <p>尚未保存的图片修改不会保留。</p>}
          SHEIN OpenAPI 不支持物理删除已发布 SKC。继续后会把该 SKC 下全部 SKU 设置为停售；全托管商品会同时停采，平台历史记录仍会保留。
        </ConfirmAction>
      )}
    </>
  );
}

/**
 * Screen readers get the status text only; the three rows of six grey tiles are hidden from them.
 */
const ImagesLoading = () => (
  <div className="shein-product-image-loading">
    <div role="status">
      <Spin />
      <strong>正在读取商品图片</strong>
      <span className="muted-text">正在同步颜色、SKC 与图片信息，请稍候…</span>
    </div>
    <div aria-hidden="true">
      {["first", "second", "third"].map((row) => (
        <div key={row} className="shein-product-image-strip">
          {["a", "b", "c", "d", "e", "f"].map((tile) => (
            <Skeleton.Node key={tile} active style={{ width: 112, height: 112 }} />
          ))}
        </div>
      ))}
    </div>
  </div>
);
