/*
 * Shows the publish form and turns its values into a batch. The basis read for the active market
 * comes from the hook, seeds the form through an effect and settles which stores count as offered.
 * The watched mode and stock rule decide which stock fields appear and whether a published stock
 * can be typed in. On finish the values become batch options, are checked against the offered
 * stores and only then go to the caller through `onSubmit`.
 */
import { App, Form } from "antd";
import { useEffect } from "react";
import type { PublicationBatchOptions } from "../../../contracts/core/publication";
import { PublishDialogFrame } from "./publish-dialog-frame";
import {
  OPPORTUNITY_SOURCE_STOCK,
  OpportunityStockFields,
  PublishPricingFields,
  SourceStockField,
  Threshold,
} from "./publish-form-fields";
import {
  batchOptions,
  initialFormValues,
  inventoryRuleInForce,
  storesForMode,
  type PublishFormValues,
} from "./publish-options";
import { readPublishContext } from "./read-publish-basis";
import { usePublishBasis } from "./use-publish-basis";

const TEXTS = {
  noStore: "当前站点没有已启用且授权有效的店铺，请先在“希音店铺后台管理”完成授权",
  failed: "发布配置或 SHEIN 店铺加载失败，请重试",
};

interface Props {
  open: boolean;
  productIds: readonly string[];
  /** The products by name. */
  subject: string;
  /** For the ticked rows of a list. */
  batch: boolean;
  submitting: boolean;
  onSubmit: (options: PublicationBatchOptions) => void;
  onClose: () => void;
}

/** Chooses mode, stores, stock and price for the products; the Core publishes them in the background. */
export function PublishDialog({ open, productIds, subject, batch, submitting, onSubmit, onClose }: Props) {
  const { message } = App.useApp();
  const [form] = Form.useForm<PublishFormValues>();
  const { basis: context, loading, retry } = usePublishBasis(readPublishContext, TEXTS);
  // Watching yields undefined until the field is registered; the fallback equals the mode that
  // `initialFormValues` sets.
  const mode = Form.useWatch("publish_mode", form) ?? "normal";
  // The field is rendered only in opportunity mode, so this fallback has no effect on normal
  // publishing, where the settings decide.
  const opportunityRule = Form.useWatch("opportunity_inventory_rule", form) ?? "custom";
  const stores = storesForMode(context, mode);
  const normal = mode === "normal";
  const rule = inventoryRuleInForce(context, { publish_mode: mode, opportunity_inventory_rule: opportunityRule });

  useEffect(() => {
    // Each newly read context overwrites what the form holds. The normal threshold is added here
    // because `initialFormValues` knows only the basis, which lacks it.
    if (context) form.setFieldsValue({ ...initialFormValues(context), normal_minimum_source_stock: context.normalMinimumStock });
  }, [context, form]);

  const submit = (values: PublishFormValues) => {
    const options = batchOptions(context, productIds, values);
    // The choice is checked against the stores of the current mode. An id that is fine in normal
    // mode is refused in opportunity mode when `hubBoundStoreIds` lacks it, and one such id stops
    // the whole submission.
    const offered = new Set(stores.map((store) => store.id));
    if (!options.store_credential_ids.length || options.store_credential_ids.some((id) => !offered.has(id))) {
      message.warning("请选择已启用且授权有效的店铺");
      return;
    }
    onSubmit(options);
  };

  return (
    <PublishDialogFrame
      open={open}
      title={batch ? "多商品发布至店铺到 SHEIN" : "发布至店铺"}
      subject={subject}
      okText="确认发布"
      form={form}
      basis={context}
      loading={loading}
      onRetry={retry}
      mode={mode}
      productCount={productIds.length}
      submitting={submitting}
      onFinish={submit}
      onClose={onClose}
    >
      {normal ? (
        <SourceStockField
          name="normal_minimum_source_stock"
          label="最低采集库存"
          extra={<Threshold field="normal_minimum_source_stock" text={(count) => `采集库存少于 ${count} 件或未知、异常的 SKU 不发布；等于门槛的保留。只过滤本次发布，不删除原始 SKU，并记住上次设置。`} />}
        />
      ) : (
        <OpportunityStockFields />
      )}
      <PublishPricingFields
        rule={rule}
        sourceStockText={
          normal ? (
            <Threshold field="normal_minimum_source_stock" text={(count) => `使用采集原库存，仅发布采集库存不少于 ${count} 件的 SKU。`} />
          ) : (
            OPPORTUNITY_SOURCE_STOCK
          )
        }
      />
    </PublishDialogFrame>
  );
}
