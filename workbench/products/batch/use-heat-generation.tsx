/*
 * Lets the seller put heat images into packs, in four steps: start checks that the market has
 * usable heat maps, the dialog asks for the mode, generate sends the request, and report explains
 * the result. The products are fixed when the dialog opens, and both its text and the request use
 * that fixed list. An empty list stands for the whole market, so the dialog says so before
 * anything runs.
 */
import { App, Radio } from "antd";
import { useState, type ReactNode } from "react";
import type { PackHeatResult } from "../../../contracts/core/packs";
import { isOutcomeUnknown } from "../../core-api/client";
import { listHeatMaps } from "../../core-api/heat-maps";
import { generatePackHeatMaps } from "../../core-api/packs";
import { marketLabel } from "../../shared/markets";
import { LockedModal } from "../../shared/page/locked-modal";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useLatestRequestController } from "../../shared/requests/latest-request";

/**
 * Keeps the warning short: of 13 failures 10 are listed, and a last line counts the other 3.
 */
const SHOWN_FAILURES = 10;
/**
 * "missing" fills gaps and leaves present heat images alone; "all" assigns them anew and
 * overwrites.
 */
type Mode = "missing" | "all";

/** Puts heat images into the packs of the ticked products, or of all of the market's. */
export function useHeatGeneration(market: string, productIds: readonly string[]) {
  const { message, modal } = App.useApp();
  const checks = useLatestRequestController();
  const [checking, setChecking] = useState(false);
  const [generating, setGenerating] = useState(false);
  const [open, setOpen] = useState(false);
  // As ticked when the seller asked: a refresh of the list must not turn a few products into all.
  const [targetIds, setTargetIds] = useState(productIds);
  const [mode, setMode] = useState<Mode>("missing");
  const warn = (title: string, content: ReactNode) => modal.warning({ title, content, okText: "我知道了", centered: true });

  const start = async () => {
    // A later check makes this one outdated; its answer then neither opens the dialog nor shows a
    // message.
    const check = checks.begin();
    setChecking(true);
    try {
      const heatMaps = await listHeatMaps({ status: "启用", targetMarket: market });
      if (!check.isCurrent()) return;
      // An enabled heat map without images is no use for generating, so at least one must have a
      // picture.
      if (heatMaps.some((item) => item.images.length > 0)) {
        // Every opening starts with the mode that overwrites nothing; an "all" chosen last time
        // must not carry over.
        setMode("missing");
        // These are the ticks of the render in which start was called, so ticks changed during the
        // check do not count.
        setTargetIds(productIds);
        setOpen(true);
      } else {
        warn("暂无可用热图", `当前${marketLabel(market)}站点还没有维护已启用的热图，请先到“防铺货核价图管理”添加热图。`);
      }
    } catch (error) {
      if (check.isCurrent()) message.error(errorMessageOr(error, "热图状态检查失败"));
    } finally {
      setChecking(false);
    }
  };

  // The order of the cases matters. Failures come first: 3 generated with 1 failed is a warning,
  // not a success. Then comes the market without packs, then success, where 3 generated and 2
  // skipped names both numbers. What remains is a run in which every pack was already complete.
  const report = ({ failure_count, failures, target_count, generated_count: generated, skipped_count: skipped }: PackHeatResult) => {
    if (failure_count > 0) {
      warn(
        "热图生成完成，但部分商品失败",
        <>
          <p>{`已生成 ${generated} 个，跳过 ${skipped}个，失败 ${failure_count} 个。`}</p>
          {failures.slice(0, SHOWN_FAILURES).map((failure) => (
            <div key={failure.product_id} className="muted-text">
              {`${failure.product_title || failure.product_id}：${failure.error_message || "未返回原因"}`}
            </div>
          ))}
          {failures.length > SHOWN_FAILURES && (
            <div className="muted-text">{`另有 ${failures.length - SHOWN_FAILURES} 个失败商品未展开。`}</div>
          )}
        </>,
      );
    } else if (!target_count) {
      message.info("当前站点没有可生成热图的商品采集素材包");
    } else if (generated) {
      message.success(`已生成 ${generated} 个商品采集素材包热图${skipped ? `，跳过 ${skipped} 个无需处理的采集素材包` : ""}`);
    } else {
      message.info("所选商品采集素材包的热图均已完整，无需重复生成");
    }
  };

  const generate = async () => {
    setGenerating(true);
    try {
      // Sends the list fixed at opening, not the present ticks, so the request matches what the
      // dialog announced.
      report(await generatePackHeatMaps({ target_market: market, product_ids: [...targetIds], mode }));
    } catch (error) {
      // When the outcome is unknown the Core may have done the work all the same, so the title
      // asks for a check instead of calling it failed.
      warn(isOutcomeUnknown(error) ? "热图生成结果待核对" : "无法生成热图", errorMessageOr(error, "热图生成失败，请稍后重试"));
    } finally {
      // Closes after a failure too; another try goes through start and its check again.
      setOpen(false);
      setGenerating(false);
    }
  };

  const dialog = (
    <LockedModal
      open={open}
      title="生成热图"
      width={520}
      okText="开始生成"
      cancelText="取消"
      busy={generating}
      onOk={() => void generate()}
      onCancel={() => setOpen(false)}
    >
      <p>
        {targetIds.length
          ? `将处理已勾选的 ${targetIds.length} 个商品。`
          : `当前未勾选商品，将处理${marketLabel(market)}站点的全部商品采集素材包。`}
      </p>
      <Radio.Group
        className="heat-modes"
        value={mode}
        disabled={generating}
        onChange={(event) => setMode(event.target.value as Mode)}
      >
        <Radio value="missing">
          生成缺失
          <small>只补充热图缺失的商品采集素材包，不覆盖已有热图。</small>
        </Radio>
        <Radio value="all">
          全部生成
          <small className="is-danger">重新分配热图，并覆盖已经生成的采集素材包热图。</small>
        </Radio>
      </Radio.Group>
    </LockedModal>
  );
  // heatBusy also covers the check before the dialog, when generating is still false.
  return { startHeat: () => void start(), generating, heatBusy: checking || generating, heatDialog: dialog };
}
