/*
 * Dialog in which the seller picks a store and a date range for an order sync. It keeps the choice
 * in its own state and passes it on as it stands; the sync itself, its progress and its error come
 * in from the parent. Closing is likewise up to the parent, as the modal is open for as long as it
 * is rendered.
 */
import { Select } from "antd";
import { useState } from "react";
import type { StoreCredential } from "../../../contracts/core/stores";
import { DayField } from "../../shared/fields/date-fields";
import { LockedModal } from "../../shared/page/locked-modal";
import { Field } from "../shared/labelled-field";
import type { SyncChoice } from "./order-sync-rules";
import "./order-list.css";

interface Props {
  stores: readonly StoreCredential[];
  /** The store that the list on show is limited to. */
  initialStore: string;
  /**
   * Locks the fields and marks the modal busy, so the choice on show stays the one being synced.
   */
  syncing: boolean;
  error: string;
  onClose: () => void;
  /**
   * Receives the choice unchecked, so incomplete or reversed dates can arrive here; planSync is
   * what turns such a choice into a request or a message.
   */
  onSync: (choice: SyncChoice) => void;
}

export function OrderSyncDialog({ stores, initialStore, syncing, error, onClose, onSync }: Props) {
  // The initial value is used on mount only, so later changes of initialStore or stores do not
  // alter the choice. A store that is not among the options falls back to the entry for all
  // stores; otherwise the select would hold a value that has no label. Both dates start empty,
  // which is itself a valid choice.
  const [choice, setChoice] = useState<SyncChoice>({
    store: stores.some(({ id }) => id === initialStore) ? initialStore : "",
    start: "",
    end: "",
  });
  const change = (changes: Partial<SyncChoice>) => setChoice({ ...choice, ...changes });
  return (
    <LockedModal
      open
      width={560}
      title="同步 SHEIN 订单"
      busy={syncing}
      okText={syncing ? "同步中…" : "开始同步"}
      cancelText="取消"
      onCancel={onClose}
      onOk={() => onSync(choice)}
    >
      <p className="order-hint">同时读取新建和更新的订单。日期留空时同步最近 48 小时；指定日期最多 31 天。</p>
      <div className="order-sync-fields">
        <Field caption="同步店铺">
          <Select
            aria-label="同步店铺"
            value={choice.store}
            disabled={syncing}
            options={[
              { value: "", label: "当前站点全部可用店铺" },
              ...stores.map(({ id, store_name }) => ({ value: id, label: store_name || id })),
            ]}
            onChange={(store) => change({ store })}
          />
        </Field>
        <Field caption="同步开始日期">
          <DayField aria-label="同步开始日期" value={choice.start} disabled={syncing} onChange={(start) => change({ start })} />
        </Field>
        <Field caption="同步结束日期">
          <DayField aria-label="同步结束日期" value={choice.end} disabled={syncing} onChange={(end) => change({ end })} />
        </Field>
      </div>
      {error && (
        <p className="order-problem" role="alert">
          {error}
        </p>
      )}
    </LockedModal>
  );
}
