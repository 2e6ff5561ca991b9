/*
 * Asks the seller before deleting one product or all ticked ones, then reports what became of
 * them. Both flows go through the same deletion object, which lives as long as the component and
 * is disposed when the component unmounts. After a removal they close the drawer if it shows a
 * removed product, reload the list and tell that the tags may have changed. An error that says the
 * screen was left ends a flow without any message.
 */
import { App } from "antd";
import { useCallback, useEffect, useState } from "react";
import type { Product } from "../../../contracts/core/products";
import { deleteProduct, getProduct } from "../../core-api/products";
import { confirmWith } from "../../shared/page/confirm-with";
import { errorMessageOr } from "../../shared/requests/error-message";
import { someNames } from "../../shared/some-names";
import { tellTagsUpdated } from "../catalog/tags-updated";
import { isRemovableProduct } from "../product-records";
import type { LibraryList } from "../use-library-list";
import { createProductDeletion, ProductDeletionError } from "./product-deletion";

const DELETED_ALONG = "商品、参考图、关联采集素材包、生成任务和导出记录。本操作不可恢复。";

/** The screen that asked has gone: what follows is not its concern any more. */
const isFromLeftScreen = (error: unknown) => error instanceof ProductDeletionError && error.code === "delete_scope_changed";

type List = Pick<LibraryList, "items" | "tickedIds" | "load" | "setOpenProduct" | "setTickedIds">;

/** Deleting one product, or all ticked ones. */
export function useDeleteFlows({ items, tickedIds, load, setOpenProduct, setTickedIds }: List) {
  const { message, modal } = App.useApp();
  const [deleting, setDeleting] = useState(false);
  // Built once in the state initializer, so the map of running deletions survives re-rendering.
  const [deletion] = useState(() => createProductDeletion({ remove: deleteProduct, read: getProduct }));
  useEffect(() => {
    // React may run the cleanup and then the effect again on the same instance, as Strict Mode
    // does in development; without this call each later deletion would fail as out of scope.
    deletion.activate();
    return () => deletion.dispose();
  }, [deletion]);

  const askAndDelete = useCallback(
    (title: string, products: readonly Product[], content: string, okText: string, onOk: () => Promise<void>) =>
      confirmWith(modal, { title, subject: someNames(products.map((product) => product.title)), content, okText, cancelText: "取消", okButtonProps: { danger: true }, onOk }),
    [modal],
  );

  const deleteOne = useCallback(
    (product: Product) => {
      // Checked before the question is asked, so a product being published never gets as far as
      // the dialog.
      if (!isRemovableProduct(product)) {
        message.warning("发布中的商品不允许删除");
        return;
      }
      askAndDelete("删除商品", [product], `会删除该${DELETED_ALONG}`, "删除", async () => {
        try {
          const outcome = await deletion.remove(product.id);
          if (outcome.cleanupConfirmed) message.success("商品已删除");
          else message.warning(outcome.message);
        } catch (error) {
          if (isFromLeftScreen(error)) return;
          message.error(errorMessageOr(error, "商品删除失败"));
          throw error; // Keeps the question open for another try.
        }
        // Looks at the product open now, not at the one open when the question was asked: another
        // product opened meanwhile stays open.
        setOpenProduct((open) => (open?.id === product.id ? null : open));
        void load();
        tellTagsUpdated();
      });
    },
    [askAndDelete, deletion, load, message, setOpenProduct],
  );

  const deleteTicked = () => {
    // Ticked products that may not be removed drop out here, so with three ticked and one being
    // published the dialog speaks of two.
    const products = items.filter((product) => tickedIds.includes(product.id) && isRemovableProduct(product));
    if (!products.length) {
      message.warning(tickedIds.length ? "发布中的商品不允许删除" : "请先选择要删除的商品");
      return;
    }
    askAndDelete(`批量删除 ${products.length} 个商品`, products, `会删除所选${DELETED_ALONG}`, "批量删除", async () => {
      setDeleting(true);
      // A refresh meanwhile would report them as lost ticks.
      setTickedIds([]);
      const failedIds: string[] = [];
      let unconfirmed = 0;
      let reason = "";
      // One after another, so a failure is noted and the next product still gets its turn.
      for (const { id } of products) {
        try {
          if (!(await deletion.remove(id)).cleanupConfirmed) unconfirmed += 1;
        } catch (error) {
          if (isFromLeftScreen(error)) return;
          failedIds.push(id);
          // Keeps the first reason; the message gives one reason for all failures.
          reason ||= errorMessageOr(error, "结果待核对");
        }
      }
      // Unconfirmed clean-ups count as removed, since their records are gone. With five products,
      // one failed and one unconfirmed, the message says 4 removed, 1 clean-up to check and 1 not
      // confirmed as deleted.
      const removed = products.length - failedIds.length;
      // What failed is ticked again, ready for another try.
      setTickedIds(failedIds);
      setOpenProduct((open) => (products.some(({ id }) => id === open?.id) && !failedIds.includes(open?.id ?? "") ? null : open));
      if (removed) {
        void load();
        tellTagsUpdated();
      }
      if (unconfirmed || failedIds.length) {
        const open = unconfirmed ? `，${unconfirmed} 个素材清理结果待核对` : "";
        const failed = failedIds.length ? `；${failedIds.length} 个未确认删除：${reason}` : "";
        message.warning(`已移除 ${removed} 个商品记录${open}${failed}`);
      } else {
        message.success(`已删除 ${removed} 个商品`);
      }
      setDeleting(false);
    });
  };

  return { deleting, deleteOne, deleteTicked };
}
