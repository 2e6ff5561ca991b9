/*
 * Shows the fabric fallback rule as a checkbox whose change must be confirmed in a dialog. Ticking
 * or unticking only notes the wanted value and asks the parent to open the dialog; confirming
 * saves it through the passed policy state. The box itself shows `data`, so it moves only when the
 * Core's answer has arrived. A failed save leaves the dialog open with the error inside it; with
 * the dialog closed, an error appears next to a retry button.
 */
import { Alert, Button, Checkbox } from "antd";
import { useState } from "react";
import type { MaterialPolicy } from "../../../contracts/core/publish-policies";
import { LockedModal } from "../../shared/page/locked-modal";
import type { PolicyState } from "./use-policy";

interface Props {
  policy: PolicyState<MaterialPolicy>;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

export function PublishMaterialPolicyToolbar({ policy, open, onOpenChange }: Props) {
  const { data, busy, error } = policy;
  const [wanted, setWanted] = useState(false);
  const [acknowledged, setAcknowledged] = useState(false);

  // Drops the acknowledgement and error of an earlier attempt, so that a tick given once cannot
  // carry over to the next opening.
  const ask = (fallback: boolean) => {
    setWanted(fallback);
    setAcknowledged(false);
    policy.clearError();
    onOpenChange(true);
  };
  // Switching off sends `confirmed: false`, because only switching on asks for an acknowledgement.
  // `save` resolves with false on failure, and the dialog then stays open for another try.
  const apply = async () => {
    if (await policy.save({ fabric_fallback: wanted, confirmed: wanted && acknowledged })) onOpenChange(false);
  };

  return (
    <section className="psr-count" aria-label="服装材质兜底规则">
      <Checkbox checked={data?.fabric_fallback === true} disabled={!data || busy} onChange={(event) => ask(event.target.checked)}>
        服装材质匹配失败时使用 Fabric（上架前人工核对）
      </Checkbox>
      <small>
        普通发布和机会商品发布共用。优先匹配原材质；缺少对应针织或梭织选项时，按完整采集成分匹配主要材质。仍无法匹配时，按此开关决定是否使用
        Fabric。
      </small>
      {error && !open && (
        <Alert type="error" title={error} action={<Button size="small" onClick={policy.reload}>重试</Button>} />
      )}
      <LockedModal
        title="确认服装材质兜底规则"
        width={650}
        open={open}
        busy={busy}
        okText={wanted ? "确认启用" : "确认关闭"}
        okButtonProps={{ disabled: wanted && !acknowledged }}
        onOk={() => void apply()}
        onCancel={() => onOpenChange(false)}
      >
        <div className="policy-dialog">
          <p>
            开启后，原材质及主要成分均无法匹配时，发布表单使用该服装类目唯一可用的 Fabric 选项。原始材质、完整采集成分、价格和库存保持不变。
          </p>
          <p>目标类目没有 Fabric、类目不是服装或已有人工材质选择时，不强行覆盖。已运行任务沿用启动时配置，已提交商品不修改。</p>
          <div className="psr-warning">
            Fabric 是你确认使用的发布兜底，不等于原商品材质。必须在后台上架前人工核对，平台仍会执行正常校验和审核。
          </div>
          {error && <div className="psr-warning" role="alert">{error}</div>}
          {wanted && (
            <div className="psr-confirm">
              <Checkbox checked={acknowledged} disabled={busy} onChange={(event) => setAcknowledged(event.target.checked)}>
                我确认后续服装发布按此规则兜底，并在上架前人工核对材质。
              </Checkbox>
            </div>
          )}
        </div>
      </LockedModal>
    </section>
  );
}
