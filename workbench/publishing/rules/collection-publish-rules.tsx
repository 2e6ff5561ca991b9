/*
 * Reads three policies, tells each in one line and hands their states to the toolbars that edit
 * them. A toolbar saves through the same state object that the summary reads, so a change shows in
 * both without further wiring. The policies are independent: one that fails leaves the others
 * readable and editable. Which dialog is open is kept here, since the header depends on it.
 */
import { Alert, Button } from "antd";
import { useId, useState } from "react";
import type { BlockedCategories, MaterialPolicy, SizePolicy } from "../../../contracts/core/publish-policies";
import { OUTCOME_UNKNOWN } from "../../shared/requests/error-message";
import { BLOCKED_CATEGORIES, BlockedCategoryPolicyToolbar, isBlocked } from "./blocked-category-policy";
import { PublishMaterialPolicyToolbar } from "./publish-material-policy";
import { fallbackSize, PublishSizePolicyToolbar } from "./publish-size-policy";
import { usePolicy, type PolicyState } from "./use-policy";
import "./collection-publish-rules.css";

/**
 * Declared outside the component so that each render hands usePolicy the same objects.
 */
const CATEGORIES = {};
const SIZES = { fill_missing: false };
const MATERIALS = { fabric_fallback: false };

/** The rules for every later collection and publication: told in one line each, changed in the panel below. */
export function CollectionPublishRules() {
  const categories = usePolicy<BlockedCategories>("/api/blocked-category-policy", CATEGORIES, {
    reading: "类目规则读取失败，请重试",
    saving: "保存失败，原规则未改变",
  });
  const sizes = usePolicy<SizePolicy>("/api/publish-size-policy", SIZES, { reading: "读取失败", saving: "保存失败" });
  const materials = usePolicy<MaterialPolicy>("/api/publish-material-policy", MATERIALS, {
    reading: "读取材质规则失败",
    saving: "保存材质规则失败",
  });
  // The button that changes this is disabled while a policy is busy or a dialog is open, so the
  // panel cannot be folded away in the middle of a change.
  const [expanded, setExpanded] = useState(false);
  // A single value for both dialogs, so opening one closes the other.
  const [dialog, setDialog] = useState<"size" | "material">();
  // Ties the button to the panel. The panel is hidden, not unmounted, so the id stays valid and
  // the toolbars keep their local state while it is folded.
  const panelId = useId();

  // Only entries with an error remain, in the order of the summaries. They are joined into one
  // alert, shown while the panel is folded.
  const failures = [
    ["禁采/禁发类目", categories.error],
    ["尺码规则", sizes.error],
    ["材质规则", materials.error],
  ].filter(([, error]) => error);

  return (
    <section className="collection-publish-rules" aria-label="采集与发布规则">
      <div className="collection-publish-rules-header">
        <strong>采集与发布规则</strong>
        <div className="collection-publish-rules-summary">
          <span data-rule-summary="category">{summaryOf(categories, "禁采/禁发类目", categorySummary)}</span>
          <span data-rule-summary="size">{summaryOf(sizes, "尺码规则", sizeSummary)}</span>
          <span data-rule-summary="material">
            {summaryOf(materials, "Fabric", (policy) => `Fabric：${policy.fabric_fallback ? "开启" : "关闭"}`)} · 上架前须人工核对
          </span>
        </div>
        <Button
          size="small"
          aria-expanded={expanded}
          aria-controls={panelId}
          disabled={categories.busy || sizes.busy || materials.busy || dialog !== undefined}
          onClick={() => setExpanded(!expanded)}
        >
          {expanded ? "收起设置" : "展开设置"}
        </Button>
      </div>
      {!expanded && failures.length > 0 && (
        <Alert
          type="error"
          title={`${failures.map(([label, error]) => `${label}：${error}`).join("；")}。请展开设置核对或重试。`}
        />
      )}
      <div id={panelId} className="collection-publish-rules-settings" hidden={!expanded}>
        <BlockedCategoryPolicyToolbar policy={categories} />
        <PublishSizePolicyToolbar
          policy={sizes}
          open={dialog === "size"}
          onOpenChange={(open) => setDialog(open ? "size" : undefined)}
        />
        <PublishMaterialPolicyToolbar
          policy={materials}
          open={dialog === "material"}
          onOpenChange={(open) => setDialog(open ? "material" : undefined)}
        />
      </div>
    </section>
  );
}

/**
 * The order of the checks matters. An unknown outcome is an error too, so it is tested before the
 * general case, which would call it a failure. An error with data present means that an operation
 * failed, and one without data that the read failed. The settled text appears only when there is
 * data, no error and nothing running.
 */
function summaryOf<Policy>(state: PolicyState<Policy>, label: string, settled: (policy: Policy) => string): string {
  if (state.error === OUTCOME_UNKNOWN) return `${label}：操作结果待核对`;
  if (state.error) return `${label}：${state.data ? "操作失败，请核对" : "读取失败"}`;
  if (!state.data) return `${label}：读取中…`;
  return state.busy ? `${label}：保存中…` : settled(state.data);
}

/**
 * With { women_wedding: false } only "大码女士婚礼服饰" is listed, because the key that is absent counts
 * as blocked. If both are false the list is empty and "未启用" stands in.
 */
function categorySummary(policy: BlockedCategories): string {
  const blocked = BLOCKED_CATEGORIES.filter(({ key }) => isBlocked(policy, key)).map(({ caption }) => caption);
  return `禁采/禁发：${blocked.join("、") || "未启用"}`;
}

const onOff = (on: boolean) => (on ? "开" : "关");

/**
 * A value of 0 with fill_missing on and first_skc off reads "尺码：缺失兜底开（48 cm） · 完整参考色关". The size
 * is shown even when filling in is off.
 */
const sizeSummary = (policy: SizePolicy) =>
  `尺码：缺失兜底${onOff(policy.fill_missing)}（${fallbackSize(policy)} cm） · 完整参考色${onOff(policy.first_skc)}`;
