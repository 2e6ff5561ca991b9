/*
 * Reads, rebuilds, compares and saves the full-managed settings of one draft. The three requests
 * share one path prefix and one expected shape, and drop top-level nulls from the answer, so
 * callers see an unset field as undefined; nulls inside `skcs` stay. `settingsOf` feeds both the
 * comparison and the save, so what counts as a change is also what gets sent.
 */
import type { FullManagedPublishView } from "../../../contracts/core/full-managed-publish";
import { get, request } from "../../core-api/client";

const settingsPath = (draftId: string) => `/api/full-managed/publish/${encodeURIComponent(draftId)}`;

/** What is not set may arrive as null or not at all. */
const withoutNulls = (view: FullManagedPublishView) =>
  Object.fromEntries(Object.entries(view).filter(([, value]) => value !== null)) as unknown as FullManagedPublishView;

const SHAPE = { skcs: [] } as const;

export const getFullManagedSettings = (draftId: string, signal?: AbortSignal) =>
  get<FullManagedPublishView>(settingsPath(draftId), SHAPE, signal).then(withoutNulls);

/** Builds the settings anew from the store's latest category rules. */
export const readFullManagedRules = (draftId: string) =>
  request<FullManagedPublishView>(`${settingsPath(draftId)}/rules`, "POST", {}, { shape: SHAPE }).then(withoutNulls);

/** What the seller fills in. */
const settingsOf = ({ skcs, sample_sku, spot_flag, sku_attributes }: FullManagedPublishView) => ({
  skcs,
  sample_sku: sample_sku ?? "",
  spot_flag: spot_flag ?? null,
  sku_attributes: sku_attributes ?? {},
});

/**
 * Compares as text, so the order of rows counts, while an absent `spot_flag` equals a null one.
 */
export const isSameSettings = (one: FullManagedPublishView, other: FullManagedPublishView) =>
  JSON.stringify(settingsOf(one)) === JSON.stringify(settingsOf(other));

/**
 * Sends `confirmed: true` unconditionally, so call it after the seller has acknowledged the form.
 */
export const saveFullManagedSettings = (draftId: string, view: FullManagedPublishView) =>
  request<FullManagedPublishView>(
    settingsPath(draftId),
    "PUT",
    { rules_digest: view.rules_digest, form_fingerprint: view.form_fingerprint, ...settingsOf(view), confirmed: true },
    { shape: SHAPE },
  ).then(withoutNulls);
