// The fields that every publish form shows: mode, stores, stock and price.
import { Alert, Form, InputNumber, Radio } from "antd";
import type { ComponentProps, ReactNode } from "react";
import type { StoreCredential } from "../../../contracts/core/stores";
import { NORMAL_MINIMUM_STOCK, OPPORTUNITY_MINIMUM_STOCK, type InventoryRule, type PublishFormValues } from "./publish-options";
import { StoreCheckboxGrid } from "./store-checkbox-grid";
import "./publish-dialog.css";

export const SeveralColoursNotice = () => (
  <Alert
    className="automatic-color-publish-notice"
    type="info"
    showIcon
    title="多 SKC 保持一件商品；尺寸冲突只暂停当前商品，不再自动拆分子发布包。"
  />
);

export const PublishModeField = () => (
  <Form.Item name="publish_mode" label="发布模式" rules={[{ required: true }]}>
    <Radio.Group
      options={[
        { value: "normal", label: "普通发布" },
        { value: "opportunity", label: "机会商品发布" },
      ]}
    />
  </Form.Item>
);

interface StoresProps {
  stores: readonly StoreCredential[];
  loading: boolean;
  /** The stores could not be read. */
  failed: boolean;
  normal: boolean;
  productCount: number;
}

export const PublishStoresField = ({ stores, loading, failed, normal, productCount }: StoresProps) => (
  <>
    <Form.Item
      name="store_credential_ids"
      label="发布店铺（可多选）"
      rules={[{ required: true, type: "array", min: 1, message: "请至少选择一个发布店铺" }]}
    >
      <StoreCheckboxGrid stores={stores} loading={loading} showQuota={normal} requiredProductCount={Math.max(1, productCount)} />
    </Form.Item>
    {!loading && !stores.length && <p className="publish-dialog-no-store">{failed ? "店铺加载失败，请关闭后重新打开" : noStoreText(normal)}</p>}
  </>
);

const noStoreText = (normal: boolean) =>
  normal ? "当前站点没有可发布的店铺" : "没有已绑定浏览器环境的店铺，机会商品须通过店铺的浏览器环境发布";

export const SOURCE_STOCK_RULE = { required: true, type: "integer", min: 1, max: 999_999, message: "请输入 1–999999 的整数" } as const;

export const SourceStockInput = (field: ComponentProps<typeof InputNumber>) => (
  <InputNumber min={1} max={999_999} precision={0} suffix="件" {...field} />
);

export const OPPORTUNITY_SOURCE_STOCK = "使用采集素材包中保存的采集源库存，按每个 SKU 的实际采集数量发布。";

export const OpportunityStockFields = () => (
  <>
    <Form.Item
      name="opportunity_inventory_rule"
      label="库存模式"
      extra={<Threshold field="minimum_source_stock" text={(count) => `两种模式均剔除采集源库存少于 ${count} 件或未知的 SKU，等于门槛的保留。`} />}
    >
      <Radio.Group
        options={[
          { value: "custom", label: "自定义库存" },
          { value: "source", label: "采集库存" },
        ]}
      />
    </Form.Item>
    <Form.Item name="minimum_source_stock" label="最少采集库存" rules={[SOURCE_STOCK_RULE]}>
      <SourceStockInput />
    </Form.Item>
  </>
);

export const PublishPricingFields = ({ rule, sourceStockText }: { rule: InventoryRule; sourceStockText: ReactNode }) => (
  <div className="shein-publish-pricing-grid">
    {rule === "custom" ? (
      <Form.Item name="publish_inventory" label="发布库存" rules={[{ required: true, message: "请输入发布库存" }]}>
        <InputNumber min={0} max={999_999} precision={0} />
      </Form.Item>
    ) : (
      <Form.Item label="发布库存">{sourceStockText}</Form.Item>
    )}
    <Form.Item name="publish_price_multiplier" label="发布价格倍率" rules={[{ required: true, message: "请输入发布价格倍率" }]}>
      <InputNumber min={0.01} max={1000} step={0.1} />
    </Form.Item>
  </div>
);

interface ThresholdProps {
  field: "minimum_source_stock" | "normal_minimum_source_stock";
  text: (count: number) => string;
}

/** A sentence that follows every edit of the threshold. */
export function Threshold({ field, text }: ThresholdProps) {
  const form = Form.useFormInstance<PublishFormValues>();
  const count = Form.useWatch(field, form);
  return text(count ?? (field === "minimum_source_stock" ? OPPORTUNITY_MINIMUM_STOCK : NORMAL_MINIMUM_STOCK));
}
