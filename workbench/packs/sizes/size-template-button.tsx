/*
 * Puts a button on a product that opens a dialog for typing its measurements per size and filling
 * them into the current pack. The dialog keeps no state of its own: useSizeTemplate holds the
 * rows, source, preview and messages, and the dialog hands it edits as whole new row arrays. Work
 * runs in a fixed order of save, preview, tick the confirmation and apply, and the hook's canSave,
 * canPreview and canApply flags open each footer button in turn. The rows themselves are edited in
 * SizeTemplateRows, while AutoStatus reports the last automatic fill.
 */
import { Button, Checkbox, Select } from "antd";
import type { SizeTemplateState } from "./pack-sizes-api";
import { formatDateTime } from "../../shared/date-time";
import { bringIntoView } from "../../shared/document/bring-into-view";
import { LockedModal } from "../../shared/page/locked-modal";
import { DialogEntry } from "../dialog-entry";
import { sizesText, sizeText, templateText } from "./measurement-text";
import { blankRow, COMMON_MEASUREMENTS, withMeasurement } from "./size-template";
import { SizeTable } from "./size-table";
import { SizeTemplateRows } from "./size-template-rows";
import { useSizeTemplate } from "./use-size-template";

/**
 * Shared by the button and the dialog. The product and pack ids together also form the key of the
 * dialog entry, so switching to another product or pack starts with fresh state instead of
 * carrying over typed rows.
 */
interface Props {
  productId: string;
  /**
   * Display only: it is shown as the dialog's subject line when it is not empty, and is taken out
   * before the rest goes to the hook.
   */
  productTitle?: string | undefined;
  packId?: string | undefined;
  /**
   * Called by the hook after a successful apply. Saving the template does not call it, since that
   * changes no pack.
   */
  afterChange?: (() => void) | undefined;
}

/**
 * The values are what is kept with the template, the labels what the user reads. The empty value
 * means that nothing is chosen yet: isCompleteTemplate refuses it, so the save button stays
 * disabled until one of the other two is picked.
 */
const SOURCES = [
  { value: "", label: "请选择" },
  { value: "实测", label: "实物测量" },
  { value: "供应商表", label: "供应商正式尺码表" },
];

/** Measurements typed once for a product, for all its colours. */
export const SizeTemplateButton = (props: Props) => (
  <DialogEntry key={`${props.productId}|${props.packId ?? ""}`} caption="批量补尺码模板">
    {(close) => <SizeTemplateDialog {...props} onClose={close} />}
  </DialogEntry>
);

/**
 * What remains in target after the title and onClose are taken out is productId, packId and
 * afterChange, which is exactly the input of the hook.
 */
