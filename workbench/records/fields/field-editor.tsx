/*
 * Edits a draft's publish form by hand and sends the whole form back. `FieldEditor` owns the
 * dialog, the checks and the request, while `Fields` holds the inputs and a working copy of the
 * SKC list. That list lives twice: as the table's state and as JSON text in the form field
 * `skc_list`, where `undefined` means that the table counts. A submit passes the form's own
 * validation first, then the JSON check, then the SKU number check, and only then reaches the
 * request. The opened draft stays the baseline, so collected values that were not touched are not
 * refused.
 */
import { App, Button, Form, Input, type FormInstance } from "antd";
import { useCallback, useEffect, useState } from "react";
import type { DraftFormSkc, PublishDraft } from "../../../contracts/core/publication";
import { isOutcomeUnknown } from "../../core-api/client";
import { updatePublishDraft } from "../../core-api/publication";
import { errorMessageOr } from "../../shared/requests/error-message";
import { ErrorBox } from "../../shared/page/error-box";
import { LockedModal } from "../../shared/page/locked-modal";
import { CodeField } from "../../shared/fields/typed-fields";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { editableSkcs, fieldsOfDraft, formWithFields, jsonText, skusOf, unreadableFields, wrongSku, type DraftFields } from "./draft-fields";
import { SkcStructure } from "./skc-structure";
import "./draft-fields.css";

interface Props {
  draft: PublishDraft;
  onSaved: (draft: PublishDraft) => void;
  onClose: () => void;
}

/** Corrects by hand what is sent to SHEIN. Mounted for one opening, so that no other draft's fields are left in it. */
export function FieldEditor({ draft, onSaved, onClose }: Props) {
  const { message } = App.useApp();
  const [form] = Form.useForm<DraftFields>();
  const { busy, run } = useGuardedOperation();
  // The text of the last failed request. It is cleared when the next request starts, not when a
  // check stops the save.
  const [refusal, setRefusal] = useState("");

  const save = (fields: DraftFields) => {
    // Has to come before `formWithFields`, which parses the same texts and would throw. Only the
    // first unreadable field is reported.
    const [unreadable] = unreadableFields(fields);
    if (unreadable) {
      form.setFields([{ name: unreadable, errors: ["格式无效，请检查括号、引号和逗号"] }]);
      const folded = document.querySelector<HTMLDetailsElement>(".shein-edit-json");
      // A field inside closed details cannot take the focus, so they are opened before the scroll.
      if (folded && unreadable === "skc_list") folded.open = true;
      form.scrollToField(unreadable, { focus: true, block: "center" });
      return void message.error("JSON 字段格式无效");
    }
    // Starts from the draft's own form, so keys without an input here are sent back unchanged.
    const changed = formWithFields(draft.form, fields);
    const wrong = wrongSku(changed, draft.form);
    if (wrong) {
      // Relies on the number inputs marking themselves as invalid. The table has pages, so the
      // wrong SKU's input may not be on the page just now; then the message with its code is the
      // only hint.
      const field = document.querySelector<HTMLElement>(".shein-edit-skc-panel [aria-invalid]");
      field?.focus();
      field?.scrollIntoView({ block: "center" });
      return void message.error(["SKU", wrong.supplier_sku, "的价格、库存、尺寸和重量须为有效数字，请修正后再保存"].filter(Boolean).join(" "));
    }
    return run(async () => {
      setRefusal("");
      try {
        // The two IDs are sent beside the form as well as inside it, taken from the trimmed fields
        // so that both agree: a collected 1734 goes out as "1734" in both places.
        const ids = { category_id: String(changed.category_id), product_type_id: String(changed.product_type_id) };
        const saved = await updatePublishDraft(draft.id, { ...ids, form: changed });
        message.success("发布字段已保存");
        // Hands on the draft that the request returned, not the one put together here.
        onSaved(saved);
      } catch (error) {
        console.error("The publish fields could not be saved", error);
        // With an unknown outcome the save may have gone through, so it is not announced as
        // failed. The error's own text still appears in the dialog.
        if (!isOutcomeUnknown(error)) message.error("发布字段保存失败");
        setRefusal(errorMessageOr(error, ""));
      }
    });
  };

  // `form.submit` runs the field rules and calls `save` only when they pass. Typing in the table
  // counts as a change too, because `changeSkc` touches the form field `skc_list`.
  return (
    <LockedModal
      open
      title="编辑发布字段"
      width={920}
      busy={busy}
      hasChanges={() => form.isFieldsTouched()}
      okText="保存"
      cancelText="取消"
      onOk={form.submit}
      onCancel={onClose}
    >
      <Fields draft={draft} form={form} onSubmit={(fields) => void save(fields)} />
      <ErrorBox message={refusal} />
    </LockedModal>
  );
}

interface FieldsProps {
  draft: PublishDraft;
  form: FormInstance<DraftFields>;
  onSubmit: (fields: DraftFields) => void;
}

