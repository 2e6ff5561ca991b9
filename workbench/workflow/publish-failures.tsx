/*
 * Polls the failure details for a page's failed records in one request and hands them down through
 * a context keyed by record id. RecordFailure takes its own entry from there, so it needs the
 * provider above it to get beyond the reading note.
 */
import { createContext, useContext, useMemo, type ReactNode } from "react";
import type { PublishFailure } from "../../contracts/core/products";
import { readPublishFailures } from "../core-api/workflow-details";
import { FailureList } from "./failure-list";
import { usePoll } from "./use-poll";

interface ListedRecord {
  id: string;
  display_status: string;
}

const hasFailed = (record: ListedRecord) => ["失败", "发布失败", "待补齐"].includes(record.display_status);

/**
 * One shared object keeps the context value identical until details arrive.
 */
const NOTHING_YET = {};
const FailuresContext = createContext<Readonly<Record<string, PublishFailure>>>(NOTHING_YET);

/** Reads the failure details of a page of publication records together. */
export function PublishFailuresProvider({ records, children }: { records: readonly ListedRecord[]; children: ReactNode }) {
  // The joined ids are the poll's key: a second failed record turns "r1" into "r1|r2" and starts
  // loading over.
  const ids = useMemo(() => records.filter(hasFailed).map(({ id }) => id), [records]);
  const { value } = usePoll((signal) => readPublishFailures(ids, signal), ids.join("|"));
  return <FailuresContext value={value?.items ?? NOTHING_YET}>{children}</FailuresContext>;
}

export function RecordFailure({ record }: { record: ListedRecord }) {
  const failure = useContext(FailuresContext)[record.id];
  if (failure) return <FailureList failures={[failure]} />;
  return hasFailed(record) ? <span className="wu-muted">详细原因读取中…</span> : null;
}
