/*
 * Shows one checkbox for each blockable category and saves a change as soon as it is clicked. The
 * parent owns the policy state, and this component keeps only the note that the last save
 * succeeded. Until the policy is read, the boxes are ticked, because an absent entry counts as
 * blocked, and disabled, so that this assumption cannot be edited.
 */
import { Alert, Button, Checkbox } from "antd";
import { useState } from "react";
import type { BlockedCategories } from "../../../contracts/core/publish-policies";
import type { PolicyState } from "./use-policy";

/**
 * Summaries elsewhere use this list too, so an entry added here appears both as a checkbox and in
 * their text.
 */
export const BLOCKED_CATEGORIES: readonly { key: keyof BlockedCategories; caption: string; hint: string }[] = [
  { key: "women_wedding", caption: "女士婚礼服饰", hint: "Women Wedding / Boda Mujer" },
  { key: "women_plus_wedding", caption: "大码女士婚礼服饰", hint: "Women Plus Wedding / Boda Mujer Plus" },
];

/** A category that the policy does not mention is blocked. */
export const isBlocked = (policy: Partial<BlockedCategories> | undefined, key: keyof BlockedCategories) =>
  policy?.[key] !== false;

export function BlockedCategoryPolicyToolbar({ policy }: { policy: PolicyState<BlockedCategories> }) {
  const { data, busy, error } = policy;
  const [saved, setSaved] = useState(false);
  // Sends just the category that was clicked. The note is cleared first, so it is gone while the
  // save runs and returns only if save resolves to true.
  const block = async (category: keyof BlockedCategories, blocked: boolean) => {
    setSaved(false);
    setSaved(await policy.save({ category, blocked }));
  };
  return (
    <section className="psr-count" aria-label="禁止采集与发布类目">
      <strong>禁止采集与发布类目</strong>
      <div className="policy-choices">
        {BLOCKED_CATEGORIES.map(({ key, caption, hint }) => (
          <Checkbox
            key={key}
            title={hint}
            checked={isBlocked(data, key)}
            disabled={!data || busy}
            onChange={(event) => void block(key, event.target.checked)}
          >
            {caption}
          </Checkbox>
        ))}
      </div>
      <small>
        当前账号本机规则，默认勾选；包含子类目。按实际类目路径识别，新采集入库和后续发布都会检查，已有商品不删除。
        {saved && " 已保存。"}
        {!data && !error && " 正在读取配置…"}
      </small>
      {error && (
        <Alert
          type="error"
          title={error}
          action={
            <Button size="small" disabled={busy} onClick={policy.reload}>
              重新读取
            </Button>
          }
        />
      )}
    </section>
  );
}
