/*
 * Looks a step key up among the contract's own labels, so that absent keys and inherited names
 * such as "toString" give undefined.
 */
import { publishStepLabels, type PublishStepKey } from "../../../contracts/core/publication";

export function publishStepLabel(key: string | undefined): string | undefined {
  return key !== undefined && Object.hasOwn(publishStepLabels, key) ? publishStepLabels[key as PublishStepKey] : undefined;
}
