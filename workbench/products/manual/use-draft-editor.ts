/*
 * Holds the whole state of the draft editor and shares it with the steps through a context.
 * Opening a draft passes it to useDraft, resets everything that belonged to the previous one, then
 * loads its store catalog and category rules in turn. From draft and rules the missing fields are
 * derived and grouped by step, which steers navigation. Operations on drafts run through act, and
 * a counter keeps slow replies for an earlier draft from landing in a later one.
 */
import { App } from "antd";
import { createContext, useCallback, useContext, useEffect, useMemo, useRef, useState } from "react";
import type {
  ManualCategoryRules,
  ManualPictureRole,
  ManualPreview,
  ManualProductDraft,
  ManualStoreCatalog,
} from "../../../contracts/core/manual-products";
import type { StoreCredential } from "../../../contracts/core/stores";
import {
  archiveManualProduct,
  copyManualProduct,
  createManualProduct,
  getManualCategoryRules,
  getManualProduct,
  getManualStoreCatalog,
  listManualProductStores,
} from "./manual-products-api";
import { errorMessageOr } from "../../shared/requests/error-message";
import type { BatchValues } from "./batch-fill";
import { withLeftEdits } from "./draft-saves";
import { REVIEW_STEP } from "./draft-records";
import { missingFields, type DraftIssue } from "./missing-fields";
import { useDraft } from "./use-draft";
import { useDraftList } from "./use-draft-list";

/** What the steps show beside the draft; it outlives a step's leaving the screen. */
interface StepView {
  attributeSearch: string;
  showOptional: boolean;
  showMissing: boolean;
  /**
   * Empty or outdated ids are allowed here; the images step then shows the first style.
   */
  activeSkcId: string;
  colourText: string;
  sizeText: string;
  /**
   * May still name SKUs that have since been removed; chosenSkus in the result filters them out.
   */
  chosenSkuIds: readonly string[];
  batch: BatchValues;
  onlyBlank: boolean;
  pictureRole: ManualPictureRole;
  pickedAssetIds: readonly string[];
}

const FIRST_VIEW: StepView = {
  attributeSearch: "",
  showOptional: false,
  showMissing: false,
  activeSkcId: "",
  colourText: "",
  sizeText: "",
  chosenSkuIds: [],
  batch: {},
  onlyBlank: true,
  pictureRole: "gallery",
  pickedAssetIds: [],
};

/**
 * Constants outside the hook keep one identity across renders. A fresh [] each time would make the
 * memos that depend on it run again.
 */
const NO_STORES: StoreCredential[] = [];
const NO_ATTRIBUTES: ManualCategoryRules["attributes"] = [];

