/*
 * Lists what can be exported, creates and deletes export records, and gives the address from which
 * a record's archive or manifest is opened.
 */
import type { ExportCandidate, ExportFormat, ExportRecord } from "../../contracts/core/exports";
import { API_BASE, get, request } from "../core-api/client";

const RECORDS = "/api/exports/records";

export const listExportCandidates = () => get<ExportCandidate[]>("/api/exports/candidates", []);

export const listExportRecords = () => get<ExportRecord[]>(RECORDS, []);

/**
 * Pictures and checks are always included; a caller chooses only the pack and the formats. The
 * answer's id is what exportFileUrl needs.
 */
export const createExportRecord = (packId: string, formats: readonly ExportFormat[]) =>
  request<ExportRecord>(RECORDS, "POST", { pack_id: packId, formats, include_images: true, include_checks: true }, { shape: { id: "" } });

export const deleteExportRecord = (recordId: string) => request(`${RECORDS}/${encodeURIComponent(recordId)}`, "DELETE");

/** Opened in the seller's own browser. */
export const exportFileUrl = (recordId: string, file: "file" | "manifest") =>
  `${API_BASE}${RECORDS}/${encodeURIComponent(recordId)}/${file}`;
