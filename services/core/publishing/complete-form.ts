import type { DraftForm } from "../../../contracts/core/publication";
import type { StoreCredential } from "../../../contracts/core/stores";
import type { Core } from "../core";
import { allocateCodes } from "./steps";

/** Fills something that the seller has left open. What is filled already stays as it is. */
type Rule = (core: Core, form: DraftForm, store: StoreCredential) => DraftForm;

const trimCopy: Rule = (_core, form) => ({ ...form, title: form.title?.trim() ?? "", description: form.description?.trim() ?? "" });

const RULES: Rule[] = [trimCopy];

/** Completes the form of a publication, whatever its route, once its category is known. */
export const completeForm = (core: Core, store: StoreCredential, packId: string, form: DraftForm): Promise<DraftForm> =>
  allocateCodes(core, store, packId, RULES.reduce((filled, rule) => rule(core, filled, store), form));
