/*
 * Shows a form for publishing one pack and sends it along one of two paths. The basis that is read
 * fills the form, and the watched mode then decides which stores are offered and which stock rule
 * applies. On confirmation the chosen stores are checked against that offer, and the matching path
 * runs inside the caller's submit. The normal path goes through publishPack store by store and
 * reads a collected result; the other makes one request for all stores and handles its own errors.
 * Both close the dialog first and report afterwards.
 */
import { App, Form } from "antd";
import { useEffect } from "react";
import type { MaterialPack } from "../../../contracts/core/packs";
import { isOutcomeUnknown } from "../../core-api/client";
import { createOpportunityPublishTask } from "../../core-api/publication";
import { PublishDialogFrame } from "../../publishing/dialog/publish-dialog-frame";
import {
  OPPORTUNITY_SOURCE_STOCK,
  OpportunityStockFields,
  PublishPricingFields,
} from "../../publishing/dialog/publish-form-fields";
import {
  initialFormValues,
  inventoryRuleInForce,
  OPPORTUNITY_MINIMUM_STOCK,
  storesForMode,
  type PublishFormValues,
} from "../../publishing/dialog/publish-options";
import { readPublishBasis } from "../../publishing/dialog/read-publish-basis";
import { showBlockedStoresWarning } from "../../publishing/dialog/store-preflight";
import { usePublishBasis } from "../../publishing/dialog/use-publish-basis";
import { errorMessageOr } from "../../shared/requests/error-message";
import { opportunityText, publishOutcome, publishPack } from "./submit-pack-publish";

/**
 * Kept outside the component, so each render hands the hook the same object.
 */
const TEXTS = { noStore: "当前站点没有已启用且授权有效的 SHEIN 店铺", failed: "SHEIN 店铺加载失败" };

interface Props {
  pack: MaterialPack;
  skcCount: number;
  submitting: boolean;
  /** Runs one submission at a time. */
  submit: (submission: () => Promise<void>) => Promise<void>;
  onClose: () => void;
}

