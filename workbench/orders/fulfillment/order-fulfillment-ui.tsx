/*
 * Shows the fulfillment dialog of one order and wires its parts to useFulfillment, which holds the
 * state and does the requests. Until options arrive, the body stays empty and the footer alone
 * reports progress, errors and the refresh button. After that, the view decides whether the
 * shipping sections appear, while the label section and the history stay in both views. A preview
 * leads to a plan, which goes to FulfillmentConfirm; confirming executes it, cancelling drops it.
 */
import { Button, Segmented } from "antd";
import { useEffect, useRef } from "react";
import type { OrderRecord } from "../../../contracts/core/orders";
import { LockedModal } from "../../shared/page/locked-modal";
import { FulfillmentConfirm } from "./fulfillment-confirm";
import { FulfillmentHistory } from "./fulfillment-history";
import { ShippingSections } from "./fulfillment-sections";
import { OfficialOrderLabel } from "./official-order-label";
import type { FulfillmentFocus } from "../shared/order-actions";
import { noticeText } from "../shared/page-messages";
import { marketOf } from "../shared/order-records";
import { useFulfillment } from "./use-fulfillment";
import "./order-fulfillment.css";

export { OrderReviewBatchButton } from "./order-review-batch";

/**
 * Keyed by the hook's view, so the title follows the switch in the header and not the focus the
 * dialog was opened with.
 */
const TITLES = { shipping: "SHEIN 发货管理", label: "SHEIN 官方面单" };

interface Props {
  order: OrderRecord;
  /**
   * Picks the first view and also the section that is scrolled to once the order has loaded.
   */
  focus?: FulfillmentFocus;
  onUpdated: () => void;
  onClosed: () => void;
}

/** The dialog that ships one order. It is open from the start; its host takes it away when it closes. */
export function OrderFulfillmentButton({ order, focus = "shipping", onUpdated, onClosed }: Props) {
  // Any focus other than "label" starts in the shipping view; "address", for example, is a section
  // there and not a view.
  const fulfillment = useFulfillment({ order, initialView: focus === "label" ? "label" : "shipping", onUpdated });
  const { view, options, busy, error, notice, labels, packageNos } = fulfillment;
  // Limits the search for a section to this dialog, as the same data-section name may occur
  // elsewhere on the page.
  const content = useRef<HTMLDivElement>(null);

  // A boolean, so that a refresh which swaps one options object for another doesn't run the effect
  // again and pull the seller's scroll position back.
  const isLoaded = options !== undefined;
  useEffect(() => {
    if (!isLoaded) return undefined;
    // Waits for the next frame so that the sections just rendered can be laid out first. If no
    // section bears the name, nothing scrolls, and "nearest" leaves a section alone that is
    // already in view.
    const frame = requestAnimationFrame(() =>
      content.current?.querySelector(`[data-section="${focus}"]`)?.scrollIntoView({ block: "nearest" }),
    );
    // Drops a frame still pending when the dialog goes away or the focus changes.
    return () => cancelAnimationFrame(frame);
  }, [isLoaded, focus]);

  // The same error goes to the footer and to the confirmation, so it can be read whichever of them
  // is in front. A notice that is a plain string gets the normal style; an object is styled as a
  // warning.
  return (
    <LockedModal
      open
      width={820}
      title={TITLES[view]}
      className="order-dialog"
      busy={busy}
      hasChanges={fulfillment.hasInput}
      cancelText="关闭"
      onCancel={onClosed}
      footer={(_, { CancelBtn }) => (
        <div className="fulfillment-footer">
          <div className="fulfillment-messages">
            {busy && <p role="status">正在处理，请稍候…</p>}
            {error && (
              <p className="order-problem" role="alert">
                {error}
              </p>
            )}
            {notice && (
              <p className={typeof notice === "string" ? "order-notice" : "order-notice is-warning"} role="status">
                {noticeText(notice)}
              </p>
            )}
          </div>
          <Button disabled={busy} onClick={() => void fulfillment.refresh()}>
            刷新平台信息
          </Button>
          <CancelBtn />
        </div>
      )}
    >
      <div ref={content} className="fulfillment" aria-busy={busy}>
        {options && (
          <>
            <header className="order-detail-heading">
              <div>
                <h3>{options.order.order_no}</h3>
                <span className="order-hint">
                  {options.order.store_name || "—"} · {marketOf(options.order)} · {options.capabilities.mode}
                </span>
              </div>
              <Segmented
                aria-label="发货管理功能"
                value={view}
                disabled={busy}
                options={[
                  { value: "shipping", label: "发货管理" },
                  { value: "label", label: "官方面单" },
                ]}
                onChange={fulfillment.show}
              />
            </header>
            {view === "shipping" && <ShippingSections options={options} fulfillment={fulfillment} />}
            <OfficialOrderLabel
              info={options}
              busy={busy}
              labels={labels.files}
              receivedAt={labels.receivedAt}
              selected={packageNos}
              onSelection={fulfillment.choosePackages}
              onPreview={() => void fulfillment.preview("label")}
            />
            <FulfillmentHistory history={options.history ?? []} busy={busy} onCheck={(id) => void fulfillment.check(id)} />
          </>
        )}
      </div>
      <FulfillmentConfirm
        plan={fulfillment.plan}
        busy={busy}
        error={error}
        onCancel={fulfillment.dropPlan}
        onConfirm={() => void fulfillment.execute()}
      />
    </LockedModal>
  );
}
