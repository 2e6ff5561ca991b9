/*
 * Chooses the store, warehouse, category and brand, and shows the category's attributes once its
 * rules are loaded. The store comes first, because the other pickers draw their options from that
 * store's catalog. Store and category changes go through useStoreChoice, whereas warehouse and
 * brand are plain edits of the draft. Catalog and rules come from the shared editor and may still
 * be undefined.
 */
import { Button } from "antd";
import { useMemo } from "react";
import { CategoryAttributes } from "./category-attributes";
import { brandChoices, warehouseChoices } from "./choices";
import { Field, Picker, SectionTitle } from "./controls";
import { useEditor } from "./use-draft-editor";
import { useStoreChoice } from "./use-store-choice";

export function StepStore() {
  const { data, busy, edit, stores, catalog, currency, rules } = useEditor();
  const { chooseStore, chooseCategory, syncCatalog } = useStoreChoice();
  // Without a store there is no catalog to sync or choose from, so the sync button and the
  // warehouse and category pickers wait for one. The store picker itself is disabled only while
  // busy, or no first store could be chosen.
  const isLocked = busy || !data.store_id;
  const storeOptions = useMemo(
    () => stores.map(({ id, store_name, market_code }) => ({ value: id, label: `${store_name} · ${market_code}` })),
    [stores],
  );
  // Rebuilt only when the catalog changes, so typing elsewhere in the draft doesn't map the
  // categories again. Category ids are turned into strings to match the draft's category_id; a
  // path of two names reads "A / B".
  const lists = useMemo(
    () => ({
      warehouses: warehouseChoices(catalog?.warehouses),
      brands: brandChoices(catalog?.brands),
      categories: (catalog?.categories ?? []).map(({ category_id, path_names }) => ({
        value: String(category_id),
        label: path_names.join(" / "),
      })),
    }),
    [catalog],
  );

  // The market and currency fall back with || so that an empty string, which the editor gives for
  // an unknown currency, also shows the waiting text.
  return (
    <>
      <SectionTitle title="店铺与发布类目" text="只显示所选店铺可用的类目和属性。带 * 的字段需要填写。">
        <Button disabled={isLocked} onClick={() => void syncCatalog()}>
          同步该店铺类目
        </Button>
      </SectionTitle>
      <div className="mp-fields">
        <Field label="发布店铺" needed name="store_id">
          {(id) => (
            <Picker
              id={id}
              options={storeOptions}
              value={data.store_id}
              disabled={busy}
              placeholder="搜索并选择店铺"
              onChange={chooseStore}
            />
          )}
        </Field>
        <Field label="发布仓库" needed name="warehouse_id">
          {(id) => (
            <Picker
              id={id}
              options={lists.warehouses}
              value={data.warehouse_id}
              disabled={isLocked}
              placeholder={data.store_id ? "搜索并选择仓库" : "先选择店铺"}
              onChange={(warehouseId) => edit((draft) => void (draft.warehouse_id = warehouseId))}
            />
          )}
        </Field>
        <Field label="末级类目" needed name="category_id" wide>
          {(id) => (
            <Picker
              id={id}
              options={lists.categories}
              value={data.category_id}
              disabled={isLocked}
              placeholder="输入关键词搜索，例如：女士连衣裙"
              onChange={chooseCategory}
            />
          )}
        </Field>
        <Field label="品牌">
          {(id) => (
            <Picker
              id={id}
              options={lists.brands}
              value={data.brand_code}
              placeholder="按实际品牌选择，可选项来自店铺"
              onChange={(brandCode) => edit((draft) => void (draft.brand_code = brandCode))}
            />
          )}
        </Field>
      </div>
      <p className="mp-note">
        <span>
          发布站点 <b>{catalog?.market || "待选择"}</b>
        </span>
        <span>
          发布币种 <b>{currency || "待选择"}</b>
        </span>
      </p>
      {rules ? <CategoryAttributes /> : <p className="mp-blank">选择末级类目后，这里会显示需要填写的属性。</p>}
    </>
  );
}
