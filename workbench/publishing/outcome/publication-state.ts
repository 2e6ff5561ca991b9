// Where a publication stands. Drafts and opportunity tasks are read alike; what a task lacks counts as absent.
import type { PipelineTask, PublicationOutcome, PublishDraft } from "../../../contracts/core/publication";
import { isRecord } from "../../../contracts/checks/contract-values";

export type Publication = {
  [Field in "status" | "error_message" | "remote_spu_name" | "submitted_at" | "form" | "validation"]?:
    | PublishDraft[Field]
    | undefined;
};

type MaybePublication = Publication | null | undefined;

const IN_FLIGHT = new Set(["待处理", "运行中", "排队中", "处理中", "发布中"]);

export function pipelineTaskOf(publication: MaybePublication): Partial<PipelineTask> {
  return recordOrEmpty(publication?.form?.pipeline_task);
}

export function publicationOutcomeOf(publication: MaybePublication): Partial<PublicationOutcome> {
  return recordOrEmpty(publication?.form?._publication_outcome);
}

export function isFinished(publication: Publication): boolean {
  return Boolean(publication.remote_spu_name || publication.submitted_at) || publication.status === "成功";
}

export function isInFlight(publication: Publication): boolean {
  return IN_FLIGHT.has(pipelineTaskOf(publication).status ?? "") || IN_FLIGHT.has(publication.status ?? "");
}

/** SHEIN may have taken the submission: nothing is sent again until the seller has confirmed its result. */
export function isOutcomeFrozen(publication: MaybePublication): boolean {
  return publicationOutcomeOf(publication).can_retry === false;
}

/** The error of the failed run, else the one saved on the publication. */
export function failureText(publication: Publication): string {
  const task = pipelineTaskOf(publication);
  return (task.status === "失败" && trimmed(task.error_message)) || trimmed(publication.error_message);
}

const trimmed = (value: unknown) => (typeof value === "string" ? value.trim() : "");

function recordOrEmpty<T extends object>(value: T | undefined): Partial<T> {
  return isRecord(value) ? value : {};
}
