/*
 * Shows how a pack's collected sizes are converted for publication and offers to split the pack
 * into one per colour. The state belongs to useOutfitSizes: the dialog calls its methods and
 * renders the preview, plan, result and messages it returns. Control runs in a fixed order,
 * because the preview brings up the split section, the plan read there brings up the final button,
 * and that button starts the split.
 */
import { Button } from "antd";
import type { MultipartSizePreview, SizeField } from "./size-publish-api";
import { bringIntoView } from "../../shared/document/bring-into-view";
import { LockedModal } from "../../shared/page/locked-modal";
import { DialogEntry } from "../dialog-entry";
import { measurementText } from "./measurement-text";
import { SizeTable } from "./size-table";
import { useOutfitSizes, type OutfitSizes } from "./use-outfit-sizes";

interface Props {
  /**
   * Also the key of the entry, so a different pack remounts it and drops the dialog state of the
   * previous one. An empty id disables the button.
   */
  packId: string;
  /**
   * Handed on to useOutfitSizes. It may be left out, as the size reuse dialog does when it shows
   * this button.
   */
  onChanged?: (() => void) | undefined;
}

/** What a publication submits for the pack's sizes, with the way to one pack per colour. */
export const MultipartSizePublishButton = ({ packId, onChanged }: Props) => (
  <DialogEntry key={packId} caption="套装尺寸" disabled={!packId}>
    {(close) => <OutfitSizesDialog packId={packId} onChanged={onChanged} onClose={close} />}
  </DialogEntry>
);

/**
 * Closing is blocked only during a split, the one step here that creates packs; a preview or a
 * plan may be abandoned midway. The error and notice boxes use their text as key, so a new message
 * mounts a new element and bringIntoView runs for it. Without the key React would update the old
 * element in place and the message could stay out of sight.
 */
function OutfitSizesDialog({ packId, onChanged, onClose }: Props & { onClose: () => void }) {
  const sizes = useOutfitSizes(packId, onChanged);
  // One value names the running step: "preview", "split-preview" or "split", and undefined when
  // idle. Each button compares it with its own step for the spinner and with undefined for being
  // disabled, so these buttons cannot start two steps at once.
  const { preview, running } = sizes;
  return (
    <LockedModal
      open
      width="min(1100px, calc(100vw - 24px))"
      className="pack-dialog msp-modal"
      title="套装尺寸"
      busy={running === "split"}
      onCancel={onClose}
      footer={
        <div className="msp-footer">
          <span className="msp-footer-note">区间取中值 · 复合长度取第一值 · 原始尺寸保留</span>
          <Button disabled={running === "split"} onClick={onClose}>
            关闭
          </Button>
          <Button loading={running === "preview"} disabled={running !== undefined} onClick={() => void sizes.readPreview()}>
            刷新尺寸预览
          </Button>
        </div>
      }
    >
      <div className="size-dialog msp-panel">
        <p>
          发布时自动匹配套装部件：上身尺寸优先对应上衣，腰臀尺寸优先对应下装；衣长、裤长、裙长分别匹配。区间取中间值，小数四舍五入；Length
          斜杠复合长度按第一值转换，不取平均，无需保存设置。
        </p>
        {running === "preview" && <p role="status">正在读取商品尺寸并计算提交值…</p>}
        {sizes.error && (
          <div key={sizes.error} ref={bringIntoView} className="psr-warning msp-error" role="alert">
            {sizes.error}
          </div>
        )}
        {sizes.notice && (
          <div key={sizes.notice} ref={bringIntoView} className="psr-success msp-success" role="status">
            {sizes.notice}
          </div>
        )}
        {preview && <Conversions preview={preview} />}
        {preview && <ColorSplit preview={preview} sizes={sizes} />}
      </div>
    </LockedModal>
  );
}

/**
 * The original is shown in the unit it was collected in, the submitted value in cm. A field with
 * an error shows that text in place of a submitted value, and one such field is enough for the
 * general warning above the table. The message for a pack without sizes depends on preview.rows
 * and not on the flattened lines, so sizes without any fields give a table with heads only.
 */
