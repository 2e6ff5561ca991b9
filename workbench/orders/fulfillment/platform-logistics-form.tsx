/*
 * Collects the warehouse and measures of one parcel, asks for a quote and then previews a
 * placement on the chosen channel. The values live in the shared fulfillment object, not here. The
 * quote block appears once that object holds a quote, and changing the parcel there discards quote
 * and channel, so a placement can't rest on old measures.
 */
import { Button, Select } from "antd";
import type { FulfillmentQuote } from "../../../contracts/core/order-fulfillment";
import type { PackageMeasures } from "./fulfillment-api";
import { Section, type SectionProps } from "./section";
import { DecimalField } from "../../shared/fields/typed-fields";
import { numberProblem } from "../../shared/fields/number-limits";
import { Field } from "../shared/labelled-field";

/**
 * Each name is also a key of the parcel, so this one list drives both the input fields and the
 * completeness check; a measure added here is required at once.
 */
const MEASURES: readonly { name: keyof PackageMeasures; caption: string; unit: string }[] = [
  { name: "length", caption: "包裹长度", unit: "cm" },
  { name: "width", caption: "包裹宽度", unit: "cm" },
  { name: "height", caption: "包裹高度", unit: "cm" },
  { name: "weight", caption: "包裹重量", unit: "g" },
];

/**
 * Shared by the fields and the completeness check, so that both judge a number alike. Zero lies
 * below the minimum.
 */
const MEASURE_LIMITS = { min: 0.001, decimals: 3 };

type Channel = FulfillmentQuote["channels"][number];

/**
 * With currency USD, cost 5.20 and yuan cost 37.44, the label ends in "USD 5.20（¥37.44）". The name
 * before it is the first one present of id, short name and channel code.
 */
function channelLabel(channel: Channel): string {
  const { expressIdCode, expressShortName, expressChannelCode, currencyCode, performanceCost, performanceCostCny } = channel;
  // Trimming removes the leading space that a missing currency would leave.
  const cost = `${currencyCode ?? ""} ${performanceCost || "费用未返回"}`.trim();
  // The "not set" mark appears just when there is a cost to convert; with no cost, the text before
  // it already says so.
  const cny = performanceCostCny ? `（¥${performanceCostCny}）` : performanceCost ? "（¥待设置）" : "";
  return `${expressIdCode || expressShortName || expressChannelCode} · ${cost}${cny}`;
}

/** Asks SHEIN's partners for one parcel: the cost first, then the placement. */
export function PlatformLogisticsForm({ options, fulfillment }: SectionProps) {
  const { parcel, changeParcel, quote, platformChannel, busy } = fulfillment;
  // An empty measure is ruled out first, so numberProblem judges only text that was typed. One
  // missing or refused measure keeps the quote button disabled.
  const isComplete = parcel.warehouse !== "" && MEASURES.every(({ name }) => parcel[name] && !numberProblem(parcel[name], MEASURE_LIMITS));
  return (
    <Section title="平台合作物流 · 选择仓库与渠道">
      <div className="fulfillment-fields">
        <Field caption="发货仓库" className="is-wide">
          <Select
            aria-label="发货仓库"
            value={parcel.warehouse}
            disabled={busy}
            options={[
              { value: "", label: "请选择发货仓库" },
              ...(options.warehouses ?? []).map((warehouse) => {
                // Number lets both 1 and "1" count as available; a missing status becomes NaN and
                // the warehouse counts as unavailable.
                const available = Number(warehouse.availableStatus) === 1;
                // An unavailable warehouse stays in the list, disabled, so that the seller can
                // read the reason.
                return {
                  value: warehouse.warehouseAddressCode,
                  label: available ? warehouse.warehouseName : `${warehouse.warehouseName} · ${warehouse.unavailableReason || "暂不可用"}`,
                  disabled: !available,
                };
              }),
            ]}
            onChange={(warehouse) => changeParcel({ warehouse })}
          />
        </Field>
        {MEASURES.map(({ name, caption, unit }) => (
          <Field key={name} caption={`${caption}（${unit}）`}>
            <DecimalField
              aria-label={caption}
              limits={MEASURE_LIMITS}
              value={parcel[name]}
              disabled={busy}
              onChange={(text) => changeParcel({ [name]: text })}
            />
          </Field>
        ))}
      </div>
      <p className="order-hint">本轮按一单一个包裹申请；填写打包后的实际尺寸和重量。</p>
      <Button disabled={busy || !isComplete} onClick={() => void fulfillment.askQuote()}>
        查询可用物流及费用
      </Button>
      {quote && (
        <div className="fulfillment-quote">
          <Select
            aria-label="平台物流渠道"
            value={platformChannel}
            disabled={busy}
            options={[
              { value: "", label: "选择物流渠道" },
              ...quote.channels.map((channel) => ({ value: channel.expressChannelCode, label: channelLabel(channel) })),
            ]}
            onChange={fulfillment.setPlatformChannel}
          />
          <Button type="primary" disabled={busy || !platformChannel} onClick={() => void fulfillment.preview("place")}>
            预览平台物流下单
          </Button>
        </div>
      )}
    </Section>
  );
}
