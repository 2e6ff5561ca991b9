/** Stands beside a store where its submissions may be held; there is nothing to hold at present. */
export function StoreSubmissionControl(_store: { credentialId: string }) {
  return null;
}
