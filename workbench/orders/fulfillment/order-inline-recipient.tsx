/*
 * Unfolds the recipient details of one order beneath a toggle and fetches them at that moment. A
 * single status drives the panel: opening runs load, which moves it to loading and then to success
 * or error, and closing returns it to idle. Each load takes a ticket from the request controller,
 * and a reply whose ticket is no longer current is dropped. Records that pass isRecipient are
 * drawn by Recipient, which copies one to the clipboard and keeps its own feedback.
 */
import { Button, Spin } from "antd";
import { useId, useState } from "react";
import type { RecipientRecord } from "../../../contracts/core/order-fulfillment";
import type { OrderRecord } from "../../../contracts/core/orders";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { readPanelRecipients, type RecipientReply } from "./fulfillment-api";
import { isRecipient, recipientFields, recipientText } from "./recipient-fields";
import "./order-fulfillment.css";

interface Props {
  order: OrderRecord;
  onFulfill: (order: OrderRecord, focus: "address") => void;
  /**
   * Blocks opening and refreshing; a panel that is already open can still be closed.
   */
  disabled?: boolean;
}

/** Where and to whom an order goes, read only when the seller opens it. */
export function InlineRecipient(props: Props) {
  const { credential_id, order_no, synced_at, project_id } = props.order;
  // A change in any of these four remounts the panel, so a newly synced order starts closed
  // without the old address. JSON keeps the parts distinct, where plain joining would give "a" +
  // "bc" and "ab" + "c" the same key.
  return <RecipientPanel key={JSON.stringify([credential_id, order_no, synced_at, project_id])} {...props} />;
}

/**
 * "idle" also means closed: the panel is open in every other status.
 */
type Status = "idle" | "loading" | "success" | "error";

/**
 * An empty result wins over the source and the server's message. For a local answer the server's
 * message is shown just after a refresh, and if it is missing no message appears at all.
 */
function answerText({ source, message = "" }: RecipientReply, count: number, isRefresh: boolean): string {
  if (count === 0) return "平台暂未返回收件信息。可刷新重试，或到发货处理中核对订单。";
  if (source !== "local") return "已保存到本机";
  return isRefresh ? message : "本地已保存 · 无需重复获取";
}

function RecipientPanel({ order, onFulfill, disabled = false }: Props) {
  const [status, setStatus] = useState<Status>("idle");
  const [rows, setRows] = useState<RecipientRecord[]>([]);
  const [message, setMessage] = useState("");
  /** Counts the readings: the word that an address was copied ends with the reading it belongs to. */
  const [reading, setReading] = useState(0);
  const requests = useLatestRequestController();
  const panelId = useId();
  const open = status !== "idle";

  // Opening clears the rows, whereas a refresh keeps the old ones on screen until the reply, and
  // after a failure too.
  const load = async (isRefresh: boolean) => {
    const ticket = requests.begin();
    setStatus("loading");
    setMessage("");
    // The number is part of each row's key, so even rows kept during a refresh are remounted and
    // lose their "copied" word at once.
    setReading((count) => count + 1);
    if (!isRefresh) setRows([]);
    try {
      const reply = await readPanelRecipients(order, isRefresh, ticket.signal);
      // Without this check, a reply that arrives after closing would set "success" and open the
      // panel again.
      if (!ticket.isCurrent()) return;
      // Anything but an array counts as no records, and blank records are dropped before counting:
      // three records with one blank give a count of 2.
      const found = Array.isArray(reply.recipients) ? reply.recipients.filter(isRecipient) : [];
      setRows(found);
      setMessage(answerText(reply, found.length, isRefresh));
      setStatus("success");
    } catch (error) {
      // A cancelled request may end up here as well, and its error must not reopen a closed panel
      // or replace the state of a newer reading.
      if (!ticket.isCurrent()) return;
      setMessage(errorMessageOr(error, "收件信息读取失败，请重试。"));
      setStatus("error");
    }
  };

  const close = () => {
    // Cancelling comes with the reset so that a pending load can't write into the closed panel.
    requests.cancel();
    setStatus("idle");
    setRows([]);
    setMessage("");
  };

  return (
    <div>
      <button
        type="button"
        className="order-link"
        aria-expanded={open}
        aria-controls={open ? panelId : undefined}
        disabled={disabled && !open}
        onClick={() => (open ? close() : void load(false))}
      >
        地址信息：{open ? "收起 ▴" : "展开 ▾"}
      </button>
      {open && (
        <section id={panelId} className="order-recipient-panel" aria-label="订单收件信息" aria-busy={status === "loading"}>
          {status === "loading" && (
            <span className="order-hint">
              <Spin size="small" /> 正在读取收件信息…
            </span>
          )}
          {message && (
            <span className={status === "error" ? "order-problem" : "order-hint"} role={status === "error" ? "alert" : "status"}>
              {message}
            </span>
          )}
          {rows.map((row, index) => (
            <Recipient key={`${reading}-${index}`} record={row} title={rows.length > 1 ? `收件信息 ${index + 1}` : ""} />
          ))}
          {status !== "loading" && (
            <div className="order-recipient-actions">
              <Button size="small" disabled={disabled} onClick={() => void load(true)}>
                刷新地址
              </Button>
              {(status === "error" || rows.length === 0) && (
                <Button size="small" onClick={() => onFulfill(order, "address")}>
                  打开发货处理
                </Button>
              )}
            </div>
          )}
        </section>
      )}
    </div>
  );
}

/**
 * Fields that were not returned are marked as such on screen, while the copied text leaves them
 * out.
 */
function Recipient({ record, title }: { record: RecipientRecord; title: string }) {
  const [feedback, setFeedback] = useState("");
  const copy = async () => {
    // The browser may refuse the write, and outside a secure context navigator.clipboard is
    // missing altogether; both end in the hint to copy by hand.
    try {
      await navigator.clipboard.writeText(recipientText(record));
      setFeedback("收件信息已复制");
    } catch {
      setFeedback("复制失败，请选中下方文字手动复制");
    }
  };
  return (
    <div className="order-recipient-record">
      {title && <strong>{title}</strong>}
      <span className="order-recipient-copy">
        <button type="button" className="order-link is-quiet" onClick={() => void copy()}>
          复制收件信息
        </button>
        {feedback && <span role="status">{feedback}</span>}
      </span>
      <dl>
        {recipientFields(record).map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{value || "未返回"}</dd>
          </div>
        ))}
      </dl>
    </div>
  );
}
