/*
 * Adds typed tags to the ticked products and hosts `TagManager` for removing and deleting them.
 * The dialog owns the tag list, the single running action and its error, and shares them with the
 * manager. Adding, removing and deleting all end in `afterChange`, which brings the cloud sync,
 * the page, the filter and the dialog's own list up to date.
 */
import { App, Input } from "antd";
import { useCallback, useEffect, useMemo, useState } from "react";
import type { CatalogTag, Product } from "../../../contracts/core/products";
import { addCatalogTags, announceCatalogChange, listCatalogTags } from "./catalog-api";
import { bringIntoView } from "../../shared/document/bring-into-view";
import { errorMessageOr } from "../../shared/requests/error-message";
import { LockedModal } from "../../shared/page/locked-modal";
import { splitList } from "../../shared/fields/split-list";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { pasteSeparated } from "../../shared/fields/typed-fields";
import { TagManager } from "./tag-manager";
import { tellTagsUpdated } from "./tags-updated";
import { useDialogAction } from "./use-dialog-action";

/**
 * Also the source of the props of the bulk actions and the phrase dialog, so a field added here
 * reaches `CatalogBulkActions` too.
 */
export interface CatalogDialogProps {
  productIds: readonly string[];
  rows: readonly Product[];
  targetMarket: string;
  onChanged: () => void | Promise<void>;
  onClose: () => void;
}

export function TagsDialog({ productIds, rows, targetMarket, onChanged, onClose }: CatalogDialogProps) {
  const { message } = App.useApp();
  const { busy, error, setError, act } = useDialogAction();
  const [text, setText] = useState("");
  // Undefined until the first list arrives, so the manager does not claim that the market has no
  // tags while it is still loading.
  const [tags, setTags] = useState<CatalogTag[]>();
  /** A ticked product can leave the list while the dialog is open. */
  const [foundRows] = useState(rows);
  // A later entry replaces an earlier one with the same id, so fresh rows win. Found A and B with
  // current B and C give A, the current B, and C.
  const products = useMemo(() => [...new Map([...foundRows, ...rows].map((product) => [product.id, product])).values()], [foundRows, rows]);

  // Changes with the market only, which makes the effect below load again for another market.
  const loadTags = useCallback(() => listCatalogTags(targetMarket).then(({ items }) => setTags(items)), [targetMarket]);
  useEffect(() => {
    loadTags().catch((failure: unknown) => setError(errorMessageOr(failure, "数据读取失败")));
  }, [loadTags, setError]);

  useLostAnswers(() => loadTags().catch(() => {})); // The list as it was stays.

  // Runs after the service has made the change. Memoized because `TagManager` receives it and
  // would otherwise be drawn at each keystroke.
  const afterChange = useCallback(async () => {
    await announceCatalogChange();
    // Awaited before the tags are announced, so the page has its refreshed products when the
    // filter starts to reload.
    await onChanged();
    // Starts the filter's reload without waiting for it.
    tellTagsUpdated();
    // The change itself is done.
    await loadTags().catch(() => setError("标签已更新，但标签列表读取失败，请重新打开查看"));
  }, [onChanged, loadTags, setError]);

  const add = () =>
    act("添加标签失败", async () => {
      const wanted = splitList(text);
      // Text such as ";;" gets past the button's check but holds no tag. Throwing hands the case
      // to `act`, which shows it like any other failure.
      if (!wanted.length) throw new Error("请输入标签");
      const { changed_products } = await addCatalogTags(productIds, wanted);
      message.success(`已给 ${changed_products} 个商品添加标签`);
      // Cleared only after success, so a failed request leaves the typed tags for another try.
      setText("");
      await afterChange();
    });

  return (
    <LockedModal
      open
      className="catalog-management-modal"
      title="商品标签管理"
      width={720}
      okText="添加到勾选商品"
      okButtonProps={{ disabled: busy || !productIds.length || !text.trim() }}
      cancelText="关闭"
      busy={busy}
      hasChanges={() => text.trim() !== ""}
      onOk={add}
      onCancel={onClose}
    >
      <p>{`已勾选 ${productIds.length} 个商品。可以新增标签、从勾选商品移除，或删除当前站点的整个标签。`}</p>
      <label className="catalog-management-field">
        <span>新增标签（可用逗号分隔多个）</span>
        <Input
          autoFocus
          maxLength={500}
          value={text}
          disabled={busy || !productIds.length}
          placeholder={productIds.length ? "例如：新品, 待审核, 夏季" : "请先勾选商品后添加"}
          onPaste={pasteSeparated}
          onChange={(event) => setText(event.target.value)}
        />
      </label>
      <TagManager {...{ tags, productIds, products, targetMarket, busy, act, afterChange }} />
      {error && (
        <p key={error} ref={bringIntoView} role="alert" className="catalog-management-error">
          {error}
        </p>
      )}
    </LockedModal>
  );
}
