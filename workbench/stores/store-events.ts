// How parts of the stores screens that share no code tell each other what has changed.

/** A store has completed its SHEIN authorization; its binding to the account was removed. The detail names the store. */
export const STORE_AUTHORIZED_EVENT = "ai-store-authorization-result";
export const STORE_UNBOUND_EVENT = "ai-store-binding-removed";

/** A store's quotas were probed outside the quota view. */
export const QUOTAS_UPDATED_EVENT = "ai-store-quotas-updated";

/** Which store is signed in in which BitBrowser profile may have changed. */
export const BITBROWSER_BINDINGS_CHANGED_EVENT = "corvel-bitbrowser-bindings-changed";
