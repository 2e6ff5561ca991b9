/*
 * Edits the title and description of the pack itself, which serve the markets without a copy of
 * their own. The form starts from the pack's current text, and a successful save hands the updated
 * pack to the owner before the dialog closes. If the active market has its own copy, a notice says
 * so, since changes made here would not show there.
 */
import { Alert, App, Form } from "antd";
import type { MaterialPack } from "../../../contracts/core/packs";
import { updatePackCopy } from "../../core-api/packs";
import { useActiveMarket } from "../../market/active-market";
import { LockedModal } from "../../shared/page/locked-modal";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useReportFailure } from "../../shared/requests/use-report-failure";
import { marketCopyNotice } from "./market-copy";
import { PackCopyFields, type PackCopy } from "./pack-copy-fields";
import { useCopyEditing } from "./use-copy-editing";

interface Props {
  pack: MaterialPack;
  applyPack: (pack: MaterialPack) => void;
  onClose: () => void;
}

/**
 * Picks the two editable fields, so the rest of the pack stays out of the form and its
 * comparisons.
 */
const copyOf = ({ title, description }: MaterialPack): PackCopy => ({ title, description });

export function PackCopyDialog({ pack, applyPack, onClose }: Props) {
  const { message } = App.useApp();
  const { activeMarket } = useActiveMarket();
  // Undefined when the active market has no copy of its own, and the notice is then not drawn.
  const siteNotice = marketCopyNotice(pack, activeMarket);
  const reportFailure = useReportFailure();
  const { busy, run } = useGuardedOperation();
  const [form] = Form.useForm<PackCopy>();
  // The last argument reads the copy from the pack of the current render, not from the one the
  // dialog opened with.
  const { opened, notice, hasChanges } = useCopyEditing(form, copyOf(pack), () => copyOf(pack));

  const save = ({ title, description }: PackCopy) =>
    run(async () => {
      try {
        applyPack(await updatePackCopy(pack.id, { title, description }));
        onClose();
        message.success("文案已修改");
      } catch (error) {
        // Reached with the dialog still open if the request fails, so the seller's text is not
        // lost.
        reportFailure("文案修改失败", error);
      }
    });

  return (
    <LockedModal
      open
      className="pack-dialog"
      width={760}
      title="修改文案"
      okText="保存"
      busy={busy}
      hasChanges={hasChanges}
      onOk={form.submit}
      onCancel={onClose}
    >
      {notice}
      {siteNotice && <Alert type="info" showIcon title={siteNotice} />}
      <Form<PackCopy>
        form={form}
        layout="vertical"
        initialValues={opened}
        onFinish={(copy) => void save(copy)}
      >
        <PackCopyFields opened={opened} />
      </Form>
    </LockedModal>
  );
}
