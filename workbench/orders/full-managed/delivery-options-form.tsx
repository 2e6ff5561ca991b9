/*
 * Collects what a delivery batch needs and starts its preview. Choosing the sending address comes
 * first: it reads the options again for that address, and only when they match do the warehouse,
 * carrier and parcel fields appear. Other edits go straight into the draft through editForm and
 * editQuantity. The rules themselves are not checked here but in deliveryInput, so the preview
 * button can be pressed on an incomplete form.
 */
import { Button, Input, Select } from "antd";
import type { FullManagedDeliveryOptions } from "../../../contracts/core/full-managed";
import { DateTimeField } from "../../shared/fields/date-fields";
import { CodeField, DecimalField } from "../../shared/fields/typed-fields";
import { isReady, ownCarriers, PACKAGE_LIMITS } from "./delivery-form";
import { DraftQuantities } from "./delivery-quantities";
import { Field } from "../shared/labelled-field";
import { purchaseTypeName } from "./procurement-query";
import type { Delivery } from "./use-delivery";

/**
 * The first entry has the empty value that the form uses for a choice not made, so the select then
 * shows the placeholder text. It can also be picked again to take a choice back.
 */
const choices = (placeholder: string, items: { value: string; label: string }[]) => [{ value: "", label: placeholder }, ...items];

/** What one batch needs: from where, by whom, and how many pieces. */
export function DeliveryOptionsForm({ delivery, options }: { delivery: Delivery; options: FullManagedDeliveryOptions }) {
  const { draft, quantities, busy, locked, editForm } = delivery;
  // The form holds text throughout, so numeric address and warehouse ids are turned into strings
  // for the selects; without that no entry would match the stored value. deliveryInput turns them
  // back into numbers.
  const { form } = draft;
  const { order, basic } = options;
  // Busy lasts for one operation, while locked holds the draft itself; either one closes every
  // field and button of this section, the address included.
  const disabled = busy || locked;
  // False while the loaded options belong to another address: with options for 7 and "8" in the
  // form, the dependent fields are hidden, so no warehouse or carrier of 7 can be chosen for 8.
  // The address select stays outside this condition, since it is the way to become ready. The
  // quantities stay visible too, as they come from the order and not from the address.
  const ready = isReady(options, form);
  return (
    <section className="delivery-section" aria-label="发货资料">
      <h3>发货资料</h3>
      <p>
        采购单：{order.orderNo} · {purchaseTypeName(order.type)}
      </p>
      <div className="delivery-fields">
        <Field caption="发货地址" className="is-wide">
          <Select
            aria-label="发货地址"
            value={form.addressId}
            disabled={disabled}
            options={choices("请选择", basic.addressList.map(({ addressId, addressName }) => ({ value: String(addressId), label: addressName || String(addressId) })))}
            onChange={(addressId) => void delivery.readOptions(addressId)}
          />
        </Field>
        {ready && (
          <>
            <Field caption="商家发货仓">
              <Select
                aria-label="商家发货仓"
                value={form.supplierWarehouseId}
                disabled={disabled}
                options={choices(
                  "请选择",
                  basic.supplierWarehouseList.map(({ supplierWarehouseId: id, warehouseName }) => ({ value: String(id), label: warehouseName || String(id) })),
                )}
                onChange={(supplierWarehouseId) => editForm({ supplierWarehouseId })}
              />
            </Field>
            <Field caption="快递公司">
              <Select
                aria-label="快递公司"
                value={form.expressId}
                disabled={disabled}
                options={choices(
                  "请选择自行委托快递",
                  ownCarriers(options).map(({ companyCode, companyName }) => ({ value: companyCode, label: companyName || companyCode })),
                )}
                onChange={(expressId) => editForm({ expressId })}
              />
            </Field>
            <Field caption="运单号">
              <CodeField
                aria-label="运单号"
                maxLength={100}
                value={form.expressCode}
                disabled={disabled}
                onChange={(expressCode) => editForm({ expressCode })}
              />
            </Field>
            <Field caption="包裹总数">
              <DecimalField
                aria-label="包裹总数"
                limits={PACKAGE_LIMITS}
                value={form.packageNumber}
                disabled={disabled}
                onChange={(packageNumber) => editForm({ packageNumber })}
              />
            </Field>
            <Field caption="预约取件（北京时间）">
              <DateTimeField
                aria-label="预约取件（北京时间）"
                value={form.reserveParcelTime}
                disabled={disabled}
                onChange={(reserveParcelTime) => editForm({ reserveParcelTime })}
              />
            </Field>
            <Field caption="操作人">
              <Input
                aria-label="操作人"
                maxLength={200}
                value={form.adminName}
                disabled={disabled}
                onChange={({ target }) => editForm({ adminName: target.value })}
              />
            </Field>
          </>
        )}
      </div>
      <DraftQuantities options={options} quantities={quantities} disabled={disabled} onEdit={delivery.editQuantity} />
      <div className="delivery-actions">
        <Button disabled={disabled} onClick={delivery.fillRemaining}>
          填入全部剩余量
        </Button>
        <Button type="primary" disabled={disabled || !ready} onClick={() => void delivery.askPreview()}>
          生成发货预览
        </Button>
        {!ready && <span className="order-hint">先选择发货地址，再填写快递和取件时间。</span>}
      </div>
    </section>
  );
}
