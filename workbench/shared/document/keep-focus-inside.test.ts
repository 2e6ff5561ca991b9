// @vitest-environment jsdom
import { expect, it } from "vitest";
import { keepFocusInside } from "./keep-focus-inside";

it("goes round the controls that show, which are those of an open disclosure only", () => {
  document.body.innerHTML = `<div><button>1</button><button disabled></button><details><summary tabindex="0">2</summary><pre tabindex="0">3</pre></details></div>`;
  const dialog = document.querySelector("div")!;
  // The handler is called directly and jsdom moves no focus for Tab, so any move seen here is the
  // handler's own.
  const press = (shiftKey: boolean) => {
    keepFocusInside(dialog, new KeyboardEvent("keydown", { key: "Tab", shiftKey }));
    return document.activeElement?.textContent;
  };
  // From "1", Shift+Tab wraps to the summary "2", as the closed disclosure hides "3"; Tab then
  // leads back to "1". The disabled button is never a stop.
  dialog.querySelector("button")!.focus();
  expect([press(true), press(false)]).toEqual(["2", "1"]);
  dialog.querySelector("details")!.open = true;
  expect([press(true), press(false)]).toEqual(["3", "1"]);
});