/** Mounted for one publication of the pack; the Core does the work in the background. */
export function PublishPackDialog({ pack, skcCount, submitting, submit, onClose }: Props) {
  // Both come from the App context, so a message or modal stays on screen after onClose has
  // removed this dialog.
  const { message, modal } = App.useApp();
  const [form] = Form.useForm<PublishFormValues>();
  const { basis, loading, retry } = usePublishBasis(readPublishBasis, TEXTS);
  // useWatch gives undefined until the field is registered, so the first render falls back to the
  // normal mode.
  const mode = Form.useWatch("publish_mode", form) ?? "normal";
  const opportunityRule = Form.useWatch("opportunity_inventory_rule", form) ?? "custom";
  const normal = mode === "normal";
  const stores = storesForMode(basis, mode);
  // Both publish functions and the pricing fields use this one value, so the rule shown is also
  // the rule sent.
  const rule = inventoryRuleInForce(basis, { publish_mode: mode, opportunity_inventory_rule: opportunityRule });

  useEffect(() => {
    // This waits for the basis because the initial values are derived from it. A later basis
    // object writes them into the form again, over what was typed in those fields.
    if (basis) form.setFieldsValue(initialFormValues(basis));
  }, [basis, form]);

  // A stock number is passed on only under the custom rule, and an emptied field becomes
  // undefined, which publishPack leaves out of the draft. A missing multiplier counts as 1.
  const publishNormally = async (values: PublishFormValues, storeIds: readonly string[]) => {
    const result = await publishPack({
      packId: pack.id,
      skcCount,
      stores: basis?.stores ?? [],
      storeIds,
      inventory: rule === "custom" ? (values.publish_inventory ?? undefined) : undefined,
      priceMultiplier: values.publish_price_multiplier ?? 1,
    });
    // With nothing but failures or repeated stores the dialog stays open, and the seller can
    // change the choice and try again.
    if (result.submitted.length || result.blocked.length || result.unanswered) onClose();
    // Blocked stores get their own warning below, which replaces this text unless an answer was
    // lost. With one store blocked and one unanswered, both appear, because the seller must still
    // check the unanswered one.
    if (!result.blocked.length || result.unanswered) {
      const { kind, text } = publishOutcome(result);
      message[kind](text);
    }
    if (!result.blocked.length) return;
    showBlockedStoresWarning(modal, result.blocked, result.submitted);
    // Reached only when a store was blocked; without blocked stores, publishOutcome has already
    // dealt with the failures. Just the first one is shown.
    if (result.failures[0]) message.error(result.failures[0]);
  };

  // All stores go into one request, and the answer splits into created tasks and skipped
  // combinations. Unlike the normal path, an emptied stock or multiplier is sent as null, and the
  // stock key is present only under the custom rule.
  const publishOpportunity = async (values: PublishFormValues, storeIds: string[]) => {
    try {
      const { tasks, skipped } = await createOpportunityPublishTask({
        product_ids: [pack.product_id],
        store_credential_ids: storeIds,
        publish_inventory_rule: rule,
        minimum_source_stock: values.minimum_source_stock ?? OPPORTUNITY_MINIMUM_STOCK,
        ...(rule === "custom" && { publish_inventory: values.publish_inventory ?? null }),
        publish_price_multiplier: values.publish_price_multiplier ?? null,
        confirm_live_submit: true,
      });
      onClose();
      if (!skipped.length) {
        message.success(`已创建 ${tasks.length} 个机会商品发布任务，正在后台处理；可在发布商品记录查看进度`);
      } else if (tasks.length) {
        message.warning(`已创建 ${tasks.length} 个机会商品发布任务，另有 ${skipped.length} 个组合被跳过；可在发布商品记录查看进度`);
      } else {
        // Nothing was created, so the reasons matter more than a count. The list stops at ten: 25
        // skipped combinations give the number 25 and ten reasons.
        modal.warning({
          centered: true,
          title: "没有创建机会商品发布任务",
          okText: "我知道了",
          content: (
            <>
              <div>已跳过 {skipped.length} 个商品与店铺组合。</div>
              {skipped.slice(0, 10).map(({ reason }, index) => (
                // oxlint-disable-next-line react/no-array-index-key -- The list is shown once and never changes.
                <div key={index} className="muted-text">
                  {opportunityText(reason)}
                </div>
              ))}
            </>
          ),
        });
      }
    } catch (error) {
      // A failed request never reaches onClose, so the form stays open with its values. The title
      // separates an unknown outcome, where tasks may exist, from a plain failure.
      modal.error({
        centered: true,
        title: isOutcomeUnknown(error) ? "机会商品发布任务待核对" : "机会商品发布任务创建失败",
        content: opportunityText(errorMessageOr(error, "请稍后重试")),
      });
    }
  };

  const publish = (values: PublishFormValues) => {
    const storeIds = [...new Set(values.store_credential_ids)];
    // The form can still hold ids picked under the other mode, so the choice is compared with the
    // stores of the present mode. One id outside them stops the whole submission, as does an empty
    // choice.
    const offered = new Set(stores.map((store) => store.id));
    if (!storeIds.length || storeIds.some((id) => !offered.has(id))) {
      message.warning(normal ? "请选择已启用且授权有效的 SHEIN 店铺" : "请选择已启用、已授权且已绑定浏览器环境的 希音店铺后台管理");
      return;
    }
    void submit(() => (normal ? publishNormally(values, storeIds) : publishOpportunity(values, storeIds)));
  };

  return (
    <PublishDialogFrame
      open
      title="发布到 SHEIN"
      subject={pack.title}
      okText="确认并发布"
      form={form}
      basis={basis}
      loading={loading}
      onRetry={retry}
      mode={mode}
      productCount={1}
      submitting={submitting}
      onFinish={publish}
      onClose={onClose}
    >
      {!normal && <OpportunityStockFields />}
      <PublishPricingFields
        rule={rule}
        sourceStockText={normal ? "使用采集原库存，原库存为 0 的 SKU 将被移除。" : OPPORTUNITY_SOURCE_STOCK}
      />
    </PublishDialogFrame>
  );
}
