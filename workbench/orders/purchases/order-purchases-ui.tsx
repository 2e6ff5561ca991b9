/*
 * Edits the handwritten purchases of one order in a dialog and saves them as one list.
 * `PurchaseEditor` owns the entries; the source cards and the fieldsets keep no state and hand
 * changes back through callbacks, which end in `edit`. A save carries the version of the record as
 * last read. When a reread finds another version, the typed entries stay and the dialog shows what
 * the next save will replace.
 */
import { Button, Select } from "antd";
import { useState } from "react";
import { MOST_PURCHASES, purchaseFault } from "../../../contracts/checks/purchase-fault";
import type { OrderRecord, PurchaseEntry } from "../../../contracts/core/orders";
import { CodeField, DecimalField } from "../../shared/fields/typed-fields";
import { errorMessageOr } from "../../shared/requests/error-message";
import { bringIntoView } from "../../shared/document/bring-into-view";
import { LockedModal } from "../../shared/page/locked-modal";
import { changedRow, rowKey } from "../../shared/table/row-key";
import { saveOrderPurchases, saveToOrders } from "../shared/order-api";
import { Field } from "../shared/labelled-field";
import { procurementSuggestions, type ProcurementSuggestion } from "./order-procurement-source";
import { reference, subjectOf } from "../shared/order-records";
import { AMOUNT_LIMITS, cnyPreview, newPurchase, refusalText, samePurchases, withSource } from "./purchase-check";
import { purchaseStates } from "./purchase-states";
import "./order-purchases.css";

/**
 * Taken from the same labels that `purchaseText` uses, so the select and the warning name a state
 * alike.
 */
const STATES = Object.entries(purchaseStates).map(([value, label]) => ({ value, label }));

interface Props {
  order: OrderRecord;
  onClose: () => void;
  /**
   * Called after a save has gone through. The dialog does not close itself: it is open for as long
   * as it is rendered.
   */
  onSaved: () => void;
}

