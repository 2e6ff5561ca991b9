/*
 * Collects the options for publishing one or more products and passes them to onSubmit. The loaded
 * context fills the form, and the chosen mode then decides which stores are offered and which
 * stock fields appear. Confirming runs the form's validation first; only valid values reach
 * submit, which compares the stores with those on offer once more before the caller hears of them.
 */
import { Alert, App, Form, InputNumber, Radio } from "antd";
import { useEffect } from "react";
import type { PublicationBatchOptions } from "../../contracts/core/publication";
import { LockedModal } from "../shared/page/locked-modal";
import {
  batchOptions,
  firstStoreId,
  initialFormValues,
  inventoryRuleInForce,
  NORMAL_MINIMUM_STOCK,
  OPPORTUNITY_MINIMUM_STOCK,
  storesForMode,
  type PublishFormValues,
} from "./publish-options";
import { StoreCheckboxGrid } from "./store-checkbox-grid";
import { usePublishContext } from "./use-publish-context";
import "./publish-dialog.css";

interface Props {
  open: boolean;
  productIds: readonly string[];
  /** For the ticked rows of a list. */
  batch: boolean;
  submitting: boolean;
  /**
   * Called only after the field rules and the store check have passed.
   */
  onSubmit: (options: PublicationBatchOptions) => void;
  onClose: () => void;
}

/**
 * Both thresholds share this rule: 1 and 999999 are accepted, while 0, fractions and an empty
 * field are refused.
 */
const STOCK_RULE = { required: true, type: "integer", min: 1, max: 999_999, message: "请输入 1–999999 的整数" } as const;
/**
 * One element can serve both threshold fields because Form.Item clones its child to pass in the
 * value and the change handler.
 */
const STOCK_INPUT = <InputNumber min={1} max={999_999} precision={0} suffix="件" />;

