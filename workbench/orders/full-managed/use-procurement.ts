/*
 * Holds the state of a procurement screen: the stores read once on mount, the chosen store and
 * tab, the form and the result on show. A query runs through the guarded operation, and its answer
 * is stored only if it is still current and passes assertResult. Changing store or tab goes
 * through reset, which drops the old result and makes a running query outdated.
 */
import { useEffect, useState } from "react";
import type { FullManagedStoreOption, ProcurementKind, ProcurementResult } from "../../../contracts/core/full-managed";
import { listFullManagedStores, queryProcurement } from "./full-managed-api";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { assertResult, buildPayload, lastWeek, type ProcurementForm, type ProcurementPayload } from "./procurement-query";

/** The last tab creates deliveries and queries nothing itself. */
export type ProcurementTab = ProcurementKind | "delivery";

/**
 * Result, page and payload are set together, so paging can repeat the exact query that produced
 * the rows on show.
 */
interface ShownResult {
  result: ProcurementResult;
  page: number;
  payload: ProcurementPayload;
}

export function useProcurement() {
  const [stores, setStores] = useState<FullManagedStoreOption[]>([]);
  const [storesLoading, setStoresLoading] = useState(true);
  const [storeId, setStoreId] = useState("");
  const [tab, setTab] = useState<ProcurementTab>("purchase_orders");
  const [form, setForm] = useState<ProcurementForm>(() => ({ text: "", purchaseType: "", stockType: "PI", ...lastWeek() }));
  const [shown, setShown] = useState<ShownResult>();
  const [error, setError] = useState("");
  const { busy, run, invalidate } = useGuardedOperation();

  useEffect(() => {
    let mounted = true;
    listFullManagedStores()
      .then(
        ({ items }) => mounted && setStores(items),
        () => mounted && setError("无法读取全托管店铺，请刷新页面并核对服务。"),
      )
      .finally(() => mounted && setStoresLoading(false));
    return () => {
      mounted = false;
    };
  }, []);

  // Empty when the chosen store is missing from the list or not eligible, and load then does
  // nothing; storeId itself keeps the choice.
  const eligibleId = stores.some((store) => store.credential_id === storeId && store.eligible) ? storeId : "";
  const editForm = (changes: Partial<ProcurementForm>) => setForm((previous) => ({ ...previous, ...changes }));

  function reset(nextStore: string, nextTab: ProcurementTab) {
    // Comes first so that an answer still on its way cannot fill the new store or tab. Of the form
    // only the text is cleared; dates and types carry over.
    invalidate();
    setStoreId(nextStore);
    setTab(nextTab);
    editForm({ text: "" });
    setShown(undefined);
    setError("");
  }

  async function load(page = 1) {
    if (!eligibleId || tab === "delivery") return;
    await run(async (isCurrent) => {
      setError("");
      try {
        // Later pages belong to the query on show, whatever has been typed since.
        const payload = page > 1 && shown ? { ...shown.payload, pageNumber: page } : buildPayload(tab, form);
        const result = await queryProcurement(eligibleId, tab, payload);
        // An outdated answer is dropped before it is checked, so its mismatch with the current
        // store or tab raises no error.
        if (!isCurrent()) return;
        assertResult(result, eligibleId, tab);
        setShown({ result, page, payload });
      } catch (cause) {
        if (isCurrent()) setError(errorMessageOr(cause, "查询失败，请核对权限后重试"));
      }
    });
  }

  return { stores, storesLoading, storeId, eligibleId, tab, form, editForm, shown, error, busy, reset, load };
}
