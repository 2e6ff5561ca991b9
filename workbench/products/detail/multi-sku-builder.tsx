/*
 * Offers a dialog in which the seller types options, and stores the variants they give. The OK
 * button submits the form, and once the field rules pass, the values go through
 * buildManualVariants and on to the server. The stored variants are handed to the parent, which
 * decides what happens to the dialog. The operation's busy state is passed to the modal while
 * saving runs.
 */
import { App, Form, Input, Select } from "antd";
import type { Product, ProductVariant } from "../../../contracts/core/products";
import { saveManualVariants } from "../../core-api/products";
import { errorMessageOr } from "../../shared/requests/error-message";
import { CodeField, DecimalField, NumberField } from "../../shared/fields/typed-fields";
import { numberRule } from "../../shared/fields/number-limits";
import { LockedModal } from "../../shared/page/locked-modal";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { CURRENCY_OPTIONS } from "../../shared/fields/currencies";
import { SKU_PRICE, SKU_STOCK } from "../../shared/fields/sku-values";
import { buildManualVariants, type ManualVariantsForm } from "./manual-variants";

/**
 * The product supplies the id to save under, the starting values for prefix, price and currency,
 * and the SKU used when the prefix is left blank. The variants given to onCreated are those the
 * save call returned, not the ones built here.
 */
interface Props {
  product: Product;
  onClose: () => void;
  onCreated: (variants: ProductVariant[]) => void;
}

export function MultiSkuBuilder({ product, onClose, onCreated }: Props) {
  const { message } = App.useApp();
  const { busy, run } = useGuardedOperation();
  // The starting values below are taken when the form mounts; a product that changes while the
  // dialog is open does not overwrite what has been typed.
  const [form] = Form.useForm<ManualVariantsForm>();

  // Called after validation has passed. Building the variants stands inside the try as well: a
  // main value field holding just a comma satisfies the required rule, yet splits into nothing,
  // and the error thrown for it is handled like a failed request.
  const create = (values: ManualVariantsForm) =>
    run(async () => {
      try {
        const variants = await saveManualVariants(product.id, buildManualVariants(values, product.sku));
        message.success("多 SKU 规格已创建");
        // Reached after a successful save. After a failure the parent hears nothing, so the dialog
        // stays with its input for another try.
        onCreated(variants);
      } catch (error) {
        console.error("The SKUs could not be created", error);
        message.error(errorMessageOr(error, "多 SKU 规格创建失败"));
      }
    });

  // The form's name goes into the ids of its fields, which keeps them apart from the equally named
  // price and currency fields of the product draft. The modal learns of unsaved input from the
  // form's touched flags, which the starting values do not set.
  return (
    <LockedModal
      open
      title="添加多 SKU 规格"
      width={760}
      okText="创建规格"
      cancelText="取消"
      busy={busy}
      hasChanges={() => form.isFieldsTouched()}
      onOk={form.submit}
      onCancel={onClose}
    >
      <Form<ManualVariantsForm>
        form={form}
        name="multi-sku"
        layout="vertical"
        onFinish={(values) => void create(values)}
        initialValues={{
          sku_prefix: product.sku || "SKU",
          price: product.price,
          price_currency: product.price_currency || "USD",
          main_option_name: "颜色",
          secondary_option_name: "尺码",
        }}
      >
        <div className="multi-sku-basics">
          <Form.Item name="sku_prefix" label="SKU 前缀">
            <CodeField placeholder="例如 SP-US-DR-0001" />
          </Form.Item>
          <Form.Item name="price" label="价格" rules={[numberRule(SKU_PRICE)]}>
            <DecimalField placeholder="12.99" />
          </Form.Item>
          <Form.Item name="price_currency" label="币种">
            <Select allowClear placeholder="币种" options={CURRENCY_OPTIONS} />
          </Form.Item>
          <Form.Item name="default_stock_quantity" label="默认库存" rules={[numberRule(SKU_STOCK)]}>
            <NumberField />
          </Form.Item>
        </div>
        <div className="multi-sku-option">
          <Form.Item
            name="main_option_name"
            label="主规格名"
            rules={[{ required: true, whitespace: true, message: "请输入主规格名" }]}
          >
            <Input placeholder="颜色" />
          </Form.Item>
          <Form.Item
            name="main_option_values"
            label="主规格值"
            extra="多个值用逗号、顿号、分号、斜杠或换行分隔"
            rules={[{ required: true, whitespace: true, message: "请输入主规格值" }]}
          >
            <Input.TextArea autoSize={{ minRows: 2, maxRows: 6 }} placeholder="黑色、白色、粉色" />
          </Form.Item>
        </div>
        <div className="multi-sku-option">
          <Form.Item name="secondary_option_name" label="次规格名">
            <Input placeholder="尺码" />
          </Form.Item>
          <Form.Item name="secondary_option_values" label="次规格值">
            <Input.TextArea autoSize={{ minRows: 2, maxRows: 6 }} placeholder="S、M、L；可留空" />
          </Form.Item>
        </div>
      </Form>
    </LockedModal>
  );
}
