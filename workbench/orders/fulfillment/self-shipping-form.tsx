/*
 * Lets the seller enter a carrier, channel and tracking number for an order shipped on their own.
 * The entries live in the shared fulfillment object and go out by one of two buttons: saving a
 * draft, which is allowed while fields are still empty, or previewing the shipment, which needs a
 * complete entry.
 */
import { Button, Select } from "antd";
import { CodeField } from "../../shared/fields/typed-fields";
import type { SectionProps } from "./section";
import { Field } from "../shared/labelled-field";

const LONGEST_NUMBER = 128;

/** A carrier of the seller's own and its tracking number. */
export function SelfShippingForm({ options, fulfillment }: SectionProps) {
  const { shipment, changeShipment, busy } = fulfillment;
  const channels = options.channels ?? [];
  // The select holds one string, so carrier and channel travel as a JSON pair such as
  // ["USPS","GA"]. The options must encode theirs the same way, with "" for a missing channel, or
  // the current choice won't match any of them.
  const chosen = JSON.stringify([shipment.carrier, shipment.channel]);
  // The channel isn't required, because a carrier may be listed without one.
  const isComplete = shipment.goods_ids.length > 0 && shipment.tracking !== "" && shipment.carrier !== "";

  return (
    <>
      <p className="order-hint">
        选择自发货后可先填写并保存在本机。最终确认时先申请接单，平台确认待发货后才上传单号；不修改平台原始履约字段。
      </p>
      {channels.length === 0 && <p className="order-warning">平台未返回当前站点可用的物流商，请在 SHEIN 卖家后台核对。</p>}
      <div className="fulfillment-fields">
        <Field caption="物流渠道">
          <Select
            aria-label="自发货物流渠道"
            value={chosen}
            disabled={busy}
            options={[
              { value: JSON.stringify(["", ""]), label: "请选择物流渠道" },
              ...channels.map(({ expressIdCode, expressChannelCode }) => ({
                value: JSON.stringify([expressIdCode, expressChannelCode ?? ""]),
                label: `${expressIdCode} ${expressChannelCode ?? ""}`,
              })),
            ]}
            onChange={(value) => {
              // Choosing the placeholder yields two empty strings, which clears the carrier and
              // disables the preview again.
              const [carrier = "", channel = ""] = JSON.parse(value) as string[];
              changeShipment({ carrier, channel });
            }}
          />
        </Field>
        <Field caption="物流单号">
          <CodeField
            aria-label="物流单号"
            placeholder="填写实际物流单号"
            maxLength={LONGEST_NUMBER}
            value={shipment.tracking}
            disabled={busy}
            onChange={(tracking) => changeShipment({ tracking })}
          />
        </Field>
      </div>
      <div className="order-action-line">
        <Button disabled={busy} onClick={() => void fulfillment.saveDraft()}>
          保存填写内容（不发货）
        </Button>
        <Button type="primary" disabled={busy || !isComplete} onClick={() => void fulfillment.previewShipment()}>
          预览确认自发货
        </Button>
      </div>
    </>
  );
}
