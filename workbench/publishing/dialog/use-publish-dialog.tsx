/*
 * Controls the publish dialog of a product list, from opening to the accepted batch. Opening
 * stores the products under a new number and shows the dialog; its options then go through a
 * guarded operation that remembers the normal threshold, enqueues the batch and closes the dialog.
 * Failures are reported without closing it, so the entries remain for another try.
 */
import { App } from "antd";
import { useState, type ReactNode } from "react";
import type { Product } from "../../../contracts/core/products";
import type { PublicationBatchOptions } from "../../../contracts/core/publication";
import { errorMessageOr } from "../../shared/requests/error-message";
import { someNames } from "../../shared/some-names";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { saveNormalMinimumStock } from "./normal-publish-inventory";
import { enqueuePublicationBatch } from "../background/publication-submission";
import { PublishDialog } from "./publish-dialog";

type ChosenProduct = Pick<Product, "id" | "title">;

interface Opening {
  /**
   * Serves as the dialog's React key: a new number mounts a fresh dialog, with its own form and
   * its own read of stores and defaults.
   */
  number: number;
  products: readonly ChosenProduct[];
  /** Opened for the ticked rows, not for a single one. */
  batch: boolean;
}

interface PublishDialogControl {
  openPublishDialog(products: readonly ChosenProduct[], batch?: boolean): void;
  /** True while the ticked rows are being submitted. */
  submittingBatch: boolean;
  /** To be rendered anywhere in the screen. */
  dialog: ReactNode;
}

/** The publish dialog of a product list. `onBatchAccepted` follows a submission of ticked rows. */
export function usePublishDialog({ onBatchAccepted }: { onBatchAccepted: () => void }): PublishDialogControl {
  const { message } = App.useApp();
  const { busy, run } = useGuardedOperation();
  const [opening, setOpening] = useState<Opening>();
  // Kept apart from `opening`, so that closing only hides the dialog and its products stay at
  // hand.
  const [open, setOpen] = useState(false);

  const openPublishDialog = (products: readonly ChosenProduct[], batch = false) => {
    if (!products.length) {
      message.warning(batch ? "请先选择要发布的商品" : "请选择商品");
      return;
    }
    // The updater form counts on from the latest state: the first opening gets 1, the next 2, even
    // for the same products.
    setOpening((earlier) => ({ number: (earlier?.number ?? 0) + 1, products, batch }));
    setOpen(true);
  };

  const submitPublishDialog = (options: PublicationBatchOptions) =>
    run(async () => {
      try {
        // In normal mode `minimum_source_stock` holds the normal threshold. It is saved before the
        // batch is enqueued, so a failed save lands in the catch and nothing is submitted. The
        // opportunity threshold is not remembered.
        if (options.mode === "normal") await saveNormalMinimumStock(options.minimum_source_stock);
        const { total } = await enqueuePublicationBatch(options);
        setOpen(false);
        // Reached only after the batch was accepted, so the list isn't told of a submission that
        // failed.
        if (opening?.batch) onBatchAccepted();
        message.success(`已接收 ${total} 个组合，正在后台准备；可在“后台发布批次”查看，不代表平台成功`);
      } catch (error) {
        // The fallback speaks of an unconfirmed result because an error here doesn't prove that
        // the batch was not accepted.
        message.error(errorMessageOr(error, "批次接收结果未确认，请用相同选项核对原批次"));
      }
    });

  // `submittingBatch` needs both conditions, since `busy` is also true while a single product is
  // submitted. `dialog` stays undefined until the first opening.
  return {
    openPublishDialog,
    submittingBatch: busy && opening?.batch === true,
    dialog: opening && (
      <PublishDialog
        key={opening.number}
        open={open}
        productIds={opening.products.map((product) => product.id)}
        subject={someNames(opening.products.map((product) => product.title))}
        batch={opening.batch}
        submitting={busy}
        onSubmit={submitPublishDialog}
        onClose={() => setOpen(false)}
      />
    ),
  };
}
