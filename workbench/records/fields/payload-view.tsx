/*
 * Shows a draft's payload and its remote state as read-only JSON in a dialog. The draft alone
 * decides whether the dialog is open: `undefined` closes it, and each value read from it has a
 * fallback for that case.
 */
import { Alert } from "antd";
import type { PublishDraft } from "../../../contracts/core/publication";
import type { StoreCredential } from "../../../contracts/core/stores";
import { storeBusinessModeLabel } from "../../shared/business-mode";
import { LockedModal } from "../../shared/page/locked-modal";
import { jsonText } from "./draft-fields";
import "./draft-fields.css";

interface Props {
  draft: PublishDraft | undefined;
  storeOf: (storeId: string) => StoreCredential | undefined;
  onClose: () => void;
}

/** What would be sent to SHEIN, and what SHEIN is known to hold. */
export function PayloadView({ draft, storeOf, onClose }: Props) {
  // Without a draft no store is looked up, and the title ends in an empty text.
  const mode = draft && storeBusinessModeLabel(draft, storeOf(draft.store_credential_id));
  // A draft without a validation result gets the warning, just like one that failed. Absent parts
  // of the JSON appear as `{}`.
  return (
    <LockedModal
      title={`发布商品记录 Payload 模板 · ${mode ?? ""}`}
      width={860}
      mask={{ closable: true }}
      open={draft !== undefined}
      footer={null}
      onCancel={onClose}
    >
      {draft?.validation?.ready ? (
        <Alert type="success" showIcon title="本地基础校验通过，提交前仍需按 SHEIN 字段规范复核。" />
      ) : (
        <Alert type="warning" showIcon title="发布商品记录仍有必填项缺失，请先补齐后再进入真实发布。" />
      )}
      <pre className="payload-preview">
        {jsonText({
          payload: draft?.payload ?? {},
          remote_status: draft?.remote_status ?? {},
          remote_product: draft?.remote_product ?? {},
        })}
      </pre>
    </LockedModal>
  );
}
