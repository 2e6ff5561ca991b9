import { getManualCategoryRules, getManualStoreCatalog } from "./manual-products-api";
import { setCategory, setStore } from "./category-values";
import { useEditor } from "./use-draft-editor";

/** The store and the category decide what the rest of the draft may hold, so they are read before they are taken. */
export function useStoreChoice() {
  const { data, act, edit, show, message, setCatalog, setRules } = useEditor();

  const chooseStore = (storeId: string) =>
    act(async () => {
      const catalog = storeId ? await getManualStoreCatalog(storeId) : undefined;
      edit((draft) => setStore(draft, storeId));
      setCatalog(catalog);
      setRules(undefined);
    });

  const chooseCategory = async (categoryId: string) => {
    if (!categoryId) {
      edit((draft) => setCategory(draft, "", ""));
      setRules(undefined);
      return;
    }
    await act(async () => {
      const rules = await getManualCategoryRules(data.store_id, categoryId);
      edit((draft) => setCategory(draft, String(rules.category.category_id), String(rules.category.product_type_id)));
      setRules(rules);
      show({ showOptional: false, attributeSearch: "" });
    });
  };

  const syncCatalog = () =>
    act(async () => {
      setCatalog(await getManualStoreCatalog(data.store_id, true));
      if (data.category_id) setRules(await getManualCategoryRules(data.store_id, data.category_id));
      message.success("店铺类目已同步");
    });

  return { chooseStore, chooseCategory, syncCatalog };
}
