// The fields that every publish form shows: mode, stores, stock and price.
import { Alert, Button, Form, Radio } from "antd";
import type { ReactNode } from "react";
import { LEAST_SOURCE_STOCK, PRICE_MULTIPLIER, PUBLISHED_STOCK } from "../../../contracts/checks/publication-limits";
import type { StoreCredential } from "../../../contracts/core/stores";
import { NumberField } from "../../shared/fields/typed-fields";
import { numberProblem, numberRule, type NumberLimits } from "../../shared/fields/number-limits";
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

/**
 * The option values go unchanged into the batch's `mode`, so they must stay valid `PublishMode`
 * texts.
 */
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
  /**
   * Holds back the note about missing stores, so that an empty list is not reported while it is
   * still being read.
   */
  loading: boolean;
  /** Given while the stores could not be read. */
  onRetry: (() => void) | undefined;
  normal: boolean;
  /**
   * Raised to at least 1 before it reaches the grid, so the quota hint is worked out for one
   * product even when the count is 0.
   */
  productCount: number;
}

/**
 * The form item hands `value`, `onChange` and `id` to its direct child, so the grid must stay the
 * only child. Below it, an empty list is explained either as a failed read with a retry button,
 * when `onRetry` is given, or as a lack of stores for the mode.
 */
export const PublishStoresField = ({ stores, loading, onRetry, normal, productCount }: StoresProps) => (
  <>
    <Form.Item
      name="store_credential_ids"
      label="发布店铺（可多选）"
      rules={[{ required: true, type: "array", min: 1, message: "请至少选择一个发布店铺" }]}
    >
      <StoreCheckboxGrid stores={stores} loading={loading} showQuota={normal} requiredProductCount={Math.max(1, productCount)} />
    </Form.Item>
    {!loading && !stores.length && (
      <p className="publish-dialog-no-store">
        {onRetry ? "店铺加载失败" : noStoreText(normal)}
        {onRetry && (
          <Button type="link" size="small" disabled={false} onClick={onRetry}>
            重试
          </Button>
        )}
      </p>
    )}
  </>
);

/**
 * Defined after its user, which works because it is called only on rendering, when the module has
 * been evaluated.
 */
const noStoreText = (normal: boolean) =>
  normal ? "当前站点没有可发布的店铺" : "没有已绑定浏览器环境的店铺，机会商品须通过店铺的浏览器环境发布";

/**
 * The message is built from the same limits that the rule checks, so the range shown and the range
 * enforced can't drift apart. `Threshold` uses these limits too.
 */
const SOURCE_STOCK: NumberLimits = {
  ...LEAST_SOURCE_STOCK,
  missing: `请输入 ${LEAST_SOURCE_STOCK.min}–${LEAST_SOURCE_STOCK.max} 的整数`,
};
const INVENTORY_RULES = [numberRule({ ...PUBLISHED_STOCK, missing: "请输入发布库存" })];
const MULTIPLIER_RULES = [numberRule({ ...PRICE_MULTIPLIER, missing: "请输入发布价格倍率" })];

interface SourceStockProps {
  name: ThresholdProps["field"];
  label: string;
  extra?: ReactNode;
}

/**
 * `name` is limited to the two threshold fields, so that `Threshold` can watch whichever field is
 * shown here.
 */
export const SourceStockField = ({ name, label, extra }: SourceStockProps) => (
  <Form.Item name={name} label={label} rules={[numberRule(SOURCE_STOCK)]} extra={extra}>
    <NumberField suffix="件" />
  </Form.Item>
);

export const OPPORTUNITY_SOURCE_STOCK = "使用采集素材包中保存的采集源库存，按每个 SKU 的实际采集数量发布。";

/**
 * The explanation under the stock mode watches `minimum_source_stock`, the field rendered below
 * it, and so changes while that one is edited.
 */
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
    <SourceStockField name="minimum_source_stock" label="最少采集库存" />
  </>
);

/**
 * Under the "source" rule the item has no `name`: nothing is bound or validated, and
 * `batchOptions` sends null for the published stock. The multiplier is asked for under both rules.
 */
export const PublishPricingFields = ({ rule, sourceStockText }: { rule: InventoryRule; sourceStockText: ReactNode }) => (
  <div className="shein-publish-pricing-grid">
    {rule === "custom" ? (
      <Form.Item name="publish_inventory" label="发布库存" rules={INVENTORY_RULES}>
        <NumberField />
      </Form.Item>
    ) : (
      <Form.Item label="发布库存">{sourceStockText}</Form.Item>
    )}
    <Form.Item name="publish_price_multiplier" label="发布价格倍率" rules={MULTIPLIER_RULES}>
      <NumberField />
    </Form.Item>
  </div>
);

interface ThresholdProps {
  field: "minimum_source_stock" | "normal_minimum_source_stock";
  text: (count: number) => string;
}

/** A sentence that follows every edit of the threshold. */
export function Threshold({ field, text }: ThresholdProps) {
  // Takes the form from the surrounding `Form`, so this component must be rendered inside one.
  const form = Form.useFormInstance<PublishFormValues>();
  const count = Form.useWatch(field, form);
  // An empty or out-of-range entry is not quoted in the sentence. While the opportunity field is
  // cleared, its value is null and the text says 3; for the normal field it says 1. These are the
  // same defaults that `batchOptions` uses for a missing value.
  const isThreshold = typeof count === "number" && !numberProblem(count, SOURCE_STOCK);
  return text(isThreshold ? count : field === "minimum_source_stock" ? OPPORTUNITY_MINIMUM_STOCK : NORMAL_MINIMUM_STOCK);
}
