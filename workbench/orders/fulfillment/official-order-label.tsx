/*
 * Draws the official label part of the fulfillment dialog and keeps no state of its own: the
 * selection, the busy flag and the returned files come in as props, and changes go out through
 * callbacks. The route in the capabilities decides what shows. An assigned route offers checkboxes
 * for the parcels, an online one lists them as plain text, and other routes leave just the note
 * and the status line. Previewing is handed to the host, which passes the files back in labels
 * once they have arrived.
 */
import { Button, Checkbox } from "antd";
import type { FulfillmentOptions, OfficialLabelFile } from "../../../contracts/core/order-fulfillment";
import { safeHttpsLink } from "../../../contracts/checks/web-address";
import "../shared/order-fact.css";

export { safeHttpsLink as officialPdfUrl } from "../../../contracts/checks/web-address";

/**
 * The route is tested before self_entry, so an online order that also allows self entry still gets
 * the online note. An unknown route without self entry falls through to the advice to refresh.
 */
function noteFor({ route, self_entry }: FulfillmentOptions["capabilities"]): string {
  if (route === "platform_assigned") return "由 SHEIN 指定物流商，按已选包裹获取官方 PDF。首次获取可能将订单推进至待揽收。";
  if (route === "platform_online") return "使用已申请成功的 SHEIN 合作物流；获取前会再次核对物流商下单结果。";
  if (route === "self_shipping" || self_entry?.enabled) {
    return "当前订单为商家自发货，SHEIN 官方物流面单不适用。请使用承运物流商提供的面单。";
  }
  return "请先刷新平台信息，确认该订单是否支持 SHEIN 合作物流面单。";
}

interface Props {
  info: FulfillmentOptions;
  busy: boolean;
  labels?: readonly OfficialLabelFile[];
  /**
   * Package numbers that are ticked; just the assigned route reads them here.
   */
  selected?: readonly string[];
  /** ISO text. */
  receivedAt?: string;
  /**
   * Receives the whole new selection, not the one that changed: with P1 ticked, ticking P2 sends
   * [P1, P2], and unticking P1 then sends [P2].
   */
  onSelection: (packageNos: string[]) => void;
  onPreview: () => void;
}

export function OfficialOrderLabel({ info, busy, labels = [], selected = [], receivedAt = "", onSelection, onPreview }: Props) {
  const { capabilities } = info;
  const packages = info.label_packages ?? [];
  const { route, label } = capabilities;
  const isAssigned = route === "platform_assigned";
  // An online order may be previewed with nothing ticked, since it has no checkboxes to tick.
  const lacksPackage = isAssigned && selected.length === 0;
  // A package without a number can't be offered: the number is both the React key and the value
  // that onSelection reports.
  const numbered = packages.filter(({ packageNo }) => packageNo);
  // With label missing this is undefined rather than false, which is why the button negates it
  // instead of comparing.
  const canPreview = !busy && (isAssigned || route === "platform_online") && label?.enabled && !lacksPackage;

  return (
    <section className="detail-section" aria-label="官方面单" data-section="label">
      <h3>
        SHEIN 官方面单 <span className="order-status is-neutral">平台原始 PDF</span>
      </h3>
      <p className="order-hint">{noteFor(capabilities)}</p>
      {isAssigned && numbered.length > 0 && (
        <fieldset className="fulfillment-choices">
          <legend>选择本次面单包裹</legend>
          {numbered.map(({ packageNo, carrier, waybillNo }) => (
            <Checkbox
              key={packageNo}
              aria-label={`官方面单包裹 ${packageNo}`}
              checked={selected.includes(packageNo)}
              disabled={busy}
              onChange={(event) =>
                onSelection(event.target.checked ? [...selected, packageNo] : selected.filter((other) => other !== packageNo))
              }
            >
              {packageNo}
              <span className="order-hint">{[carrier, waybillNo].filter(Boolean).join(" · ") || "平台暂未返回运单号"}</span>
            </Checkbox>
          ))}
        </fieldset>
      )}
      {route === "platform_online" &&
        packages.map(({ deliveryNo }, index) => <p key={`${index}-${deliveryNo}`}>运单包裹号：{deliveryNo || "待平台返回"}</p>)}
      {!label?.enabled && <p role="status">{label?.reasons?.join("；") || "请刷新平台信息后核对"}</p>}
      {label?.enabled && lacksPackage && <p role="status">请至少选择一个包裹。</p>}
      <div className="order-action-line">
        <Button disabled={!canPreview} onClick={onPreview}>
          预览获取官方面单
        </Button>
        <span className="order-hint">预览不会申请面单；核对订单和包裹后，再确认提交。</span>
      </div>
      {labels.length > 0 && <ReceivedLabels labels={labels} receivedAt={receivedAt} />}
    </section>
  );
}

/**
 * The time is shown in Shanghai time whatever the browser's zone, so 16:30 UTC reads as 00:30 of
 * the next day. An empty receivedAt leaves the place blank, where parsing it would print an
 * invalid date.
 */
function ReceivedLabels({ labels, receivedAt }: { labels: readonly OfficialLabelFile[]; receivedAt: string }) {
  return (
    <div className="fulfillment-labels" role="group" aria-label="已获取的官方面单">
      <strong>官方面单已返回</strong>
      <p>链接有效期约 1 小时，请及时打开 PDF 并打印或另存。关闭窗口后需重新获取。</p>
      <p className="order-hint">获取时间：{receivedAt && new Date(receivedAt).toLocaleString("zh-CN", { timeZone: "Asia/Shanghai" })}</p>
      {labels.map(({ packageNo, deliveryNo, orderNo, filePdfUrl }, index) => {
        // Checked file by file, so one refused address turns into an alert on its own row while
        // the other files keep their links.
        const url = safeHttpsLink(filePdfUrl);
        // The index in the key keeps rows apart when several files share a package number or have
        // none.
        return (
          <p key={`${index}-${packageNo}`}>
            面单 {index + 1} · {packageNo || deliveryNo || orderNo}{" "}
            {url ? (
              <a className="order-link" href={url} target="_blank" rel="noreferrer">
                打开官方 PDF / 打印 / 另存
              </a>
            ) : (
              <span className="order-problem" role="alert">
                面单地址无效，请重新核对
              </span>
            )}
          </p>
        );
      })}
    </div>
  );
}
