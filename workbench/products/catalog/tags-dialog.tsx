import { App, Button, Input } from "antd";
import { useCallback, useEffect, useState } from "react";
import type { CatalogTag, Product } from "../../../contracts/core/products";
import { addCatalogTags, announceCatalogChange, deleteCatalogTag, listCatalogTags, removeCatalogTag } from "./catalog-api";
import { bringIntoView } from "../../shared/bring-into-view";
import { errorMessageOr } from "../../shared/error-message";
import { LockedModal } from "../../shared/page/locked-modal";
import { splitList } from "../../shared/split-list";
import { useLostAnswers } from "../../shared/use-lost-answers";
import { pasteSeparated } from "../../shared/typed-fields";
import { isSameTag } from "./same-tag";
import { tellTagsUpdated } from "./tags-updated";
import { useDialogAction } from "./use-dialog-action";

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
  const [tags, setTags] = useState<CatalogTag[]>();
  /** A ticked product can leave the list while the dialog is open. */
  const [foundRows] = useState(rows);

  const loadTags = useCallback(() => listCatalogTags(targetMarket).then(({ items }) => setTags(items)), [targetMarket]);
  useEffect(() => {
    loadTags().catch((failure: unknown) => setError(errorMessageOr(failure, "数据读取失败")));
  }, [loadTags, setError]);

  useLostAnswers(() => loadTags().catch(() => {})); // The list as it was stays.

  const afterChange = async () => {
    await announceCatalogChange();
    await onChanged();
    tellTagsUpdated();
    // The change itself is done.
    await loadTags().catch(() => setError("标签已更新，但标签列表读取失败，请重新打开查看"));
  };

  const add = () =>
    act("添加标签失败", async () => {
      const wanted = splitList(text);
      if (!wanted.length) throw new Error("请输入标签");
      const { changed_products } = await addCatalogTags(productIds, wanted);
      message.success(`已给 ${changed_products} 个商品添加标签`);
      setText("");
      await afterChange();
    });
  const removeFromTicked = (tag: string) =>
    act("移除标签失败", async () => {
      const { changed_products } = await removeCatalogTag(productIds, tag);
      message.success(`已从 ${changed_products} 个勾选商品移除“${tag}”`);
      await afterChange();
    });
  const deleteTag = (tag: string) => {
    if (!window.confirm(`确认删除当前站点标签“${tag}”？\n该标签会从当前站点所有商品清除，商品不会删除。`)) return;
    act("删除标签失败", async () => {
      const { changed_products } = await deleteCatalogTag(tag, targetMarket);
      message.success(`已从 ${changed_products} 个商品删除标签“${tag}”`);
      await afterChange();
    });
  };

  const ticked = productIds.flatMap((id) => [...rows, ...foundRows].find((product) => product.id === id) ?? []);
  const countTicked = (tag: string) => ticked.filter((product) => product.tags?.some((own) => isSameTag(own, tag))).length;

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
      <section className="catalog-tag-manager">
        <header>
          <strong>当前站点标签</strong>
          <small>删除标签不会删除商品</small>
        </header>
        {tags?.map(({ tag, count }) => {
          const among = countTicked(tag);
          return (
            <article key={tag} className="catalog-tag-manager-row">
              <span className="catalog-tag-chip" title={tag}>
                {tag}
              </span>
              <span className="muted-text">{`${count} 个商品${among ? ` · 已勾选 ${among}` : ""}`}</span>
              <Button size="small" disabled={busy || !among} onClick={() => removeFromTicked(tag)}>
                从勾选移除
              </Button>
              <Button size="small" danger disabled={busy} onClick={() => deleteTag(tag)}>
                删除当前站点标签
              </Button>
            </article>
          );
        })}
        {tags?.length === 0 && <p className="muted-text">当前站点暂无标签。勾选商品后可在上方创建。</p>}
      </section>
      {error && (
        <p key={error} ref={bringIntoView} role="alert" className="catalog-management-error">
          {error}
        </p>
      )}
    </LockedModal>
  );
}
