/*
 * Edits the draft's title, language, merchant code and description. The fields are controlled:
 * each shows its value from the shared editor's data and writes a change back through edit, whose
 * callback alters the draft it is handed. Nothing is stored in the component itself.
 */
import { CodeField } from "../../shared/fields/typed-fields";
import { Field, Picker, SectionTitle } from "./controls";
import { languageOptions } from "./draft-records";
import { useEditor } from "./use-draft-editor";

export function StepBasics() {
  const { data, edit } = useEditor();
  // Spreading the title counts code points, so an emoji made of a surrogate pair counts as one
  // character in the hint. The input's maxLength counts UTF-16 units instead: 1000 such emoji
  // already fill the 2000. The name given to a Field is the draft field's own key, while the
  // merchant code, being optional, has neither a name nor the needed mark.
  return (
    <>
      <SectionTitle title="基本资料" text="先写清商品是什么。草稿会自动保存，稍后可以继续编辑。" />
      <div className="mp-fields">
        <Field label="商品标题" needed name="title" wide hint={`${[...data.title].length} 字符 · 发布时按店铺类目限制检查`}>
          {(id) => (
            <input
              id={id}
              className="mp-input"
              maxLength={2000}
              placeholder="输入商品标题"
              value={data.title}
              onChange={({ target }) => edit((draft) => void (draft.title = target.value))}
            />
          )}
        </Field>
        <Field label="文案语言" needed name="language">
          {(id) => (
            <Picker
              id={id}
              options={languageOptions}
              value={data.language}
              placeholder="选择发布文案的语言"
              onChange={(language) => edit((draft) => void (draft.language = language))}
            />
          )}
        </Field>
        <Field label="自定义货号" hint="选填；留空后由系统分配，已分配的货号保持不变。">
          {(id) => (
            <CodeField
              id={id}
              placeholder="例如 SHOP-STYLE001"
              value={data.merchant_code}
              onChange={(code) => edit((draft) => void (draft.merchant_code = code))}
            />
          )}
        </Field>
        <Field label="商品描述" needed name="description" wide hint={`${data.description.length} 字符`}>
          {(id) => (
            <textarea
              id={id}
              className="mp-input"
              rows={8}
              placeholder="填写真实材质、款式特点、适用场景和使用说明"
              value={data.description}
              onChange={({ target }) => edit((draft) => void (draft.description = target.value))}
            />
          )}
        </Field>
      </div>
    </>
  );
}