export function useDraftEditor() {
  const { message } = App.useApp();
  const [step, setStep] = useState(0);
  const [view, setView] = useState(FIRST_VIEW);
  // Undefined until a load succeeds, which is how acceptDraft knows to ask again. An empty array
  // would mean loaded, with no stores.
  const [stores, setStores] = useState<StoreCredential[]>();
  const [catalog, setCatalog] = useState<ManualStoreCatalog>();
  const [rules, setRules] = useState<ManualCategoryRules>();
  const [preview, setPreview] = useState<ManualPreview>();
  const [confirmed, setConfirmed] = useState(false);
  const rootRef = useRef<HTMLDivElement>(null);
  // Number of the latest opening. It is a ref because async code must read the current value, not
  // the one from its own render.
  const opening = useRef(0);

  const show = useCallback((change: Partial<StepView>) => setView((shown) => ({ ...shown, ...change })), []);
  const chooseSku = useCallback(
    (skuId: string, isChosen: boolean) =>
      setView((shown) => {
        // Removing the id first means choosing a SKU twice doesn't list it twice.
        const others = shown.chosenSkuIds.filter((id) => id !== skuId);
        return { ...shown, chosenSkuIds: isChosen ? [...others, skuId] : others };
      }),
    [],
  );
  // Sets or clears the preview and always withdraws the confirmation with it, so a tick can't
  // carry over to content that wasn't confirmed.
  const takePreview = useCallback((next?: ManualPreview) => {
    setPreview(next);
    setConfirmed(false);
  }, []);
  const draftState = useDraft(takePreview);
  const { draft, newest, setError, hold, act, persistEdits } = draftState;
  // The list counts as shown exactly while no draft is open, and this is what allows its polling.
  const list = useDraftList(!draft);

  const readStores = useCallback(() => listManualProductStores().then(({ items }) => setStores(items)), []);
  // The list does without them: a failure is told when a draft's opening asks again.
  useEffect(() => void readStores().catch(() => {}), [readStores]);

  // Makes a draft the open one and drops the former draft's preview, catalog, rules, step and
  // view, so none of them is shown beside the new draft.
  const acceptDraft = (next: ManualProductDraft, isDirty = false) => {
    hold(next, isDirty);
    if (!stores) readStores().catch((failure: unknown) => setError(errorMessageOr(failure, "店铺列表加载失败")));
    takePreview();
    setCatalog(undefined);
    setRules(undefined);
    setStep(0);
    setView({ ...FIRST_VIEW, activeSkcId: next.data.skcs[0]?.id ?? "" });
  };

  const readDraft = async (id: string) => {
    // Compared after each later wait. If draft A takes number 1 and B then takes 2, A's catalog
    // arriving late finds 2 and is dropped.
    const number = ++opening.current;
    const stored = await getManualProduct(id);
    const opened = withLeftEdits(stored);
    // A different object means left edits were merged in, so the draft starts as dirty and still
    // needs saving.
    acceptDraft(opened, opened !== stored);
    if (opened !== stored) message.info("已恢复上次未能保存的修改");
    const { store_id, category_id } = opened.data;
    // Without a store there is no catalog to fetch, and below, without a category there are no
    // rules.
    if (!store_id) return;
    const ownCatalog = await getManualStoreCatalog(store_id);
    if (opening.current !== number) return;
    setCatalog(ownCatalog);
    if (!category_id) return;
    const ownRules = await getManualCategoryRules(store_id, category_id);
    if (opening.current === number) setRules(ownRules);
  };

  /** After a failure the list tells what has happened all the same. */
  const actInList = (operation: () => Promise<void>) =>
    act(async () => {
      try {
        await operation();
      } catch (failure) {
        // Not awaited, so the failure reaches act at once while the list reloads beside it.
        void list.load();
        throw failure;
      }
    });
  const openDraft = (id: string) => actInList(() => readDraft(id));
  const copyDraft = (id: string) => actInList(async () => readDraft((await copyManualProduct(id)).id));
  const createDraft = () =>
    actInList(async () => {
      // Outdates catalog or rules still on their way for a draft opened earlier; closeDraft does
      // the same.
      opening.current += 1;
      acceptDraft(await createManualProduct());
    });
  const archiveDraft = (archived: ManualProductDraft) =>
    actInList(async () => {
      await archiveManualProduct(archived);
      await list.load();
    });
  const closeDraft = () =>
    act(async () => {
      // Must come before the draft is let go: if saving throws, the lines below don't run and the
      // draft stays open with its edits.
      await persistEdits();
      opening.current += 1;
      hold(undefined, false);
      takePreview();
      await list.load();
    });

  const goto = useCallback(
    (target: number, field = "") => {
      setStep(target);
      // Step 2 shows one style at a time, so an issue whose field is a style's id must select that
      // style before its element can be found. The newest ref is read so that the callback needn't
      // change with each edit.
      if (target === 2 && newest.current.draft?.data.skcs.some(({ id }) => id === field)) show({ activeSkcId: field });
      // Waits for the next frame so that the target step's elements can be on the page before they
      // are searched.
      requestAnimationFrame(() => {
        const fields = [...(rootRef.current?.querySelectorAll<HTMLElement>("[data-field]") ?? [])];
        // With no matching element, the main area is scrolled to instead. Focus is then set
        // without scrolling, which would disturb the smooth scroll.
        const place = fields.find((element) => element.dataset.field === field) ?? rootRef.current?.querySelector(".mp-main");
        place?.scrollIntoView({ block: "start", behavior: "smooth" });
        place?.querySelector<HTMLElement>("input, textarea, select")?.focus({ preventScroll: true });
      });
    },
    [newest, show],
  );

  const attributes = rules?.attributes ?? NO_ATTRIBUTES;
  const data = draft?.data;
  // The third argument tells whether rules are loaded, since an empty attribute list alone can't
  // distinguish "none" from "not yet".
  const missing = useMemo(() => missingFields(data, attributes, rules !== undefined), [data, attributes, rules]);
  const stepIssues = useMemo(() => {
    const issues: DraftIssue[][] = Array.from({ length: REVIEW_STEP }, () => []);
    // An issue with a step outside 0 to REVIEW_STEP - 1 has no list here and is skipped, though it
    // still counts in missing.
    for (const issue of missing) issues[issue.step]?.push(issue);
    return issues;
  }, [missing]);

  const skuIds = useMemo(() => new Set(data?.skcs.flatMap(({ skus }) => skus.map(({ id }) => id))), [data]);

  // Moves on only if the current step has no issues; otherwise it reveals the missing fields,
  // names the first one and goes to it. The review step has no issue list, and the minimum keeps
  // it from going beyond itself.
  const next = () => {
    const issue = stepIssues[step]?.[0];
    if (!issue) return goto(Math.min(step + 1, REVIEW_STEP));
    show({ showMissing: true });
    setError(`这一页还有未完成项：${issue.message}`);
    goto(step, issue.field);
  };

  return {
    ...draftState,
    list,
    message,
    rootRef,
    step,
    view,
    show,
    stores: stores ?? NO_STORES,
    storeName: stores?.find(({ id }) => id === data?.store_id)?.store_name,
    catalog,
    setCatalog,
    currency: catalog?.currency ?? "",
    rules,
    setRules,
    attributes,
    preview,
    takePreview,
    confirmed,
    setConfirmed,
    missing,
    stepIssues,
    skuCount: skuIds.size,
    chosenSkus: new Set(view.chosenSkuIds.filter((id) => skuIds.has(id))),
    chooseSku,
    openDraft,
    copyDraft,
    createDraft,
    archiveDraft,
    closeDraft,
    goto,
    next,
  };
}

export type DraftEditor = ReturnType<typeof useDraftEditor>;

export const DraftEditorContext = createContext<DraftEditor | undefined>(undefined);

/** For the parts of the editor, which exist only while a draft is open. */
export function useEditor() {
  // The check also narrows the types, so the steps get draft and data as defined values and
  // needn't test them.
  const editor = useContext(DraftEditorContext);
  if (!editor?.draft) throw new Error("useEditor must be used while a draft is open");
  return { ...editor, draft: editor.draft, data: editor.draft.data };
}
