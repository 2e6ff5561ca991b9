// @vitest-environment jsdom
import "../../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { App } from "antd";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { PackSupplierCodeButton } from "./supplier-code-button";

/**
 * Collects the bodies of previews and confirmations in order; reads have no body and are not
 * recorded.
 */
const posted: Record<string, unknown>[] = [];
/**
 * While it is not empty, confirming is answered with status 409 and this text as the detail.
 */
let refusal: string;

// The fake server tells requests apart by body and address: no body is a read, "/preview" a
// preview, anything else a confirmation. A read gives revision 3 and a preview revision 4, so the
// final check can tell which one is sent. Console errors are silenced because the failing
// onChanged below gets logged.
beforeEach(() => {
  posted.length = 0;
  refusal = "";
  vi.spyOn(console, "error").mockImplementation(() => undefined);
  vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
    const body = init.body ? (JSON.parse(String(init.body)) as { code: string; allow_confirmed_republication: boolean }) : undefined;
    if (!body) return Response.json({ code: "", inherited: false, revision: 3, allow_confirmed_republication: false });
    posted.push(body);
    if (url.endsWith("/preview")) {
      return Response.json({ ...body, previous_code: "OLD", revision: 4, fingerprint: `f-${body.code}`, unchanged: false, skc_count: 1, sku_count: 0, rows: [] });
    }
    return refusal ? Response.json({ detail: refusal }, { status: 409 }) : Response.json({ ...body, revision: 5 });
  });
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const type = (code: string) => fireEvent.change(screen.getByRole("textbox"), { target: { value: code } });
/**
 * The async act lets the promises started by the click settle before the next line looks at the
 * page.
 */
const press = (caption: string) => act(async () => fireEvent.click(screen.getByText(caption)));
/**
 * The text may sit in an element inside the button, so the disabled state is read from the nearest
 * button around it.
 */
const isDisabled = (caption: string) => screen.getByText(caption).closest("button")?.disabled;
const confirmBox = () => screen.getByLabelText("确认保留旧记录并采用货号预览");

// The onChanged given here always rejects, so the last step also proves that a failed page refresh
// does not undo or hide a successful save.
it("confirms only what has just been previewed", async () => {
  render(<App><PackSupplierCodeButton packId="p1" onChanged={() => Promise.reject(new Error("offline"))} /></App>);
  await press("自定义货号");
  // Empty, with a space, non-ASCII and with a slash: each must block the preview, and the message
  // is looked for after leaving the field.
  for (const code of ["", "a b", "货号", "a/b"]) {
    type(code);
    expect(isDisabled("预览并检查重号")).toBe(true);
    fireEvent.blur(screen.getByRole("textbox"));
    expect(screen.getByRole("alert").textContent).toMatch(/^请输入/);
  }
  // Full-width letters and a trailing space would fail the code's own pattern, so reaching a
  // confirmable preview shows that the field normalises what is typed.
  type("ＭＹ-1 ");
  await press("预览并检查重号");
  fireEvent.click(confirmBox());
  expect(isDisabled("确认修改后续发布货号")).toBe(false);
  // One edit after the preview removes the plan, its checkbox and the right to confirm.
  type("MY-2");
  expect(screen.queryByLabelText("确认保留旧记录并采用货号预览")).toBeNull();
  expect(isDisabled("确认修改后续发布货号")).toBe(true);

  // A refused save drops the plan too, which is why the same code must be previewed again before
  // the next try.
  refusal = "货号已变化";
  await press("预览并检查重号");
  fireEvent.click(confirmBox());
  await press("确认修改后续发布货号");
  expect(screen.getByRole("alert").textContent).toBe("货号已变化");
  expect(isDisabled("确认修改后续发布货号")).toBe(true);

  refusal = "";
  await press("预览并检查重号");
  fireEvent.click(confirmBox());
  await press("确认修改后续发布货号");
  expect(posted.at(-1)).toEqual({
    code: "MY-2", fingerprint: "f-MY-2", expected_revision: 4, confirmed: true, allow_confirmed_republication: false,
  });
  const button = await screen.findByText("自定义货号 ✓");
  expect(button.closest("button")).toMatchObject({ disabled: false, title: "货号已保存：MY-2；页面刷新失败，请手动刷新。" });
});
