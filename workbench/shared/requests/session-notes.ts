/** What a page loaded anew must still know. A full or blocked storage costs only that. */
export const sessionNotes = {
  read: (key: string) => ignoringFailure(() => sessionStorage.getItem(key)),
  write: (key: string, text: string) => ignoringFailure(() => sessionStorage.setItem(key, text)),
  remove: (key: string) => ignoringFailure(() => sessionStorage.removeItem(key)),
};

function ignoringFailure<T>(access: () => T): T | undefined {
  try {
    return access();
  } catch {
    return undefined;
  }
}