/** Chooses mode, stores, stock and price for the products; the Core publishes them in the background. */
export function PublishDialog({ open, productIds, batch, submitting, onSubmit, onClose }: Props) {
  const { message } = App.useApp();
  const [form] = Form.useForm<PublishFormValues>();
  const { context, loading } = usePublishContext();
  // useWatch gives undefined until the field is mounted, so the first render needs a default mode.
  const mode = Form.useWatch("publish_mode", form) ?? "normal";
  // The field for this rule exists only in opportunity mode; in normal mode the watch is empty and
  // "custom" is passed on.
  const opportunityRule = Form.useWatch("opportunity_inventory_rule", form) ?? "custom";
  // An empty list disables the confirm button and, once loading is over, brings up the text about
  // missing stores.
  const stores = storesForMode(context, mode);
  const normal = mode === "normal";
  // Only "custom" asks for a stock number to publish; with another rule the form explains that the
  // collected stock is used.
  const rule = inventoryRuleInForce(context, { publish_mode: mode, opportunity_inventory_rule: opportunityRule });

  // The context arrives after the first render, too late for initialValues. A new context object
  // fills the form again, over whatever was edited in the fields it sets.
  useEffect(() => {
    if (context) form.setFieldsValue(initialFormValues(context));
  }, [context, form]);

  const submit = (values: PublishFormValues) => {
    const options = batchOptions(context, productIds, values);
    // The field rule only demands one entry; this also catches an id that is no longer on offer.
    // With stores 1 and 2 offered and 2 and 3 ticked, the whole submission stops with the warning,
    // and store 2 is not sent alone.
    const offered = new Set(stores.map((store) => store.id));
    if (!options.store_credential_ids.length || options.store_credential_ids.some((id) => !offered.has(id))) {
      message.warning("请选择已启用且授权有效的店铺");
      return;
    }
    onSubmit(options);
  };

  return (
    <LockedModal
      className="publish-dialog"
      width={560}
      open={open}
      title={batch ? "多商品发布至店铺到 SHEIN" : "发布至店铺"}
      okText="确认发布"
      okButtonProps={{ disabled: !stores.length, danger: !normal }}
      busy={submitting}
      onOk={form.submit}
      onCancel={onClose}
    >
      <Form<PublishFormValues>
        form={form}
        layout="vertical"
        requiredMark={false}
        disabled={loading}
        initialValues={{ publish_mode: "normal" }}
        onValuesChange={({ publish_mode }: Partial<PublishFormValues>) => {
          // Stores depend on the mode, so a selection made in the former one may not be on offer
          // now. The new mode comes from the change itself, because the watched one still belongs
          // to the last render. Edits of other fields carry no publish_mode and leave the stores
          // alone.
          if (publish_mode) form.setFieldValue("store_credential_ids", firstStoreId(storesForMode(context, publish_mode)));
        }}
        onFinish={submit}
      >
        {normal && (
          <Alert
            className="automatic-color-publish-notice"
            type="info"
            showIcon
            title="多 SKC 保持一件商品；尺寸冲突只暂停当前商品，不再自动拆分子发布包。"
          />
        )}
        <Form.Item name="publish_mode" label="发布模式" rules={[{ required: true }]}>
          <Radio.Group
            options={[
              { value: "normal", label: "普通发布" },
              { value: "opportunity", label: "机会商品发布" },
            ]}
          />
        </Form.Item>
        <Form.Item
          name="store_credential_ids"
          label="发布店铺（可多选）"
          rules={[{ required: true, type: "array", min: 1, message: "请至少选择一个发布店铺" }]}
        >
          <StoreCheckboxGrid
            stores={stores}
            loading={loading}
            showQuota={normal}
            requiredProductCount={Math.max(1, productIds.length)}
          />
        </Form.Item>
        {!loading && !stores.length && <p className="publish-dialog-no-store">{noStoreText(normal)}</p>}
        {normal ? (
          <Form.Item
            name="normal_minimum_source_stock"
            label="最低采集库存"
            rules={[STOCK_RULE]}
            extra={<Threshold field="normal_minimum_source_stock" text={(count) => `采集库存少于 ${count} 件或未知、异常的 SKU 不发布；等于门槛的保留。只过滤本次发布，不删除原始 SKU，并记住上次设置。`} />}
          >
            {STOCK_INPUT}
          </Form.Item>
        ) : (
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
            <Form.Item name="minimum_source_stock" label="最少采集库存" rules={[STOCK_RULE]}>
              {STOCK_INPUT}
            </Form.Item>
          </>
        )}
        <div className="shein-publish-pricing-grid">
          {rule === "custom" ? (
            <Form.Item name="publish_inventory" label="发布库存" rules={[{ required: true, message: "请输入发布库存" }]}>
              <InputNumber min={0} max={999_999} precision={0} />
            </Form.Item>
          ) : (
            <Form.Item label="发布库存">
              {normal ? (
                <Threshold field="normal_minimum_source_stock" text={(count) => `使用采集原库存，仅发布采集库存不少于 ${count} 件的 SKU。`} />
              ) : (
                "使用采集素材包中保存的采集源库存，按每个 SKU 的实际采集数量发布。"
              )}
            </Form.Item>
          )}
          <Form.Item name="publish_price_multiplier" label="发布价格倍率" rules={[{ required: true, message: "请输入发布价格倍率" }]}>
            <InputNumber min={0.01} max={1000} step={0.1} />
          </Form.Item>
        </div>
      </Form>
    </LockedModal>
  );
}

/**
 * The opportunity text names the browser environment, since that mode publishes through it.
 */
const noStoreText = (normal: boolean) =>
  normal ? "当前站点没有可发布的店铺" : "没有已绑定浏览器环境的店铺，机会商品须通过店铺的浏览器环境发布";

interface ThresholdProps {
  field: "minimum_source_stock" | "normal_minimum_source_stock";
  text: (count: number) => string;
}

/** A sentence that follows every edit of the threshold. */
function Threshold({ field, text }: ThresholdProps) {
  // Takes the form from context, so this component has to be rendered inside the Form.
  const form = Form.useFormInstance<PublishFormValues>();
  const count = Form.useWatch(field, form);
  // A cleared InputNumber holds null, so the sentence then names the default of its own field
  // instead of a blank.
  return text(count ?? (field === "minimum_source_stock" ? OPPORTUNITY_MINIMUM_STOCK : NORMAL_MINIMUM_STOCK));
}
