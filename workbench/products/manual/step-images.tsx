/*
 * Sets up the draft's styles and, for the one selected, its name, main attribute, pictures and
 * SKUs. The selection is an id in the editor's shared view, so the style buttons, the matrix row
 * and the detail area stay in step without state of their own. Draft changes go through edit or
 * updateSkc, while selections and half-typed matrix text go through show and leave the draft
 * untouched.
 */
import { Button } from "antd";
import { pasteSeparated } from "../../shared/fields/typed-fields";
import { Attribute } from "./attribute-control";
import { mainAttr, saleRows } from "./attribute-rules";
import { Field, SectionTitle } from "./controls";
import { blankSkc, skcName } from "./draft-records";
import { ImageLibrary } from "./image-library";
import { PictureList } from "./picture-list";
import { SkuList } from "./sku-list";
import { matrix } from "./sku-matrix";
import { UploadZone } from "./upload-zone";
import { useEditor } from "./use-draft-editor";

export function StepImages() {
  const { data, edit, updateSkc, attributes, view, show } = useEditor();
  // An id that matches no style, such as the empty one or that of a style just removed, falls back
  // to the first style. With no styles at all this is undefined and the detail area is left out.
  const current = data.skcs.find(({ id }) => id === view.activeSkcId) ?? data.skcs[0];

  // Choosing a style also clears the picked pictures, so a pick made under one style isn't applied
  // to another. The article is keyed by the style's id, which makes React rebuild its controls on
  // a switch instead of carrying their local state over. A style holds one sale attribute, so only
  // the first returned row is kept, and no row at all becomes an empty object.
  return (
    <>
      <SectionTitle title="图片与规格" text="先建立颜色/款式，再把图片分配到对应款式。商品图的第一张作为主图。" />
      <MatrixRow />
      <div className="mp-styles" role="group" aria-label="颜色 / 款式">
        {data.skcs.map((skc, index) => (
          <button
            key={skc.id}
            type="button"
            className={skc === current ? "selected" : ""}
            aria-pressed={skc === current}
            onClick={() => show({ activeSkcId: skc.id, pickedAssetIds: [] })}
          >
            <b>{skcName(skc, index)}</b>
            <small>{`${skc.skus.length} 个规格 · ${skc.pictures.length} 张图`}</small>
          </button>
        ))}
      </div>
      {current && (
        <article key={current.id} data-field={current.id}>
          <div className="mp-fields">
            <Field label="颜色 / 款式名称" needed>
              {(id) => (
                <input
                  id={id}
                  className="mp-input"
                  placeholder="例如 红色"
                  value={current.name}
                  onChange={({ target }) => updateSkc(current.id, (skc) => void (skc.name = target.value))}
                />
              )}
            </Field>
            {attributes.filter(mainAttr).map((rule) => (
              <Attribute
                key={rule.attribute_id}
                rule={rule}
                rows={saleRows(current)}
                onChange={([row]) => updateSkc(current.id, (skc) => void (skc.sale_attribute = row ?? {}))}
              />
            ))}
          </div>
          <UploadZone />
          <ImageLibrary skc={current} />
          <PictureList skc={current} />
          <SkuList skc={current} />
          <div className="mp-style-foot">
            <Button danger onClick={() => edit((draft) => void (draft.skcs = draft.skcs.filter(({ id }) => id !== current.id)))}>
              移除此颜色 / 款式
            </Button>
          </div>
        </article>
      )}
    </>
  );
}

/**
 * The typed colours and sizes live in the shared view, so they survive a change of step until they
 * are added.
 */
function MatrixRow() {
  const { data, edit, view, show, setError, message } = useEditor();

  const addMatrix = () => {
    const result = matrix(data, view.colourText, view.sizeText);
    // On an error both texts stay as typed, ready to be corrected, and the draft is unchanged.
    if ("error" in result) return setError(result.error);
    // Only the styles are taken from the result, since matrix copies the other data over as it
    // was.
    edit((draft) => void (draft.skcs = result.data.skcs));
    show({ colourText: "", sizeText: "" });
    message.success("规格已添加，原有资料已保留");
  };
  const addStyle = () => {
    // Created before the edit so that its id is at hand to select it afterwards.
    const added = blankSkc();
    edit((draft) => void draft.skcs.push(added));
    show({ activeSkcId: added.id });
  };

  return (
    <div className="mp-matrix" data-field="skcs">
      <Field label="颜色 / 款式">
        {(id) => (
          <input
            id={id}
            className="mp-input"
            placeholder="红色,蓝色"
            onPaste={pasteSeparated}
            value={view.colourText}
            onChange={({ target }) => show({ colourText: target.value })}
          />
        )}
      </Field>
      <Field label="尺码 / 规格">
        {(id) => (
          <input
            id={id}
            className="mp-input"
            placeholder="S,M,L"
            onPaste={pasteSeparated}
            value={view.sizeText}
            onChange={({ target }) => show({ sizeText: target.value })}
          />
        )}
      </Field>
      <Button onClick={addMatrix}>批量添加规格</Button>
      <Button onClick={addStyle}>＋ 添加款式</Button>
    </div>
  );
}
