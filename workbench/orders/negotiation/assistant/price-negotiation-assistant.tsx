/*
 * Shows the dialog in which a batch of orders gets its new quotes or its rejection. The hook holds
 * the input and derives the preview; the dialog hands that one object to the rules and to each
 * order, and the mode decides which sections appear. Confirming calls prepare, which passes the
 * items to the parent. The parent then hides the dialog without unmounting it, so a return from
 * the plans finds the input intact.
 */
import { Checkbox, Input, type ModalProps } from "antd";
import { LONGEST_QUOTE_REASON } from "../../../../contracts/checks/quote";
import { LockedModal } from "../../../shared/page/locked-modal";
import { useUnsavedInput } from "../../../shared/page/unsaved-input";
import { LoadingState } from "../../../shared/page/state-view";
import { AssistantOrder } from "./negotiation-assistant-order";
import { AssistantRules } from "./negotiation-assistant-rules";
import { SkippedList } from "../submit/negotiation-records";
import { rowKey } from "../rules/price-negotiation-model";
import { useQuoteAssistant, type QuoteAssistantProps, type QuoteAssistantState } from "./use-quote-assistant";

/** Where the seller composes new quotes or rejections for a batch of orders, before anything is prepared. */
export function QuoteAssistant(props: QuoteAssistantProps) {
  // The rows must stay the same array between renders: the hook loads stored rules again when the
  // reference changes, and would then overwrite the targets.
  const { rows, mode, hidden, onClose } = props;
  const assistant = useQuoteAssistant(props);
  // Its dialog asks only while it is in sight, not behind the plans made from it.
  useUnsavedInput(() => assistant.edited);
  // The preview is worked out anew on each render, so its counts and reasons follow the seller's
  // typing without a separate step.
  const { loading, busy, preview } = assistant;
  // Rules, the preview and the reason belong to a requote alone. A rejection shows the orders with
  // their bases and a warning, and its confirming button is marked as dangerous.
  const isRequote = mode === "requote";
  // Loading counts as well as a running operation, since the rules being read will replace what
  // the inputs show.
  const isHeld = busy || loading;
  // Keyed by rowKey, so each order finds its own reason. The reasons are withheld while loading:
  // no quotes exist at that point, and orders would seem to be skipped for want of them.
  const skipReasons = new Map(preview.skipped.map((order) => [rowKey(order), order.reason]));

  return (
    <LockedModal
      open={!hidden}
      width={1080}
      className="order-dialog"
      title={isRequote ? "批量重报价 · 按原采集价计算" : "批量拒绝 · 放弃上新预览"}
      busy={isHeld}
      hasChanges={() => assistant.edited}
      onCancel={onClose}
      cancelText="返回列表"
      okText={isRequote ? "核对目标报价" : "核对拒绝清单"}
      okButtonProps={{ danger: !isRequote, disabled: !assistant.canPrepare }}
      onOk={() => void assistant.prepare()}
      footer={withMessages(assistant)}
    >
      <div className="negotiation-assistant">
        {isRequote ? (
          <p className="order-hint">
            目标报价 = 原采集规格价按规则计算，再与平台建议价取较低值。超出建议价自动按建议价填写，低于建议价保留计算金额。
          </p>
        ) : (
          <p className="negotiation-danger-note">
            拒绝以整张议价单为单位，会同时放弃该单全部规格上新。部分规格低于采购价时，请同时核对其他规格。
          </p>
        )}
        {isRequote && <AssistantRules assistant={assistant} />}
        {loading ? (
          <LoadingState text="正在读取各店铺上次使用的规则…" />
        ) : (
          isRequote && (
            <div>
              <p>
                本批可处理 {preview.items.length} 单，跳过 {preview.skipped.length} 单。缺少任一规格来源价会跳过整单，其他商品继续。
              </p>
              <SkippedList skipped={preview.skipped} />
            </div>
          )
        )}
        {rows.map((row) => (
          <AssistantOrder
            key={rowKey(row)}
            row={row}
            isRequote={isRequote}
            skipReason={loading ? undefined : skipReasons.get(rowKey(row))}
            assistant={assistant}
          />
        ))}
        {isRequote && (
          <label className="negotiation-reason">
            <span>统一重报价理由（可选）</span>
            <Input.TextArea
              aria-label="批量重报价理由"
              maxLength={LONGEST_QUOTE_REASON}
              rows={2}
              disabled={isHeld}
              value={assistant.reason}
              onChange={(event) => assistant.changeReason(event.target.value)}
            />
          </label>
        )}
        <p className="order-hint">
          原采集价是采集时的历史价格。采购基准可人工修改；采集时间未核实时请核对。不同币种不自动换算，价差不代表利润。
        </p>
        <Checkbox
          aria-label={isRequote ? "确认目标金额与采购基准" : "确认整单放弃上新"}
          disabled={isHeld}
          checked={assistant.acknowledged}
          onChange={(event) => assistant.setAcknowledged(event.target.checked)}
        >
          {isRequote
            ? "我已核对各规格采购基准、平台建议价和目标金额，按以上金额重新报价。"
            : `我已核对 ${rows.length} 张议价单及全部规格，确认要放弃这些商品上新。`}
        </Checkbox>
      </div>
    </LockedModal>
  );
}

/** Beside the buttons, so that the answer to a click is in sight however long the list of orders is. */
const withMessages =
  ({ error, notice }: QuoteAssistantState): NonNullable<ModalProps["footer"]> =>
  (buttons) => (
    <div className="negotiation-assistant-footer">
      <div className="negotiation-assistant-messages">
        {error && <p className="order-problem" role="alert">{error}</p>}
        {notice && <p className="order-notice" role="status">{notice}</p>}
      </div>
      {buttons}
    </div>
  );