function SizeTemplateDialog({ productTitle, onClose, ...target }: Props & { onClose: () => void }) {
  // target is a new object on every render. That does not repeat the read, because the hook takes
  // it apart at once and its effect depends on the two ids, not on the object.
  const template = useSizeTemplate(target);
  const { state, rows, busy, preview } = template;
  // Empty both before the first read and for a pack without sizes. The toolbar is drawn only once
  // state is there, so at that point an empty list means the pack has no sizes: the common
  // measurement buttons then show an error instead of adding rows, and the button for other
  // measurements is disabled.
  const sizes = state?.available_sizes ?? [];

  // The error and success boxes are keyed by their text, so a different message mounts a new
  // element and its ref scrolls it into view again; without the key, React would reuse the element
  // and the ref would not run. The reload button appears only while there is no state, that is
  // after a failed first read. Later errors leave the typed rows on screen. The confirmation box
  // is drawn only for a preview that can be applied.
  return (
    <LockedModal
      open
      width={1040}
      className="pack-dialog"
      title="本款商品 · 批量补尺码模板"
      busy={busy}
      hasChanges={() => template.changed}
      cancelText="关闭"
      onCancel={onClose}
      footer={(_, { CancelBtn }) => (
        <>
          <CancelBtn />
          <Button disabled={busy || !template.canSave} onClick={() => void template.save()}>
            保存模板
          </Button>
          <Button disabled={busy || !template.canPreview} onClick={() => void template.readPreview()}>
            预览补齐
          </Button>
          <Button type="primary" className="psr-apply" loading={busy} disabled={!template.canApply} onClick={() => void template.apply()}>
            确认并补到发布包
          </Button>
        </>
      )}
    >
      <div className="size-dialog pst-panel">
        {productTitle && <p className="question-subject">{productTitle}</p>}
        <p>按该款商品的实际尺码填写模板。补齐时按尺码和测量项匹配所有颜色的 SKU，只写入缺失项；已有值发生冲突会显示出来。</p>
        {template.reading && <p role="status">正在读取模板和素材包尺码…</p>}
        {template.error && (
          <div key={template.error} ref={bringIntoView} className="psr-warning" role="alert">
            {template.error}
            {!state && (
              <Button size="small" onClick={template.readAgain}>
                重新读取
              </Button>
            )}
          </div>
        )}
        {template.success && (
          <div key={template.success} ref={bringIntoView} className="psr-success" role="status">
            {template.success}
          </div>
        )}
        {state && (
          <>
            <div className="psr-count">
              <strong>当前素材包：{sizes.join(" / ") || "尚无尺码"}</strong>
              <small>
                模板只适用于本款商品 ·{" "}
                {state.template ? `上次保存：${formatDateTime(state.template.updated_at)}` : "尚未保存"}
              </small>
            </div>
            <AutoStatus status={state.auto_status} />
            <label className="psr-select pst-source">
              数据来源
              <Select aria-label="数据来源" disabled={busy} value={template.source} options={SOURCES} onChange={template.chooseSource} />
            </label>
            <div className="pst-toolbar">
              {COMMON_MEASUREMENTS.map((entry) => (
                <Button
                  key={entry.attribute_id}
                  size="small"
                  disabled={busy}
                  onClick={() =>
                    sizes.length
                      ? template.edit(withMeasurement(rows, sizes, entry))
                      : template.setError("当前素材包没有可用尺码，请先核对商品规格。")
                  }
                >
                  批量增加{entry.caption}
                </Button>
              ))}
              <Button size="small" disabled={busy || !sizes.length} onClick={() => template.edit([...rows, blankRow(sizes[0] ?? "")])}>
                添加其他测量项
              </Button>
            </div>
            {rows.length > 0 ? (
              <SizeTemplateRows rows={rows} sizes={sizes} disabled={busy} onChange={template.edit} />
            ) : (
              <p className="psr-note">先批量增加一个测量项，再为每个尺码填写商品尺寸。</p>
            )}
            {template.changed && state.template && <p className="psr-note">模板有未保存的修改；保存后再预览补齐。</p>}
            {preview && (
              <>
                <div className="psr-count">
                  <strong>预览：{preview.changes.length} 个 SKU 将补入测量</strong>
                  <small>已有值不会被覆盖；没有对应尺码的 SKU 需单独核对。</small>
                </div>
                {preview.changes.length > 0 && (
                  <SizeTable heads={["颜色 / 尺码", "将补入的测量"]}>
                    {preview.changes.map((change) => (
                      <tr key={change.variant_id}>
                        <td>{sizeText(change)}</td>
                        <td>{change.measurements.map(templateText).join("；")}</td>
                      </tr>
                    ))}
                  </SizeTable>
                )}
                {preview.conflicts.length > 0 && (
                  <div className="psr-warning">
                    <strong>已有商品测量与模板不一致，当前不能应用：</strong>
                    {preview.conflicts.map((conflict) => (
                      <div key={`${sizeText(conflict)}|${conflict.field}`}>
                        {sizeText(conflict)} · {conflict.field}：已有 {conflict.current}，模板 {conflict.template}
                      </div>
                    ))}
                  </div>
                )}
                {preview.uncovered.length > 0 && (
                  <div className="psr-warning">
                    模板没有对应尺码：{sizesText(preview.uncovered)}。这些 SKU 保持原样，发布前仍需核对必填测量。
                  </div>
                )}
                {preview.can_apply && (
                  <Checkbox
                    className="psr-confirm"
                    checked={template.confirmed}
                    disabled={busy}
                    onChange={(event) => template.setConfirmed(event.target.checked)}
                  >
                    我已按该款商品的实物测量或供应商尺码表核对模板，确认可用于这些颜色。
                  </Checkbox>
                )}
              </>
            )}
            <p className="psr-note">
              模板保存在本款商品下。后续新生成的同款素材包会自动尝试补空白并显示结果；当前已有包可预览后手动应用。补齐后请从这个素材包新建发布任务，旧失败任务不会自动更新尺码。
            </p>
          </>
        )}
      </div>
    </LockedModal>
  );
}

/**
 * Captions by run status. A status that is not listed here falls back to the text saying that
 * nothing was filled and a check is needed, so a new status still shows as a warning.
 */
const AUTO_RESULTS: Readonly<Record<string, string>> = {
  filled: "已补齐",
  already_complete: "原有测量已完整",
  partial: "部分补齐，仍需核对",
};

/**
 * Tells how the automatic fill of a new pack went. It draws from the state last read or saved, so
 * a manual apply in this dialog does not change it.
 */
function AutoStatus({ status: run }: { status: SizeTemplateState["auto_status"] }) {
  if (!run) return null;
  // The summary may be missing, and so may each count, which then reads as 0. A message in the
  // summary wins over the counts; with no message, 3 SKUs and 6 fields give "已补 3 个 SKU、6 项测量。".
  const { message, updated_skus = 0, fields_copied = 0 } = run.summary ?? {};
  const conflicts = run.summary?.conflicts ?? [];
  const uncovered = run.summary?.uncovered ?? [];
  // A partial fill has a caption of its own but still counts as a warning, because some
  // measurements are left to check.
  const fine = run.status === "filled" || run.status === "already_complete";
  return (
    <div className={fine ? "psr-success" : "psr-warning"}>
      <strong>新包自动补缺：{AUTO_RESULTS[run.status] ?? "未自动补齐，需核对"}</strong>
      <div>{message || `已补 ${updated_skus} 个 SKU、${fields_copied} 项测量。`}</div>
      {conflicts.length > 0 && (
        <div>已有值与模板冲突：{conflicts.map((conflict) => `${sizeText(conflict)} · ${conflict.field}`).join("、")}</div>
      )}
      {uncovered.length > 0 && <div>模板未覆盖：{sizesText(uncovered)}</div>}
    </div>
  );
}