function Conversions({ preview }: { preview: MultipartSizePreview }) {
  // One line for each measurement, still paired with its size: two sizes of three fields each give
  // six lines. A row without fields adds none.
  const lines = preview.rows.flatMap((row) => (row.fields ?? []).map((field) => ({ row, field })));
  return (
    <>
      <div className="msp-summary">
        <strong>
          {preview.color_count} 个颜色 · {preview.sku_count} 个 SKU
        </strong>
        <span>自动规则已启用</span>
      </div>
      <ul className="psr-note msp-note">
        <li>10–12 自动换算为 11；10–11 先取 10.5，再四舍五入为 11。106–72 按同样规则换算为 89。</li>
        <li>复合长度 60.0/56.1 cm 按斜杠前主长度转换为 60 cm；完整原值保留，第二个数值不作为区间上限或下限。</li>
        <li>下表是原始尺寸换算预览，实际提交字段按目标类目匹配。原始测量保留，缺失数据与真实冲突会明确提示。</li>
      </ul>
      {lines.some(({ field }) => field.error) && (
        <div className="psr-warning msp-warning">部分来源尺寸无法识别，请核对下方提示。</div>
      )}
      {preview.rows.length ? (
        <SizeTable
          className="msp-table-wrap"
          label="原始尺寸与换算参考值对照"
          heads={["颜色 / 尺码", "部件 / 测量项", "原始尺寸", "换算参考值"]}
        >
          {lines.map(({ row, field }, index) => (
            // oxlint-disable-next-line react/no-array-index-key -- A measurement may stand twice in one size.
            <tr key={index} className={lineClass(field)}>
              <td>
                <strong>{row.color || "未命名颜色"}</strong>
                <div>{row.size || "未识别尺码"}</div>
              </td>
              <td>
                <strong>{field.part || "商品"}</strong>
                <div>{field.name || "测量项"}</div>
              </td>
              <td>{measurementText(field.original, field.unit)}</td>
              <td>
                {field.error ? (
                  <span className="msp-field-error">{field.error}</span>
                ) : (
                  <>
                    <strong>{measurementText(field.submitted, "cm")}</strong>
                    {field.conversion_required && (
                      <small> {field.conversion === "compound_length_primary" ? "复合长度取第一值" : "自动换算"}</small>
                    )}
                  </>
                )}
              </td>
            </tr>
          ))}
        </SizeTable>
      ) : (
        <p>当前素材包暂无可预览的尺寸，请先检查商品尺码资料。</p>
      )}
    </>
  );
}

/**
 * An error outranks a conversion, as in the last cell, where the error text replaces the value and
 * its conversion note. A field that needs neither gets no class.
 */
function lineClass({ error, conversion_required }: SizeField): string | undefined {
  if (error) return "msp-row-error";
  return conversion_required ? "msp-row-converted" : undefined;
}

/**
 * Splitting takes two steps, so that the user sees the packs before they are made. Reading the
 * plan needs canSplit and at least two colours: a color_count of 1 keeps the button disabled, 2
 * enables it. The split itself needs a plan with items whose all_ready is exactly true.
 * has_color_differences changes only the wording and blocks nothing.
 */
function ColorSplit({ preview, sizes }: { preview: MultipartSizePreview; sizes: OutfitSizes }) {
  // The plan and the created packs are rendered independently of each other, so the result list
  // does not rely on the plan still being there.
  const { running, plan, created } = sizes;
  return (
    <section className="msp-split">
      <h4>按颜色生成独立发布包</h4>
      <p>
        {preview.has_color_differences
          ? "不同颜色已有实测差异，可分别保留各自尺寸生成独立发布包。"
          : "如需按颜色分别处理商品，可生成独立发布包。"}
        每个包保留该颜色的全部尺码。
      </p>
      <p className="psr-note">这里只在本地生成资料，不会自动向 SHEIN 发布。完成后请在采集商品库按颜色核对并新建发布任务。</p>
      <Button
        loading={running === "split-preview"}
        disabled={running !== undefined || !sizes.canSplit || Number(preview.color_count) < 2}
        onClick={() => void sizes.readPlan()}
      >
        预览颜色独立包
      </Button>
      {plan && (
        <div className="msp-split-plan">
          {plan.items.map((item) => (
            <div key={item.label} className="psr-record">
              <strong>{item.label || "未命名颜色"}</strong>
              <div>
                {item.sku_count} 个 SKU · 全部尺码：{item.sizes.join(" / ") || "待核对"}
              </div>
              {item.issues.map((issue) => (
                <div key={issue} className="msp-field-error">
                  {issue}
                </div>
              ))}
              {item.warnings.map((warning) => (
                <div key={warning} className="psr-note">
                  {warning}
                </div>
              ))}
            </div>
          ))}
          <Button
            type="primary"
            loading={running === "split"}
            disabled={running !== undefined || plan.all_ready !== true || !plan.items.length}
            onClick={() => void sizes.split()}
          >
            生成独立发布包
          </Button>
        </div>
      )}
      {created && (
        <ul className="msp-created">
          {created.items.map((item) => (
            <li key={item.label}>
              {item.label || "颜色发布包"} · {item.sku_count} 个 SKU
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