/** The purchases that the seller made for an order, written down by hand. */
export function PurchaseEditor({ order, onClose, onSaved }: Props) {
  // What the order brought along. `current` moves on with a reread, and a difference between the
  // two versions brings up the warning at the end of the dialog.
  const { purchases } = order;
  /** The record as last read: what a save replaces. */
  const [current, setCurrent] = useState(purchases);
  // An order without purchases starts with one blank entry. This is not yet a change, so saving
  // stays disabled until the seller edits something.
  const [entries, setEntries] = useState(() => (purchases?.entries.length ? purchases.entries : [newPurchase()]));
  // Not reset by any later edit: typing a value back to what it was still counts as a change.
  const [changed, setChanged] = useState(false);
  const [saving, setSaving] = useState(false);
  const [error, setError] = useState("");
  // The order list tells of a line that arrived empty.
  const items = order.items?.filter(Boolean) ?? [];
  const suggestions = procurementSuggestions({ items });
  // At the limit both ways to add are disabled, the button for a blank entry and the one that
  // takes over a source link.
  const isFull = entries.length >= MOST_PURCHASES;

  // Taking a link, typing, adding and removing all come through here, so none of them can miss the
  // `changed` flag that enables saving and is reported to the dialog as unsaved input.
  const edit = (next: PurchaseEntry[]) => {
    setEntries(next);
    setChanged(true);
  };

  const save = async () => {
    const fault = purchaseFault(entries, current?.entries ?? []);
    // An empty text means no fault, so this also clears the message of an earlier attempt.
    setError(fault);
    if (fault) return;
    setSaving(true);
    try {
      await saveToOrders({
        orders: [order],
        // An order without a record is sent as version 0. If the dialog opened at version 3 and a
        // reread brought 4, the next save sends 4, and the warning stays because 4 differs from 3.
        save: () => saveOrderPurchases({ ...reference(order), version: current?.version ?? 0, entries }),
        // Compares contents, not versions. A missing record counts as an empty list, which matters
        // when the seller saves after removing all entries.
        isSaved: (stored) => samePurchases(stored.purchases?.entries ?? [], entries),
        // Only the base of the next save moves; `entries` is left alone, so nothing that the
        // seller typed is lost.
        onReread: ([stored]) => setCurrent(stored?.purchases),
      });
      onSaved();
    } catch (cause) {
      setError(refusalText(errorMessageOr(cause, "采购记录保存失败，请重试")));
    } finally {
      setSaving(false);
    }
  };

  return (
    <LockedModal
      open
      width={860}
      title="手动采购记录"
      className="order-dialog"
      busy={saving}
      hasChanges={() => changed}
      mask={{ closable: false }}
      okText={saving ? "保存中…" : entries.length > 0 ? "保存采购记录" : "保存并清空采购记录"}
      okButtonProps={{ disabled: !changed }}
      cancelText="取消"
      onCancel={onClose}
      onOk={() => void save()}
    >
      <p className="question-subject">{subjectOf([order])}</p>
      <p className="order-hint">
        在本机登记采购，不会向供应商下单，也不会修改平台发货状态。金额填写每笔采购的总金额；留空表示未记录。
      </p>
      {suggestions.length > 0 ? (
        <section className="purchase-sources">
          <h3>已自动关联的原采集链接</h3>
          {suggestions.map((suggestion) => (
            <Source
              key={suggestion.key}
              suggestion={suggestion}
              disabled={saving || isFull}
              onTake={() => edit(withSource(entries, suggestion.source_url, suggestion.source_currency))}
            />
          ))}
        </section>
      ) : (
        <p className="order-hint">没有可确认的原采集链接；可同步发布历史，或手动填写核实后的货源链接。</p>
      )}
      {items.some((item) => item.upstream_source?.status === "conflict") && (
        <p className="order-problem">部分商品明细来源冲突，已停止自动推荐这些商品的采购链接，请先核对来源。</p>
      )}
      <p className="order-hint">
        关联的是原商品页面，不代表已选中原商品 SKU。请按订单规格核对颜色、尺码与库存后下单；带入链接不会自动标记已采购。
      </p>
      <p className="order-hint">采集参考价是来源商品单价，实际采购总额仍需按采购数量与付款记录填写。</p>

      {entries.map((entry, index) => (
        <PurchaseFields
          key={rowKey(entry)}
          number={index + 1}
          entry={entry}
          preview={cnyPreview(entry, purchases?.display_rates)}
          disabled={saving}
          onChange={(changes) => edit(entries.map((other) => (other === entry ? changedRow(entry, changes) : other)))}
          onRemove={() => edit(entries.filter((other) => other !== entry))}
        />
      ))}
      {entries.length === 0 && <p className="order-warning">保存后将清空此订单的采购记录。取消可保留原记录。</p>}
      <Button disabled={saving || isFull} onClick={() => edit([...entries, newPurchase()])}>
        添加一笔采购
      </Button>
      <p className="order-hint">一单最多 20 笔采购。不同币种分别汇总，采购状态由你手动维护。</p>
      {error && (
        <p className="dialog-problem" role="alert">
          {error}
        </p>
      )}
      {(current?.version ?? 0) !== (purchases?.version ?? 0) && (
        <div key={error} ref={bringIntoView} className="order-warning">
          此订单的采购记录在你填写期间已更新。你填写的内容仍保留；再次保存会用它替换以下现有记录：
          <ul className="purchase-current">
            {current?.entries.map((entry, index) => <li key={index}>{purchaseText(entry)}</li>)}
            {!current?.entries.length && <li>现在没有采购记录</li>}
          </ul>
        </div>
      )}
    </LockedModal>
  );
}

/**
 * Describes one stored purchase and leaves empty parts out. Amount 120 in CNY with purchase number
 * 77 and no status gives "CNY 120 · 采购单号 77", followed by the label of `planned`.
 */
const purchaseText = ({ amount, currency, purchase_no, tracking_no, status = "planned", source_url }: PurchaseEntry): string =>
  [amount && `${currency} ${amount}`, purchase_no && `采购单号 ${purchase_no}`, tracking_no && `物流单号 ${tracking_no}`, purchaseStates[status], source_url]
    .filter(Boolean)
    .join(" · ");

