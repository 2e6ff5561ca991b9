/*
 * Compares the sizes of a pack with a reference colour of the same product and fills the missing
 * measurements from it. useSizeReuse holds the preview, the confirmation and the messages, while
 * SizeReuseDialog triggers its load and apply and Findings lists what the preview found. The user
 * picks a reference, reads the findings, ticks the confirmation and then applies. Choosing another
 * reference loads a new preview.
 */
import { Button, Checkbox, Select } from "antd";
import type { SizeReusePreview } from "./pack-sizes-api";
import { bringIntoView } from "../../shared/document/bring-into-view";
import { LockedModal } from "../../shared/page/locked-modal";
import { provenanceText, reusedText, sizesText, sizeText } from "./measurement-text";
import { MultipartSizePublishButton } from "./outfit-sizes-button";
import { SizeTable } from "./size-table";
import { useSizeReuse, type SizeReuseInput } from "./use-size-reuse";

/**
 * Adds the display props to the hook's own input, so one set of props serves both.
 */
interface Props extends SizeReuseInput {
  productTitle?: string | undefined;
  onClose: () => void;
}

/**
 * Takes out the two display props and hands everything else to the hook as its target. The
 * confirmation box exists only while the preview can be applied. The message that all is complete
 * needs at least one reference and no changes, uncovered sizes or conflicts; without a reference,
 * empty lists would prove nothing, and the dialog asks for a new collection instead.
 */
export function SizeReuseDialog({ productTitle, onClose, ...target }: Props) {
  // Messages are keyed by their text, so a different one mounts a new box and is brought into
  // view.
  const reuse = useSizeReuse(target);
  // busy covers the applying and locks the dialog, its close button and the reference list.
  // loading covers the reading of a preview and disables only refreshing and applying, so the
  // dialog can still be closed meanwhile. A refresh passes the current donor_key, so the chosen
  // reference is kept; before the first preview it passes undefined.
  const { preview, busy, loading } = reuse;
  return (
    <LockedModal
      open
      width={920}
      className="pack-dialog"
      title="同款颜色 · 尺码检查与补齐"
      busy={busy}
      onCancel={onClose}
      footer={
        <>
          <Button disabled={busy} onClick={onClose}>
            关闭
          </Button>
          <Button disabled={busy || loading} onClick={() => reuse.load(preview?.donor_key)}>
            刷新核对
          </Button>
          <Button type="primary" className="psr-apply" loading={busy} disabled={loading || !reuse.canApply} onClick={() => void reuse.apply()}>
            确认同款并补齐素材包
          </Button>
        </>
      }
    >
      <div className="size-dialog">
        {productTitle && <p className="question-subject">{productTitle}</p>}
        <p>新采集商品会自动用同款完整颜色表，按相同尺码补齐其他颜色缺失的商品测量，保留已有实测值。套装的上衣与裤子分开记录。</p>
        <p className="psr-note">这里可核对结果或手动补齐旧素材包。图片、库存、价格和货号分别保留，补齐后仍需通过目标店铺的类目必填校验。</p>
        {loading && <p role="status">正在核对素材包尺码…</p>}
        {reuse.error && (
          <div key={reuse.error} ref={bringIntoView} className="psr-warning" role="alert">
            {reuse.error}
          </div>
        )}
        {reuse.success && (
          <div key={reuse.success} ref={bringIntoView} className="psr-success" role="status">
            {reuse.success}
          </div>
        )}
        {preview && (
          <>
            <div className="psr-count">
              <strong>
                当前素材包：{preview.skc_count} 个 SKC / {preview.sku_count} 个 SKU
              </strong>
              <small>素材包编号：{preview.pack_id}</small>
            </div>
            <div>
              <MultipartSizePublishButton packId={preview.pack_id} />
            </div>
            {preview.donors.length ? (
              <label className="psr-select">
                参考 SKC
                <Select
                  aria-label="参考 SKC"
                  disabled={busy}
                  value={preview.donor_key}
                  options={preview.donors.map(({ key, color, sizes, fields }) => ({
                    value: key,
                    label: `${color ?? "—"} · ${sizes.join(" / ")} · ${fields.length} 项测量`,
                  }))}
                  onChange={reuse.load}
                />
              </label>
            ) : (
              <div className="psr-warning">没有可作为参考的完整原始尺码记录，请先重新采集至少一个颜色的商品实测表。</div>
            )}
            <Findings preview={preview} />
            {preview.can_apply && (
              <Checkbox
                className="psr-confirm"
                checked={reuse.confirmed}
                disabled={busy}
                onChange={(event) => reuse.setConfirmed(event.target.checked)}
              >
                我已核对这些 SKC 确实仅颜色不同，确认可按相同尺码共用上述商品测量值。
              </Checkbox>
            )}
            {preview.donors.length > 0 && !preview.changes.length && !preview.uncovered.length && !preview.conflicts.length && (
              <div className="psr-success">原始测量资料已齐全，无需重复补齐。发布时仍需按目标类目生成并校验尺寸表。</div>
            )}
            <p className="psr-note">
              补齐保存到当前素材包，请使用这个素材包创建发布任务；再次重新生成素材包后需重新核对。已有成功记录的颜色，请避免重复新建发布。
            </p>
          </>
        )}
      </div>
    </LockedModal>
  );
}

/**
 * The coverage table is always rendered, while conflicts, uncovered sizes and changes appear only
 * when their lists have entries. The three lists are independent, so a pack can show conflicts for
 * one size and changes for another. A conflict is identified by colour, size and field, so two
 * fields that differ in the same size give two lines. The measurements of one change share a cell,
 * joined by ；, for example "上衣 / 胸围: 88 cm；上衣 / 衣长: 60 cm".
 */
function Findings({ preview: { coverage, conflicts, uncovered, changes } }: { preview: SizeReusePreview }) {
  return (
    <>
      <SizeTable heads={["颜色", "尺码", "已有测量", "待补字段", "数据来源"]}>
        {coverage.map((entry, index) => (
          // oxlint-disable-next-line react/no-array-index-key -- Unrecognised sizes share their name.
          <tr key={index}>
            <td>{entry.color}</td>
            <td>{entry.size || "未识别"}</td>
            <td>{entry.measured} 项</td>
            <td>{entry.fill} 项</td>
            <td>{provenanceText(entry)}</td>
          </tr>
        ))}
      </SizeTable>
      {conflicts.length > 0 && (
        <section className="psr-warning">
          <strong>存在不同实测值，不能覆盖。请按颜色分别发布或核对原尺码表。</strong>
          {conflicts.map((conflict) => (
            <div key={`${sizeText(conflict)}|${conflict.field}`}>
              {sizeText(conflict)} · {conflict.field}：已有 {conflict.current}，参考 {conflict.reference}
            </div>
          ))}
        </section>
      )}
      {uncovered.length > 0 && (
        <div className="psr-warning">参考 SKC 没有对应尺码：{sizesText(uncovered)}。不能用相邻尺码代替。</div>
      )}
      {changes.length > 0 && (
        <>
          <h4>待补齐明细</h4>
          <SizeTable heads={["目标颜色 / 尺码", "参考颜色", "将补入的测量值"]}>
            {changes.map((change) => (
              <tr key={change.variant_id}>
                <td>{sizeText(change)}</td>
                <td>{change.donor_color}</td>
                <td>{change.measurements.map(reusedText).join("；")}</td>
              </tr>
            ))}
          </SizeTable>
        </>
      )}
    </>
  );
}
