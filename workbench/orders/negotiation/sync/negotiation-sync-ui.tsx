/*
 * Lets the seller pick stores to synchronise and shows how far each store's reading has come. Both
 * components are controlled: picks, progress and locks come in as props, and clicks go out through
 * callbacks. The picker passes on credential ids, whereas the panel starts a single store directly
 * with its id and name.
 */
import { Button, Checkbox, Modal } from "antd";
import type { NegotiationStore, NegotiationStoreSync } from "../../../../contracts/core/price-negotiation";
import { MOST_SYNC_STORES, syncError, type SyncStore } from "./negotiation-sync";
import { syncNames } from "../rules/negotiation-texts";

interface PickerProps {
  open: boolean;
  stores: readonly NegotiationStore[];
  /** Credential ids. */
  picked: readonly string[];
  /**
   * While true, the dialog cannot be closed, by mask, keyboard or button, and neither picks nor
   * start are possible.
   */
  busy: boolean;
  /**
   * Receives the complete new selection, not the one store that changed.
   */
  onPick: (picked: string[]) => void;
  onClose: () => void;
  onStart: () => void;
}

export function SyncStorePicker({ open, stores, picked, busy, onPick, onClose, onStart }: PickerProps) {
  // At the limit, unticked boxes are disabled but ticked ones stay usable, so a store can be
  // swapped for another. Selecting all replaces the picks with the first stores up to the limit:
  // of 250 stores, 200 are taken. The start button checks the limit again, because `picked` comes
  // from the parent and could exceed it.
  const isFull = picked.length >= MOST_SYNC_STORES;
  return (
    <Modal
      open={open}
      centered
      width={560}
      title="选择同步店铺"
      mask={{ closable: !busy }}
      closable={!busy}
      keyboard={!busy}
      onCancel={onClose}
      footer={
        <>
          <Button disabled={busy} onClick={onClose}>
            取消同步
          </Button>
          <Button type="primary" disabled={busy || picked.length === 0 || picked.length > MOST_SYNC_STORES} onClick={onStart}>
            开始同步（{picked.length} 家店铺）
          </Button>
        </>
      }
    >
      <p className="order-hint">勾选需要同步的店铺，支持单选或多选。开始后只同步本次勾选的店铺。</p>
      <div className="negotiation-picker-bar">
        <span>
          已选 {picked.length} / {stores.length} 家
        </span>
        <Button
          size="small"
          disabled={busy}
          onClick={() => onPick(stores.slice(0, MOST_SYNC_STORES).map((store) => store.credential_id))}
        >
          全选可用店铺
        </Button>
        <Button size="small" disabled={busy || picked.length === 0} onClick={() => onPick([])}>
          清空店铺选择
        </Button>
      </div>
      <div className="negotiation-picker">
        {stores.map(({ credential_id, store_name, market }) => {
          const isPicked = picked.includes(credential_id);
          return (
            <Checkbox
              key={credential_id}
              aria-label={`同步店铺 ${store_name || credential_id}`}
              checked={isPicked}
              disabled={busy || (isFull && !isPicked)}
              onChange={() => onPick(isPicked ? picked.filter((id) => id !== credential_id) : [...picked, credential_id])}
            >
              <span>{store_name || credential_id}</span>
              <small>{market || "站点未返回"}</small>
            </Checkbox>
          );
        })}
      </div>
    </Modal>
  );
}

interface PanelProps {
  entries: readonly NegotiationStoreSync[];
  /**
   * Blocks the single-store buttons only; progress and reasons stay readable.
   */
  locked: boolean;
  onSync: (store: SyncStore) => void;
}

/** How far each store's queue has been read. */
export function SyncPanel({ entries, locked, onSync }: PanelProps) {
  if (entries.length === 0) return null;
  return (
    <div className="negotiation-sync-panel">
      {entries.map(({ credential_id, store_name, sync, source_warning }) => {
        // Strips the SYNC_CONTINUE marker that steers the reading loop, so the seller sees only
        // the reason. A non-text error becomes empty and draws no fold.
        const error = syncError(sync.error);
        // `complete` outranks `state` in the class name, as it does in `stateText`.
        return (
          <section key={credential_id} className={`negotiation-sync-store is-${sync.complete ? "complete" : sync.state}`}>
            <strong title={store_name || credential_id}>{store_name || credential_id}</strong>
            <Button size="small" type="link" disabled={locked} onClick={() => onSync({ credential_id, store_name })}>
              单店同步
            </Button>
            <span>
              <b>{stateText(sync, source_warning)}</b> 已读 {Number.isSafeInteger(sync.scanned) ? sync.scanned : 0} 条
            </span>
            {error && <Folded title="查看原因">{error}</Folded>}
            {source_warning && <Folded title="采集价待补齐">{source_warning}</Folded>}
          </section>
        );
      })}
    </div>
  );
}

/**
 * A finished reading with a source warning says only that the orders are synchronised, because
 * source prices are still lacking. A state without a name reads as not yet synchronised.
 */
function stateText({ complete, state }: NegotiationStoreSync["sync"], warning: string): string {
  if (complete) return warning ? "核价单已同步" : "同步完成";
  return syncNames[state] ?? "尚未同步";
}

/**
 * The browser's own `details` element keeps the open state, so no React state is needed.
 */
function Folded({ title, children }: { title: string; children: string }) {
  return (
    <details>
      <summary>{title}</summary>
      {children}
    </details>
  );
}
