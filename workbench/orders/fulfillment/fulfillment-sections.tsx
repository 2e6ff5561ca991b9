/*
 * Shows the fulfilment steps that an order's capabilities allow. The route and the gates in the
 * options decide which sections appear, while the shared fulfilment object holds the chosen goods,
 * the recipients and the busy flag, and starts the previews. The buttons here that concern
 * acceptance or switching only ask for a preview; they submit nothing themselves.
 */
import { Button, Checkbox } from "antd";
import type { RecipientRecord } from "../../../contracts/core/order-fulfillment";
import { PlatformLogisticsForm } from "./platform-logistics-form";
import { Section, type SectionProps } from "./section";
import { SelfShippingForm } from "./self-shipping-form";

/** What the order's way of fulfilment allows, in the order of the work. */
export function ShippingSections({ options, fulfillment }: SectionProps) {
  const { busy } = fulfillment;
  // The gates left in the rest object may be missing for an order, hence the optional access to
  // them below.
  const { route, mode, prepare, place, ...gates } = options.capabilities;
  const issues = gates.issues ?? [];
  // A missing gate counts as closed.
  const canEnterShipment = gates.self_entry?.enabled === true;
  // The self-shipping form follows its own gate and not the route alone. An unconfirmed order with
  // that gate open therefore gets the form, and the notice about the unconfirmed route is left
  // out. A self-shipping order with the gate closed still shows the section, but with the reasons
  // given for tracking. For platform logistics the closed gate likewise puts its reasons where the
  // form would be.
  return (
    <>
      <section className="fulfillment-review" data-section="shipping">
        <strong>当前履约方式：{mode}</strong>
        <p>
          {options.reviewed
            ? "已核对订单；每次提交前仍会重新确认平台状态。"
            : "按下面的发货流程继续时会先完成本地订单核对；提交到 SHEIN 前还需再次确认。"}
        </p>
      </section>
      {issues.length > 0 && <p className="order-warning">{issues.join("；")}</p>}
      <Goods options={options} fulfillment={fulfillment} />
      <Address options={options} fulfillment={fulfillment} />
      {route === "self_shipping" && prepare.enabled && (
        <Section title="商家自发货 · 接单">
          <p className="order-hint">待处理订单须先接单，随后选择物流商并上传真实运单号。只读查看地址不会自动接单。</p>
          <Button disabled={busy} onClick={() => void fulfillment.preview("prepare")}>
            核对并继续发货
          </Button>
        </Section>
      )}
      {route === "platform_online" && gates.switch?.enabled && (
        <Section title="可选：切换为商家自发货">
          <p className="order-hint">仅美国或欧洲符合 SHEIN 条件的订单可切换，且切换不可逆。</p>
          <Button disabled={busy} onClick={() => void fulfillment.preview("switch")}>
            预览不可逆切换
          </Button>
        </Section>
      )}
      {route === "platform_online" &&
        (place.enabled ? (
          <PlatformLogisticsForm options={options} fulfillment={fulfillment} />
        ) : (
          <Section title="平台合作物流">
            <p className="order-hint">{place.reasons.join("；")}</p>
          </Section>
        ))}
      {(route === "self_shipping" || canEnterShipment) && (
        <Section title="SHEIN 商家自发货" name="tracking">
          {canEnterShipment ? (
            <SelfShippingForm options={options} fulfillment={fulfillment} />
          ) : (
            <p className="order-hint">{gates.tracking?.reasons?.join("；")}</p>
          )}
        </Section>
      )}
      {route === "unconfirmed" && !canEnterShipment && <Unconfirmed evidence={gates.evidence} />}
    </>
  );
}

function Goods({ options, fulfillment }: SectionProps) {
  const { route, self_entry, eligible_goods } = options.capabilities;
  const { shipment, changeShipment, busy } = fulfillment;
  // The id is taken out before it is added, so it cannot appear twice. From 1 and 2, clearing 1
  // leaves 2, and ticking it again gives 2 and 1.
  const choose = (id: string, checked: boolean) =>
    changeShipment({ goods_ids: [...shipment.goods_ids.filter((other) => other !== id), ...(checked ? [id] : [])] });
  // A box can be changed only when nothing is running, self-shipping entry is open and the item is
  // eligible. Otherwise the list still shows which goods belong to the order, but the choice is
  // fixed.
  return (
    <Section title="订单商品">
      <p className="order-hint">
        {route === "self_shipping"
          ? "勾选本次运单对应的商品件；每件按平台商品 ID 提交。"
          : "请核对商品；平台物流按 SHEIN 当前包裹处理。"}
      </p>
      <div className="fulfillment-choices">
        {options.order.items?.map((item) => (
          <Checkbox
            key={item.goods_id}
            checked={shipment.goods_ids.includes(item.goods_id)}
            disabled={busy || !self_entry?.enabled || !eligible_goods.includes(item.goods_id)}
            onChange={(event) => choose(item.goods_id, event.target.checked)}
          >
            {item.display_title || item.spu_name}
            <span className="order-hint">
              {item.attribute_text} · SKU {item.seller_sku || item.sku_code || "—"}
            </span>
          </Checkbox>
        ))}
      </div>
    </Section>
  );
}

function Address({ options, fulfillment }: SectionProps) {
  const { address } = options.capabilities;
  // Empty parts are left out, and without any part the line is not shown at all.
  const region = Object.values(options.region ?? {}).filter(Boolean).join(" / ");
  // Recipients are read on request and not on display. Rows already read stay visible even if the
  // address gate is closed.
  return (
    <Section title="收件信息" name="address">
      {region && <p>平台返回区域：{region}</p>}
      {address.enabled ? (
        <Button disabled={fulfillment.busy} onClick={() => void fulfillment.readRecipients()}>
          读取收件信息
        </Button>
      ) : (
        <p className="order-hint">{address.reasons.join("；")}</p>
      )}
      <Recipients rows={fulfillment.recipients} />
    </Section>
  );
}

export function Recipients({ rows }: { rows: readonly RecipientRecord[] }) {
  if (rows.length === 0) return null;
  // Skips missing parts together with their separator, so a recipient without a middle name shows
  // no double space.
  const joined = (separator: string, ...parts: (string | undefined)[]) => parts.filter(Boolean).join(separator);
  return (
    <div className="fulfillment-recipients">
      {rows.map((row, index) => (
        <address key={index}>
          <strong>{joined(" ", row.firstName, row.middleName, row.lastName) || "姓名未返回"}</strong>
          <span>{joined(" · ", row.phone, row.email, row.postCode)}</span>
          <span>{joined(" / ", row.country, row.province, row.city, row.district, row.street, row.address, row.addressExt)}</span>
        </address>
      ))}
      <p className="order-hint">收件信息保存到本机，可在订单列表直接展开查看。</p>
    </div>
  );
}

function Unconfirmed({ evidence }: { evidence: Record<string, unknown> | undefined }) {
  // The platform's values have no known type here, so they are turned into text, with a fixed
  // wording for one that is absent.
  const raw = (name: string) => String(evidence?.[name] || "未返回");
  return (
    <Section title="待核对平台履约方式">
      <p className="order-warning">
        当前订单的已选发货方式尚未确认。可选方式不等于已经选定；请刷新或在 SHEIN 后台核对，确认前不开放接单、下单或上传运单。
      </p>
      {evidence && (
        <p className="order-hint">
          平台原始值：可选方式 {JSON.stringify(evidence.optionalLogisticsList)}；已选方式 {raw("orderLogisticsType")}；订单状态{" "}
          {raw("orderStatus")}
        </p>
      )}
    </Section>
  );
}
