/*
 * Offers to turn each source SKU of a draft into its own publish pack when the draft has a
 * blocking error on its sale attributes. The button opens a dialog that first reads a preview of
 * the source variants, and packs can be created only when the preview says all are ready. After
 * creation the dialog announces the number of packs, closes, and then calls the owner's onCreated.
 */
import { App } from "antd";
import { useState } from "react";
import type { PublishDraft } from "../../contracts/core/publication";
import { get, request } from "../core-api/client";
import { shouldShowBlockingErrors } from "../publishing/outcome/publish-error-presentation";
import { ErrorBox } from "../shared/page/error-box";
import { LockedModal } from "../shared/page/locked-modal";
import { ErrorState } from "../shared/page/state-view";
import { errorMessageOr } from "../shared/requests/error-message";
import { useGuardedOperation } from "../shared/requests/use-guarded-operation";
import { DialogEntry } from "./dialog-entry";
import { SizeTable } from "./sizes/size-table";
import { useReading } from "./use-reading";

interface VariantSplitPreview {
  /**
   * Gates the creation of packs as a whole; the ready flag of each item only sets the text in its
   * row.
   */
  all_ready: boolean;
  items: {
    source_variant_snapshot_id: string;
    label: string;
    source_variant_id: string;
    currency: string;
    source_price: string | number;
    /**
     * Null is shown as "-", while a stock of 0 is shown as 0.
     */
    stock: number | null;
    source_image_count: number;
    ready: boolean;
  }[];
}

interface Props {
  draft: PublishDraft;
  /** Awaited after the packs have been made. */
  onCreated?: (reply: { items: unknown[] }) => unknown;
}

const FAILURE = "操作失败，请重试";

/**
 * Encoding keeps the id within one path segment: "a/b" becomes "a%2Fb".
 */
const draftPath = (draftId: string) => `/api/shein/publish/drafts/${encodeURIComponent(draftId)}`;

/**
 * Needs an error-level issue whose field ends in ".sale_attribute_list", with the dot, so a bare
 * "sale_attribute_list" does not match. Warnings do not count, and a draft without validation has
 * no issues and shows no button.
 */
const visibleFor = (draft: PublishDraft) =>
  (draft.validation?.issues ?? []).some(({ level, field }) => level === "error" && field?.endsWith(".sale_attribute_list")) &&
  shouldShowBlockingErrors(draft);

/** Splits a product whose sale attributes the category refuses into packs of their own. */
export function SplitUnsupportedVariantsButton({ draft, onCreated }: Props) {
  // The key on the draft id remounts the entry when the draft changes, so a dialog opened for one
  // draft does not carry over to the next.
  if (!visibleFor(draft)) return null;
  return (
    <DialogEntry key={draft.id} caption="生成独立发布包">
      {(close) => <SplitDialog draftId={draft.id} onCreated={onCreated} onClose={close} />}
    </DialogEntry>
  );
}

interface DialogProps {
  draftId: string;
  onCreated: Props["onCreated"];
  onClose: () => void;
}

/**
 * Reading the preview and creating the packs fail separately: a failed reading shows its own
 * message with a retry, while a failed creation shows in the error box and leaves the preview on
 * screen.
 */
function SplitDialog({ draftId, onCreated, onClose }: DialogProps) {
  const { message } = App.useApp();
  const { busy, run } = useGuardedOperation();
  const { data: preview, error: unread, loading, retry } = useReading(
    draftId,
    () => get<VariantSplitPreview>(`${draftPath(draftId)}/split-preview`, { items: [] }),
    FAILURE,
  );
  const [error, setError] = useState("");

  const split = () =>
    run(async () => {
      // Repeats the condition of the OK button inside the operation. It also covers a preview that
      // is still loading or could not be read, because preview is then undefined.
      if (!preview?.all_ready) return;
      setError("");
      try {
        const reply = await request<{ items: unknown[] }>(`${draftPath(draftId)}/split-packs`, "POST", {}, { shape: { items: [] } });
        message.success(`已生成 ${reply.items.length} 个独立发布包，请到采集商品库逐件确认`);
        // Closing comes before onCreated is awaited, so a slow refresh does not hold the dialog
        // open. The wait is still part of the operation passed to run.
        onClose();
        await onCreated?.(reply);
      } catch (failure) {
        setError(errorMessageOr(failure, FAILURE));
      }
    });

  // In the table the price falls back with ||, so a numeric 0 or an empty price shows "-", whereas
  // the stock uses ?? and keeps its 0.
  return (
    <LockedModal
      open
      width={720}
      className="pack-dialog"
      title="按来源 SKU 生成独立发布包"
      okText="生成本机发布包"
      okButtonProps={{ disabled: preview?.all_ready !== true }}
      busy={busy}
      onOk={() => void split()}
      onCancel={onClose}
    >
      <div className="size-dialog">
        <p>先核对目标 SHEIN 类目。只有正确类目仍不支持来源规格时，才按来源 SKU 生成独立发布包；不会自动提交 SHEIN。</p>
        {loading && <p role="status">正在读取来源 SKU、库存和图片…</p>}
        {unread && <ErrorState message={unread} onRetry={retry} />}
        <ErrorBox message={error} />
        {preview && (
          <>
            <SizeTable className="variant-split-table" heads={["来源规格", "来源 SKU", "资料包价格", "库存", "来源图片", "状态"]}>
              {preview.items.map((item) => (
                <tr key={item.source_variant_snapshot_id}>
                  <td>{item.label || "-"}</td>
                  <td>{item.source_variant_id || "-"}</td>
                  <td>
                    {item.currency} {item.source_price || "-"}
                  </td>
                  <td>{item.stock ?? "-"}</td>
                  <td>{item.source_image_count}</td>
                  <td>{item.ready ? "可生成" : "缺少可信图片或库存"}</td>
                </tr>
              ))}
            </SizeTable>
            <p>生成后请逐件核对标题、图片、件数、价格、库存和目标类目，再自行发起发布。原资料包及历史记录保持不变。</p>
          </>
        )}
      </div>
    </LockedModal>
  );
}