function priceText({ source_price, source_currency, source_price_cny }: ProcurementSuggestion): string {
  // A price of 0 is a saved price; a missing one or an empty text is not.
  if (!source_price && source_price !== 0) return "未保存";
  // USD 12.5 with a yuan price of 88 gives "USD 12.5（¥88）". Without a currency the text would
  // begin with a space, which `trim` removes.
  return `${source_currency ?? ""} ${source_price}${source_price_cny ? `（¥${source_price_cny}）` : "（¥待设置）"}`.trim();
}

interface SourceProps {
  suggestion: ProcurementSuggestion;
  disabled: boolean;
  /**
   * The editor passes on the link and its currency but not the reference price, which is for a
   * single piece while an entry records the total paid.
   */
  onTake: () => void;
}

function Source({ suggestion, disabled, onTake }: SourceProps) {
  // `quantity` is null when the count of a merged line is unknown; the card then asks for a check
  // and shows no partial sum.
  const { matched_code, title, source_label, order_spec, quantity, source_product_id, source_url } = suggestion;
  return (
    <div className="purchase-source">
      <div>
        <strong>{matched_code || title || "订单商品"}</strong> <span className="order-hint">{source_label}</span>
        <p>
          订单规格：{order_spec || "未返回，请核对"} · {quantity === null ? "数量待核对" : `${quantity} 件`}
        </p>
        <p>
          上家商品 ID：{source_product_id}　采集参考价：{priceText(suggestion)}
        </p>
      </div>
      <a className="order-link" href={source_url} target="_blank" rel="noreferrer">
        去采购（原链接）
      </a>
      <Button size="small" disabled={disabled} onClick={onTake}>
        带入货源链接
      </Button>
    </div>
  );
}

interface FieldsProps {
  /**
   * Counts from 1 and is part of each field's label, which tells the entries apart. It shifts when
   * an earlier entry is removed.
   */
  number: number;
  entry: PurchaseEntry;
  /**
   * May be empty. The amount field then gets an empty element as its suffix, so that the suffix
   * does not come and go while the seller types.
   */
  preview: string;
  disabled: boolean;
  /**
   * Carries just the changed fields. The editor finds the entry by identity and puts the row made
   * by `changedRow` in its place, so an entry must not be copied on the way here.
   */
  onChange: (changes: Partial<PurchaseEntry>) => void;
  onRemove: () => void;
}

/**
 * The members edited as plain text; the amount and the status have controls of their own.
 */
type TextName = "source_url" | "currency" | "purchase_no" | "tracking_no";

function PurchaseFields({ number, entry, preview, disabled, onChange, onRemove }: FieldsProps) {
  // Called as a function, not rendered as a component: a component defined here would be a new
  // type on each render, and its input would be mounted again and lose the focus.
  const input = (caption: string, name: TextName, maxLength: number, more: Pick<React.ComponentProps<typeof CodeField>, "inputMode" | "placeholder" | "title"> = {}) => (
    <Field caption={caption} className={`is-${name}`}>
      <CodeField
        aria-label={`${caption} ${number}`}
        maxLength={maxLength}
        value={entry[name]}
        disabled={disabled}
        onChange={(code) => onChange({ [name]: code })}
        {...more}
      />
    </Field>
  );
  return (
    <fieldset className="purchase-entry" disabled={disabled}>
      <legend>采购 {number}</legend>
      {input("货源链接", "source_url", 2000, { inputMode: "url", placeholder: "https://…" })}
      <Field caption="采购金额">
        <DecimalField
          aria-label={`采购金额 ${number}`}
          inputMode="decimal"
          placeholder="未填写"
          maxLength={16}
          limits={AMOUNT_LIMITS}
          suffix={preview || <span />}
          value={entry.amount}
          disabled={disabled}
          onChange={(amount) => onChange({ amount })}
        />
      </Field>
      {input("采购币种", "currency", 3, { title: "三个大写字母，例如 CNY、MXN、USD" })}
      {input("采购单号", "purchase_no", 128)}
      {input("采购物流单号", "tracking_no", 128)}
      <Field caption="采购状态">
        <Select
          aria-label={`采购状态 ${number}`}
          value={entry.status ?? "planned"}
          options={STATES}
          disabled={disabled}
          onChange={(status) => onChange({ status })}
        />
      </Field>
      <Button disabled={disabled} onClick={onRemove}>
        移除此笔
      </Button>
    </fieldset>
  );
}
