/*
 * Dialog that writes a local note to one or more orders, either replacing the text or appending to
 * it. Each save sends the note versions last seen; when saveToOrders hands back reread orders,
 * these replace the current ones, the changed notes are listed and the next save carries the new
 * versions. The typed text survives a refused save.
 */
import { Input } from "antd";
import { useState } from "react";
import type { OrderRecord } from "../../../contracts/core/orders";
import { LockedModal } from "../../shared/page/locked-modal";
import { saveOrderNotes, saveToOrders, type OrderNotes } from "../shared/order-api";
import { failure } from "../shared/order-format";
import { reference, subjectOf } from "../shared/order-records";
import "./order-list.css";

const LONGEST_NOTE = 2000;

/**
 * The list must not be empty, since saving reads the first order's version. In modes other than
 * append, the field starts with the first order's note alone.
 */
export interface NoteEditing {
  orders: OrderRecord[];
  mode: OrderNotes["mode"];
}

interface Props extends NoteEditing {
  onClose: () => void;
  onSaved: (updated: number) => void;
}

/** Notes are refused when any of them changed since the seller saw it; he then sees them and may save again. */
export function OrderNoteDialog({ orders, mode, onClose, onSaved }: Props) {
  const isAppending = mode === "append";
  // Also the mark against which unsaved changes are judged. Appending starts empty because the old
  // notes stay as they are.
  const before = isAppending ? "" : (orders[0]?.note ?? "");
  const [note, setNote] = useState(before);
  const [current, setCurrent] = useState(orders);
  // Compares by position, so reread orders have to come in the same sequence as the original ones.
  // A missing version counts as 0: going from none to 1 is a change, from none to 0 is not.
  const changed = current.filter((order, index) => (order.note_version ?? 0) !== (orders[index]?.note_version ?? 0));
  const [saving, setSaving] = useState(false);
  const [error, setError] = useState("");

  const save = async () => {
    setSaving(true);
    setError("");
    try {
      // Taken from current rather than orders; with the original versions, a second save after a
      // reread would be refused again.
      const versions = current.map((order) => ({ ...reference(order), note_version: order.note_version ?? 0 }));
      const reply = await saveToOrders({
        orders,
        save: () => saveOrderNotes({ orders: versions, mode, note }),
        // Decides from a stored order whether the note did arrive. Sent at version 3, an order now
        // at version 4 counts as saved if its text ends with the appended note or, when replacing,
        // equals it. The higher version matters because the same text could have been there
        // before.
        isSaved: (stored) => (stored.note_version ?? 0) > versions[0]!.note_version && Boolean(isAppending ? stored.note?.endsWith(note) : (stored.note ?? "") === note),
        onReread: setCurrent,
      });
      // Falls back to the number of orders given when there is no reply with a count.
      onSaved(reply?.updated ?? orders.length);
    } catch (cause) {
      setError(failure(cause));
    } finally {
      setSaving(false);
    }
  };

  // Saving is blocked for a blank note only when appending; in edit mode an empty text is allowed
  // and removes the note.
  return (
    <LockedModal
      open
      width={580}
      title={isAppending ? `追加备注 · ${orders.length} 个订单` : "编辑本地备注"}
      busy={saving}
      hasChanges={() => note !== before}
      okText={saving ? "保存中…" : "保存备注"}
      okButtonProps={{ disabled: isAppending && !note.trim() }}
      cancelText="取消"
      onCancel={onClose}
      onOk={() => void save()}
    >
      <p className="question-subject">{subjectOf(orders)}</p>
      <p className="order-hint">
        {isAppending ? "在所选订单的原备注后追加以下内容。" : "保存到本机，重新同步订单后仍会保留；清空内容后保存可删除备注。"}
      </p>
      <Input.TextArea
        autoFocus
        aria-label="订单本地备注"
        rows={6}
        maxLength={LONGEST_NOTE}
        value={note}
        disabled={saving}
        onChange={(event) => setNote(event.target.value)}
      />
      <p className="order-note-count">
        {note.length} / {LONGEST_NOTE}
      </p>
      {changed.length > 0 && (
        <div className="order-warning order-current-notes">
          以下备注在你填写期间已更新。你填写的内容仍保留；再次保存会{isAppending ? "追加在其后" : "替换它"}：
          {changed.map(({ order_no, note: text }) => (
            <p key={order_no}>
              {order_no}：{text || "（无备注）"}
            </p>
          ))}
        </div>
      )}
      {error && (
        <p className="order-problem" role="alert">
          {error}
        </p>
      )}
    </LockedModal>
  );
}