function Fields({ draft, form, onSubmit }: FieldsProps) {
  const { message } = App.useApp();
  const [skcs, setSkcs] = useState(() => editableSkcs(draft));
  // Taken once from the draft, so that typing cannot move the values against which the numbers are
  // judged.
  const [opened] = useState(() => skusOf(draft.form));
  const [initialValues] = useState(() => fieldsOfDraft(draft));

  const [isJsonOpen, setJsonOpen] = useState(false);

  // The structure as JSON is long: it is written only where it is seen. Without one the table counts.
  const changeSkc = useCallback(
    (position: number, changes: DraftFormSkc) => {
      // Replaces just the SKC at this position. The others stay the same objects, which lets their
      // memoized blocks skip the redraw.
      setSkcs((shown) => shown.map((skc, index) => (index === position ? { ...skc, ...changes } : skc)));
      // Marks the JSON text as outdated. If the details are open, the effect below writes it anew;
      // if not, the submit writes it from the table.
      form.setFieldValue("skc_list", undefined);
    },
    [form],
  );
  // Runs after the details open and after each change of the table. The check for `undefined`
  // keeps it from overwriting JSON that the seller has typed but not yet applied.
  useEffect(() => {
    // `setFieldValue` would count as the seller's own change.
    if (isJsonOpen && form.getFieldValue("skc_list") === undefined) form.setFields([{ name: "skc_list", value: jsonText(skcs) }]);
  }, [isJsonOpen, skcs, form]);
  const applySkcJson = () => {
    try {
      // With no text in the field, `JSON.parse` throws and ends in the same message as malformed
      // text.
      const parsed: unknown = JSON.parse(form.getFieldValue("skc_list") as string);
      if (!Array.isArray(parsed)) throw new TypeError("The SKC structure is a list");
      // Only the table changes here. The text stays in the field and is still what a save sends,
      // until the next typing in the table discards it.
      setSkcs(parsed as DraftFormSkc[]);
      message.success("已从 JSON 更新分组表单");
    } catch {
      message.error("SKC / SKU JSON 格式无效");
    }
  };

  // The default for `skc_list` in `onFinish` applies to `undefined` alone. JSON typed without
  // pressing the update button therefore wins over the table, and an emptied field is sent as an
  // empty list.
  return (
    <Form
      form={form}
      layout="vertical"
      className="shein-edit-fields"
      initialValues={initialValues}
      onFinish={({ skc_list = jsonText(skcs), ...fields }) => onSubmit({ ...fields, skc_list })}
    >
      <div className="shein-edit-ids">
        <IdField name="category_id" label="SHEIN 类目 ID" />
        <IdField name="product_type_id" label="Product Type ID" />
        <IdField name="brand_code" label="品牌 Code" />
      </div>
      <Form.Item<DraftFields> name="title" label="商品标题" rules={[{ required: true, whitespace: true, message: "请填写商品标题" }]}>
        <Input />
      </Form.Item>
      <Form.Item<DraftFields> name="description" label="商品描述" rules={[{ required: true, whitespace: true, message: "请填写商品描述" }]}>
        <Input.TextArea className="shein-edit-text" rows={3} />
      </Form.Item>
      <div className="shein-edit-lists">
        <JsonField name="site_list" label="上架站点 JSON" />
        <JsonField name="product_attribute_list" label="商品属性 JSON" />
        <JsonField name="size_attribute_list" label="尺码属性 JSON" />
        <JsonField name="suggested_retail_price" label="建议零售价 JSON" />
      </div>
      <SkcStructure skcs={skcs} opened={opened} onChange={changeSkc} />
      <details className="shein-edit-json" onToggle={({ currentTarget }) => setJsonOpen(currentTarget.open)}>
        <summary>高级 JSON</summary>
        <Button size="small" onClick={applySkcJson}>
          从 JSON 更新分组表单
        </Button>
        <JsonField name="skc_list" label="SKC / SKU JSON" rows={8} />
      </details>
    </Form>
  );
}

interface FieldProps {
  name: keyof DraftFields;
  label: string;
}

const IdField = ({ name, label }: FieldProps) => (
  <Form.Item<DraftFields> name={name} label={label}>
    <CodeField />
  </Form.Item>
);

function JsonField({ name, label, rows = 5 }: FieldProps & { rows?: number }) {
  // Takes the form from the context, so this component works only inside the `Form` above.
  const form = Form.useFormInstance<DraftFields>();
  return (
    <Form.Item<DraftFields> name={name} label={label}>
      <Input.TextArea
        className="shein-edit-text shein-edit-code"
        spellCheck={false}
        rows={rows}
        // Only a save complains, so nothing else would take the complaint back.
        onChange={() => form.setFields([{ name, errors: [] }])}
      />
    </Form.Item>
  );
}
