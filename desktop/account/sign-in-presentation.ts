interface Presentation {
  phase: string;
  hideLogin: boolean;
  hidePasswordChange: boolean;
  hideCancel: boolean;
  loginEnabled: boolean;
  passwordChangeEnabled: boolean;
}

export function presentationForAuthorizationState(state: { phase?: unknown; canLogin?: unknown }): Presentation {
  const phase = typeof state.phase === "string" && state.phase ? state.phase : "unknown";
  const changesPassword = phase === "password_change_required";
  const hideLogin = changesPassword || phase === "authorized";
  return {
    phase,
    hideLogin,
    hidePasswordChange: !changesPassword,
    hideCancel: phase === "authorized",
    loginEnabled: !hideLogin && state.canLogin === true,
    passwordChangeEnabled: changesPassword,
  };
}

/** Only a short sentence of our own reaches the member; any other text gives way to the fallback. */
export function safeUiMessage(error: unknown, fallback: string): string {
  const text = error instanceof Error ? error.message : "";
  return /^[\u4e00-\u9fffA-Za-z0-9，。；：、！？\s]{1,80}$/.test(text) && /[\u4e00-\u9fff]/.test(text) ? text : fallback;
}
