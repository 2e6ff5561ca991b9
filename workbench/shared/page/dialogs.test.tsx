// @vitest-environment jsdom
import "../../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { App, Input } from "antd";
import { useState } from "react";
import { afterEach, expect, it, vi } from "vitest";
import { confirmWith } from "./confirm-with";
import { ignoreRepeatedEnter, returnFocusAfterDialogs } from "./dialog-keys";
import { LockedModal } from "./locked-modal";

// Checks how dialogs treat focus, Enter and Escape, with real key events and the kit's own
// components. The listeners that two of the tests install sit on the document and the window,
// where `cleanup` doesn't reach them, so they keep running in the tests that follow. Steps that
// close or ask are wrapped in an async `act`, which lets promises and observers settle before
// anything is expected.
afterEach(cleanup);

const escape = () => fireEvent.keyDown(window, { key: "Escape" });

it("gives the focus back to the opener of a dialog that is taken out of the page, and to nothing else when that has gone", async () => {
  returnFocusAfterDialogs();
  function Page() {
    const [open, setOpen] = useState(false);
    // The first change in the field turns this false, taking the opener away while its dialog is
    // still open.
    const [row, setRow] = useState(true);
    return (
      <App>
        <button>menu</button>
        {row && <button onClick={() => setOpen(true)}>open</button>}
        {open && <LockedModal open onCancel={() => setOpen(false)}><Input placeholder="名称" onChange={() => setRow(false)} /></LockedModal>}
      </App>
    );
  }
  // The id matters: the search for a focus target stops at a vanished element only if its layer is
  // `root`.
  render(<Page />, { container: document.body.appendChild(Object.assign(document.createElement("div"), { id: "root" })) });
  const opener = screen.getByText("open");
  // Leaves an older candidate that could still take the focus, so the second pass proves it isn't
  // chosen in place of the vanished opener.
  screen.getByText("menu").focus();
  for (const next of [opener, document.body]) {
    opener.focus();
    fireEvent.click(opener);
    const field = screen.getByPlaceholderText("名称");
    field.focus();
    if (next !== opener) fireEvent.change(field, { target: { value: "a" } });
    await act(async () => escape());
    expect(screen.queryByRole("dialog")).toBeNull();
    expect(document.activeElement).toBe(next);
  }
});

it("presses nothing with an Enter that is held down or comes while a dialog fades out", () => {
  ignoreRepeatedEnter();
  render(
    <>
      <button>here</button>
      <textarea />
      <div className="ant-modal ant-zoom-leave"><button>fading</button></div>
      <div style={{ display: "none" }}><button>gone</button></div>
    </>,
  );
  // `fireEvent` returns false once `preventDefault` was called, so true means that the key got
  // through.
  const goesOn = (element: HTMLElement, repeat = false) => fireEvent.keyDown(element, { key: "Enter", repeat });
  const text = screen.getByRole("textbox");
  expect([goesOn(text), goesOn(text, true)]).toEqual([true, true]);
  // The press on the button becomes the remembered one, so a repeat arriving in the text no longer
  // belongs to it.
  expect([goesOn(screen.getByText("here")), goesOn(text, true)]).toEqual([true, false]);
  // The first is stopped for repeating, the other two for standing in something that fades out or
  // is hidden.
  expect([goesOn(screen.getByText("here"), true), goesOn(screen.getByText("fading")), goesOn(screen.getByText("gone"))]).toEqual([false, false, false]);
});

it("asks before closing loses input", async () => {
  const close = vi.fn();
  render(<App><LockedModal open hasChanges={() => true} onCancel={close} /></App>);
  await act(async () => escape());
  expect(close).not.toHaveBeenCalled();
  await act(async () => fireEvent.click(screen.getByText("放弃并关闭")));
  expect(close).toHaveBeenCalledOnce();
});

it("keeps a question while its action runs", async () => {
  let finish = () => {};
  // Stays pending until `finish` is called, so the test decides how long the action runs.
  const action = () => new Promise<void>((resolve) => (finish = resolve));
  function Page() {
    const { modal } = App.useApp();
    const question = { title: "删除？", cancelText: "先不删", okText: "确认删除", okButtonProps: { danger: true }, onOk: action };
    return <button onClick={() => confirmWith(modal, question)}>ask</button>;
  }
  render(<App><Page /></App>);
  await act(async () => fireEvent.click(screen.getByText("ask")));
  const dialog = () => document.querySelector(".ant-modal-confirm .ant-modal, .ant-modal-confirm");
  // `danger` makes the question start on its cancel button, but the focus arrives only some time
  // after opening.
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe("先不删"));
  await act(async () => fireEvent.click(screen.getByText("确认删除")));
  expect(screen.getByText("先不删").closest("button")?.disabled).toBe(true);
  await act(async () => escape());
  expect(dialog()?.className).not.toContain("leave");
  await act(async () => finish());
  // The dialog may be fading out or gone already; a missing one counts as closed.
  expect(dialog()?.className ?? "leave").toContain("leave");
});
