import { Form, type FormInstance } from "antd";
import { useRef, type ReactNode } from "react";
import type { PublishMode } from "../../../contracts/core/publication";
import { LockedModal } from "../../shared/page/locked-modal";
import { PublishModeField, PublishStoresField, SeveralColoursNotice } from "./publish-form-fields";
import { firstStoreId, storesForMode, type PublishBasis, type PublishFormValues } from "./publish-options";

interface Props {
  open: boolean;
  title: string;
  /** What is published, by name. */
  subject: string;
  okText: string;
  form: FormInstance<PublishFormValues>;
  basis: PublishBasis | undefined;
  loading: boolean;
  /** Reads the basis again after a failure. */
  onRetry: () => void;
  mode: PublishMode;
  productCount: number;
  submitting: boolean;
  onFinish: (values: PublishFormValues) => void;
  onClose: () => void;
  /** What follows mode and stores. */
  children: ReactNode;
}

/** A choice is made again with one click; only what was typed is worth a question. */
const TYPED_FIELDS: (keyof PublishFormValues)[] = [
  "minimum_source_stock", "normal_minimum_source_stock", "publish_inventory", "publish_price_multiplier",
];

/** What every publication is asked first: its mode and its stores. */
export function PublishDialogFrame({ open, title, subject, okText, form, basis, loading, onRetry, mode, productCount, submitting, onFinish, onClose, children }: Props) {
  const stores = storesForMode(basis, mode);
  const normal = mode === "normal";
  // The form itself counts the defaults that are filled in as touched.
  const typed = useRef(false);
  return (
    <LockedModal
      className="publish-dialog"
      width={560}
      open={open}
      title={title}
      okText={okText}
      okButtonProps={{ disabled: !stores.length, danger: !normal }}
      busy={submitting}
      hasChanges={() => typed.current}
      onOk={form.submit}
      onCancel={onClose}
    >
      <p className="question-subject">{subject}</p>
      <Form<PublishFormValues>
        form={form}
        layout="vertical"
        requiredMark={false}
        disabled={!basis}
        initialValues={{ publish_mode: "normal" }}
        onValuesChange={(changed: Partial<PublishFormValues>) => {
          const { publish_mode } = changed;
          typed.current ||= TYPED_FIELDS.some((field) => field in changed);
          if (publish_mode) form.setFieldValue("store_credential_ids", firstStoreId(storesForMode(basis, publish_mode)));
        }}
        onFinish={onFinish}
      >
        {normal && <SeveralColoursNotice />}
        <PublishModeField />
        <PublishStoresField stores={stores} loading={loading} onRetry={basis ? undefined : onRetry} normal={normal} productCount={productCount} />
        {children}
      </Form>
    </LockedModal>
  );
}
