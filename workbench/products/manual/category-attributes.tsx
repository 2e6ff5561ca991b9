/*
 * Shows the category's product attributes in two lists, required and optional. The editor's rules
 * are narrowed by `productAttr`, split by `required` and then filtered by the search text kept in
 * `view`. Edits from both lists end in the same `draft.attributes`. The totals in the header and
 * for the required list ignore the search, while the optional count follows it.
 */
import { searchText } from "../../../contracts/checks/search-text";
import type { CategoryAttributeRule } from "../../../contracts/core/manual-products";
import { Attribute } from "./attribute-control";
import { attrFilled, productAttr, required, titleOf } from "./attribute-rules";
import { useEditor } from "./use-draft-editor";

/**
 * The query and the names go through the same `searchText`, so they are compared in one form.
 */
const matches = (rule: CategoryAttributeRule, search: string) =>
  searchText(titleOf(rule), rule.attribute_name_en).includes(searchText(search));

export function CategoryAttributes() {
  const { data, attributes, edit, view, show } = useEditor();
  const search = view.attributeSearch;
  const all = attributes.filter(productAttr);
  const needed = all.filter(required);
  const shownNeeded = needed.filter((rule) => matches(rule, search));
  const shownOptional = all.filter((rule) => !required(rule) && matches(rule, search));
  // A search opens the optional list even if the button has closed it, so matches there aren't
  // overlooked; clearing the search brings back the stored choice.
  const isOpen = view.showOptional || search !== "";

  // `onChange` replaces the whole array, so an `Attribute` gets the rows of all attributes and has
  // to hand back those of the others too, or their values would be lost.
  const fields = (rules: CategoryAttributeRule[]) => (
    <div className="mp-fields">
      {rules.map((rule) => (
        <Attribute
          key={rule.attribute_id}
          rule={rule}
          rows={data.attributes}
          onChange={(rows) => edit((draft) => void (draft.attributes = rows))}
        />
      ))}
    </div>
  );

  return (
    <section className="mp-attributes">
      <header className="mp-subtitle">
        <h4>
          类目属性 <small>{`${all.filter((rule) => attrFilled(rule, data.attributes)).length} / ${all.length} 已填写`}</small>
        </h4>
        <input
          type="search"
          className="mp-input"
          aria-label="搜索属性"
          placeholder="搜索属性名称"
          value={search}
          onChange={({ target }) => show({ attributeSearch: target.value })}
        />
      </header>
      <h5>
        必填属性 <small>{`${needed.length} 项`}</small>
      </h5>
      {shownNeeded.length ? (
        fields(shownNeeded)
      ) : (
        <p className="mp-blank">{search ? "没有匹配的必填属性" : "此类目没有额外必填商品属性"}</p>
      )}
      <button
        type="button"
        className="mp-disclosure"
        aria-expanded={isOpen}
        onClick={() => show({ showOptional: !view.showOptional })}
      >
        <span>{isOpen ? "▾" : "▸"} 选填属性</span>
        <small>{`${shownOptional.length} 项 · 按商品实际情况补充`}</small>
      </button>
      {isOpen && fields(shownOptional)}
    </section>
  );
}
