/*
 * Shows the fallback size in force and lets it and two substitution switches be changed in a
 * confirmed dialog. Opening copies the policy's `data` into `edited`; the fields work on that
 * copy, and confirming sends it through `policy.save`. The dialog closes only after a successful
 * save, so typed values survive a failure. Whenever a switch is on, an acknowledgement is needed
 * before the change can be applied, and any further edit withdraws it.
 */
import { Alert, Button, Checkbox } from "antd";
import { useState } from "react";
import type { SizePolicy } from "../../../contracts/core/publish-policies";
import { DecimalField } from "../../shared/fields/typed-fields";
import { numberProblem, type NumberLimits } from "../../shared/fields/number-limits";
import { LockedModal } from "../../shared/page/locked-modal";
import type { PolicyState } from "./use-policy";

/**
 * Stands in on the button for a missing policy or an empty value. The dialog's text names 48 as
 * well, so the two have to change together.
 */
const DEFAULT_SIZE = 48;
const SIZE_LIMITS: NumberLimits = { min: 1, max: 1000, decimals: 0 };

/**
 * `||` rather than `??`, so a stored 0 also reads as 48: `{ value: 0 }` gives 48, `{ value: 60 }`
 * gives 60.
 */
export const fallbackSize = (policy: SizePolicy | undefined) => policy?.value || DEFAULT_SIZE;

interface Props {
  policy: PolicyState<SizePolicy>;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** Left empty, the value is the Core's to choose. */
interface EditedSizePolicy {
  /**
   * A number as copied from the policy, text as soon as the field has been edited. Comparisons
   * therefore go through `Number`: "48" equals 48, while "" counts as 0 and so differs from 48.
   */
  value: number | string;
  fill_missing: boolean;
  first_skc: boolean;
}

/** A value that was typed is text, one that was read a number. */
const isSamePolicy = (edited: EditedSizePolicy, data: SizePolicy | undefined) =>
  (["value", "fill_missing", "first_skc"] as const).every((field) => Number(edited[field]) === Number(data?.[field]));

export function PublishSizePolicyToolbar({ policy, open, onOpenChange }: Props) {
  const { data, busy, error } = policy;
  const [edited, setEdited] = useState<EditedSizePolicy>();
  const [acknowledged, setAcknowledged] = useState(false);
  const [saved, setSaved] = useState(false);
  // Either switch lets values be filled in that were not measured, which is what the
  // acknowledgement is about. With both off, a new fallback value can be saved without it.
  const substitutes = Boolean(edited?.fill_missing || edited?.first_skc);

  const openDialog = () => {
    // A copy, so a later reading of the policy does not overwrite what is being typed. It is
    // undefined as long as there is no `data`; the form is then left out and the confirm button
    // disabled.
    setEdited(data && { value: data.value, fill_missing: data.fill_missing, first_skc: data.first_skc });
    setAcknowledged(false);
    setSaved(false);
    onOpenChange(true);
  };
  // Merges one field's change into the copy and leaves an undefined copy undefined. The
  // acknowledgement is cleared because it was given for the earlier combination of values.
  const change = (part: Partial<EditedSizePolicy>) => {
    setEdited((earlier) => earlier && { ...earlier, ...part });
    setAcknowledged(false);
  };
  const apply = async () => {
    // Stops before any request if the value breaks the limits, for example 0.5 or 1001. A 0 is
    // checked as empty text, just as the field displays it.
    if (numberProblem(edited?.value || "", SIZE_LIMITS)) return;
    // Later spreads win: the edited fields replace those of `data`, and fields of the policy that
    // the dialog does not edit are sent back unchanged.
    if (!(await policy.save({ ...data, ...edited, confirmed: substitutes && acknowledged }))) return;
    setSaved(true);
    onOpenChange(false);
  };

  return (
    <section className="psr-count" aria-label="全局发布尺码规则">
      <div className="policy-heading">
        <strong>全局发布尺码规则</strong>
        <Button size="small" disabled={!data || busy} onClick={openDialog}>
          兜底值：{fallbackSize(data)} cm · 设置
        </Button>
      </div>
      <small>
        作用于全部采集包和发布包（含旧包）的后续发布；不改原始采集数据，不修改已提交商品。
        {saved && " 配置已保存。"}
      </small>
      {error && !open && (
        <Alert type="error" title={error} action={<Button size="small" onClick={policy.reload}>重试</Button>} />
      )}
      <LockedModal
        title="全局发布尺码规则 · 确认变更"
        width={680}
        open={open}
        busy={busy}
        hasChanges={() => edited !== undefined && !isSamePolicy(edited, data)}
        okText="确认并应用到全部包"
        okButtonProps={{ disabled: !edited || (substitutes && !acknowledged) }}
        onOk={() => void apply()}
        onCancel={() => onOpenChange(false)}
      >
        <div className="policy-dialog">
          <p>
            对所有采集包、发布包的后续发布生效，包括旧包和未提交任务；不会改写原始尺寸或已经提交的商品。正在执行的任务沿用启动时配置，避免中途混用规则。
          </p>
          {error && <div className="psr-warning" role="alert">{error}</div>}
          {edited && (
            <div className="psr-panel">
              <Checkbox checked={edited.first_skc} disabled={busy} onChange={(event) => change({ first_skc: event.target.checked })}>
                多颜色共用尺码（首色优先，自动选择完整参考色）
              </Checkbox>
              <p>
                优先使用首色；首色尺码或测量不全时，按当前颜色顺序自动选择覆盖全部待发布尺码和已有实测项的完整颜色。已有实测项必须有真实有效参考值；所有颜色都缺失的必填项，才按已开启的兜底规则独立补值，不冒充实测。没有完整参考色且仍有尺寸冲突时停止提示。S
                不会套用到 M；只替换发布表单并记录原值、参考颜色，不改变 SKU、颜色顺序、库存或货号。
              </p>
              <Checkbox checked={edited.fill_missing} disabled={busy} onChange={(event) => change({ fill_missing: event.target.checked })}>
                缺失的必填尺寸使用配置值兜底
              </Checkbox>
              <label className="policy-value">
                兜底值（cm）
                <DecimalField
                  inputMode="numeric"
                  limits={SIZE_LIMITS}
                  value={String(edited.value || "")}
                  disabled={busy}
                  onChange={(value) => change({ value })}
                />
              </label>
              <p>
                留空时按 48 保存。已有真实值优先；启用多颜色共用时，以实际选定参考色的同尺码对应值为准。可选空字段不补，材质、成分、价格和库存不受影响。
              </p>
              <div className="psr-warning">
                补值不是真实测量。这不会改变 SHEIN 的审核、核价或上架流程，也不能保证商品不会直接展示。请仅在你已确认适用的发布流程中使用，上架前逐项更正。
              </div>
              {substitutes && (
                <div className="psr-confirm">
                  <Checkbox checked={acknowledged} disabled={busy} onChange={(event) => setAcknowledged(event.target.checked)}>
                    我确认使用上述发布补值规则，并将在上架前逐项人工核对、更改。
                  </Checkbox>
                </div>
              )}
            </div>
          )}
        </div>
      </LockedModal>
    </section>
  );
}
