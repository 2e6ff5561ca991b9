/*
 * Changes a draft's store or category together with the catalog and rules that belong to it. Each
 * choice asks for confirmation when filled values would be lost, then runs through `act`. The
 * remote read comes before the edit, so a failed read leaves the draft as it was.
 */
import { App } from "antd";
import { confirmWith } from "../../shared/page/confirm-with";
import { getManualCategoryRules, getManualStoreCatalog } from "./manual-products-api";
import { hasAttributeValues, setCategory, setStore } from "./category-values";
import { useEditor } from "./use-draft-editor";

/** The store and the category decide what the rest of the draft may hold, so they are read before they are taken. */
export function useStoreChoice() {
  const { data, act, edit, show, message, setCatalog, setRules } = useEditor();
  const { modal } = App.useApp();

  const change = (what: string, lost: string, take: () => Promise<void>) => {
    // An empty `lost` means there is nothing to clear, so no question is asked.
    if (!lost) return void act(take);
    confirmWith(modal, {
      title: `更换${what}`,
      subject: data.title,
      content: `已填写的${lost}会清空，需要重新填写。标题、图片、规格、价格和库存保留。`,
      okText: "更换并清空",
      okButtonProps: { danger: true },
      cancelText: "取消",
      onOk: () => act(take),
    });
  };

  // The question needs both a store and a category; with either unset the change runs at once.
  const chooseStore = (storeId: string) =>
    change("发布店铺", data.store_id && data.category_id && "类目、品牌、仓库、属性和实测尺寸", async () => {
      const catalog = storeId ? await getManualStoreCatalog(storeId) : undefined;
      edit((draft) => setStore(draft, storeId));
      setCatalog(catalog);
      // These rules were read for the former store.
      setRules(undefined);
    });

  const chooseCategory = (categoryId: string) =>
    change("发布类目", hasAttributeValues(data) ? "属性和实测尺寸" : "", async () => {
      // Clearing the category reads nothing and leaves `rules` undefined, which turns both ids
      // below into empty strings.
      const rules = categoryId ? await getManualCategoryRules(data.store_id, categoryId) : undefined;
      edit((draft) => setCategory(draft, String(rules?.category.category_id ?? ""), String(rules?.category.product_type_id ?? "")));
      setRules(rules);
      show({ showOptional: false, attributeSearch: "" });
    });

  const syncCatalog = () =>
    act(async () => {
      setCatalog(await getManualStoreCatalog(data.store_id, true));
      // If this read fails, the new catalog is already in place and the success message is
      // skipped.
      if (data.category_id) setRules(await getManualCategoryRules(data.store_id, data.category_id));
      message.success("店铺类目已同步");
    });

  return { chooseStore, chooseCategory, syncCatalog };
}
