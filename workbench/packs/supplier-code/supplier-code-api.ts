/*
 * Wraps the three requests behind a pack's supplier code: read the current one, preview a new one,
 * and confirm that preview. The preview returns a revision and a fingerprint, and confirming sends
 * both back, so the calls are meant to be made in that order.
 */
import { ask, get, request } from "../../core-api/client";

export interface SupplierCodeState {
  /** Empty when none is assigned yet. */
  code: string;
  /** The code comes from the main pack. */
  inherited: boolean;
  /**
   * Either a number or a string; it is handed back as received and never calculated with.
   */
  revision: number | string;
  allow_confirmed_republication: boolean;
}

export interface SupplierCodePlan {
  code: string;
  previous_code: string;
  revision: SupplierCodeState["revision"];
  fingerprint: string;
  /** Nothing needs saving. */
  unchanged: boolean;
  allow_confirmed_republication: boolean;
  skc_count: number;
  sku_count: number;
  rows: { variant_id: string; color: string; size: string; previous_sku: string; skc: string; sku: string }[];
}

const path = (packId: string) => `/api/packs/${encodeURIComponent(packId)}/supplier-code`;

export const getSupplierCode = (packId: string) => get<SupplierCodeState>(path(packId), { code: "" });

export const previewSupplierCode = (packId: string, code: string, allowRepublication: boolean) =>
  ask<SupplierCodePlan>(`${path(packId)}/preview`, { code, allow_confirmed_republication: allowRepublication }, { rows: [] });

/**
 * Everything sent comes from the plan rather than from the form, so what is saved is what was
 * previewed. A plan with revision 4 goes out with expected_revision 4.
 */
export const confirmSupplierCode = (packId: string, plan: SupplierCodePlan) =>
  request<SupplierCodeState>(`${path(packId)}/confirm`, "POST", {
    code: plan.code,
    fingerprint: plan.fingerprint,
    expected_revision: plan.revision,
    confirmed: true,
    allow_confirmed_republication: plan.allow_confirmed_republication,
  }, { shape: { code: "" } });
