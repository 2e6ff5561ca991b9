import type { SignInBridge, SignInReply, SignInState } from "../../contracts/bridge";
import { presentationForAuthorizationState, safeUiMessage } from "./sign-in-presentation";

declare global {
  interface Window {
    desktopSignIn?: SignInBridge;
  }
}

/** Brings the sign-in page to life: it redraws itself from the host's states and sends its two forms there. */
export async function initialize(page: Document, bridge: SignInBridge): Promise<void> {
  const find = <T extends HTMLElement>(id: string) => page.getElementById(id) as T;
  const status = find("status");
  const login = formParts("login-form", "login-submit");
  const passwordChange = formParts("password-form", "password-submit");
  const cancel = find<HTMLButtonElement>("cancel");
  const username = find<HTMLInputElement>("login-username");
  const password = find<HTMLInputElement>("login-password");
  const newPasswords = ["current-password", "new-password", "confirm-password"].map((id) => find<HTMLInputElement>(id));

  function formParts(form: string, submit: string) {
    return { form: find<HTMLFormElement>(form), submit: find<HTMLButtonElement>(submit) };
  }

  function render(state: SignInState | undefined): void {
    if (typeof state !== "object" || state === null) return;
    const view = presentationForAuthorizationState(state);
    page.body.dataset.phase = view.phase;
    status.textContent = state.message || "授权状态不可用";
    status.classList.remove("refused");
    login.form.hidden = view.hideLogin;
    passwordChange.form.hidden = view.hidePasswordChange;
    cancel.hidden = view.hideCancel;
    login.submit.disabled = !view.loginEnabled;
    passwordChange.submit.disabled = !view.passwordChangeEnabled;
    if (state.username && !username.value) username.value = state.username;
    if (!view.hidePasswordChange) newPasswords[0]?.focus();
  }

  function handle(parts: { form: HTMLFormElement; submit: HTMLButtonElement }, send: () => Promise<SignInReply>, fallback: string): void {
    parts.form.addEventListener("submit", async (event) => {
      event.preventDefault();
      parts.submit.disabled = true;
      try {
        const { ok, state } = await send();
        render(state);
        if (ok || parts.form.hidden) return;
      } catch (error) {
        status.textContent = safeUiMessage(error, fallback);
        parts.submit.disabled = false;
      }
      status.classList.add("refused");
      parts.form.querySelector<HTMLInputElement>("input:invalid")?.focus(); // The first one that was emptied.
    });
  }

  /** No password stays in the page, whatever comes of it. */
  function takeAndClear(fields: HTMLInputElement[]): string[] {
    return fields.map((field) => {
      const { value } = field;
      field.value = "";
      return value;
    });
  }

  async function sendLogin(): Promise<SignInReply> {
    const [typed = ""] = takeAndClear([password]);
    const name = username.value.trim();
    if (!name || !typed) throw new Error("请输入账号和密码");
    return bridge.login({ username: name, password: typed });
  }

  async function sendPasswordChange(): Promise<SignInReply> {
    const [currentPassword = "", nextPassword = "", confirmation = ""] = takeAndClear(newPasswords);
    if (!currentPassword || !nextPassword) throw new Error("请完整填写密码");
    if (nextPassword.length < 8) throw new Error("新密码至少需要 8 位");
    if (nextPassword !== confirmation) throw new Error("两次输入的新密码不一致");
    if (nextPassword === currentPassword) throw new Error("新密码不能与当前密码相同");
    return bridge.changePassword({ currentPassword, nextPassword });
  }

  tellWhatIsMissing([username, password], "请输入账号和密码");
  tellWhatIsMissing(newPasswords, "请完整填写密码");
  handle(login, sendLogin, "登录失败，请重试");
  handle(passwordChange, sendPasswordChange, "密码修改失败，请重试");
  cancel.addEventListener("click", () => void bridge.cancel().catch(() => undefined));
  const unsubscribe = bridge.onState(render);
  page.defaultView?.addEventListener("pagehide", unsubscribe);
  try {
    render(await bridge.getState());
  } catch {
    status.textContent = "授权状态不可用，请退出后重试";
    login.submit.disabled = true;
  }
}

/** The browser's own words would be in the language of the system. */
function tellWhatIsMissing(fields: HTMLInputElement[], message: string): void {
  for (const field of fields) {
    field.addEventListener("invalid", () => field.setCustomValidity(field.validity.tooShort ? "新密码至少需要 8 位" : message));
    field.addEventListener("input", () => field.setCustomValidity(""));
  }
}
