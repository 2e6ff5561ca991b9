// @vitest-environment jsdom
import { beforeAll, beforeEach, expect, it, vi } from "vitest";
import { ignoreClicksOnMovedRows } from "./steady-clicks";

/**
 * The element beneath the pointer. Events are sent to it, and the replaced `elementFromPoint`
 * returns it, as jsdom has no layout to work it out from.
 */
let under: Element;
const clicked = vi.fn();
const at = (id: string) => (under = document.getElementById(id)!);

let start = 0;
/** Times are in milliseconds from the start of the test, the pointer's places in pixels from the left. */
function send(type: string, time: number, x = 100): void {
  // `pointerType` and `timeStamp` are defined on the event itself, which lets a case set its own
  // clock instead of waiting.
  const event = new MouseEvent(type, { bubbles: true, cancelable: true, clientX: x });
  Object.defineProperties(event, { pointerType: { value: "mouse" }, timeStamp: { value: start + time } });
  under.dispatchEvent(event);
}
const click = (time: number, x = 100) => ["pointerdown", "click"].forEach((type) => send(type, time, x));

// Runs once, since listeners on `document` outlive the new `innerHTML` of each test; adding them
// again would count clicks twice.
beforeAll(() => {
  document.elementFromPoint = () => under;
  ignoreClicksOnMovedRows();
  document.addEventListener("click", ({ target }) => clicked((target as Element).id));
});
beforeEach(() => {
  document.body.innerHTML = `<table><tr id="row"><td><button id="a"></button></td></tr><tr><td><button id="b"></button></td></tr></table><div id="blank"></div><button id="page"></button>`;
  clicked.mockReset();
  // Moves the clock on by a minute, so that no time of one test, at most 5300 ms, comes near those
  // of the next.
  start += 60_000;
  at("page");
  send("pointermove", 0, 500);
  at("a");
  send("pointermove", 0);
});

// Each case gives its name, its actions and the ids whose clicks must arrive. In the first, "b" is
// clicked 200 ms after "a" with the pointer still at 100, so only "a" is recorded.
it.each<[string, () => void, string[]]>([
  ["the second half of a double click on the next row", () => { click(1_000); at("b"); click(1_200); }, ["a"]],
  ["the second half of one that closed what lay above the row", () => { at("blank"); click(1_000, 300); at("b"); click(1_200, 301); }, ["blank"]],
  ["a row that a refresh has just brought", () => { at("b"); send("pointerover", 5_000); click(5_300); }, []],
])("ignores %s", (_case, act, reached) => {
  act();
  expect(clicked.mock.calls.flat()).toEqual(reached);
});

// The counterparts, each differing in what makes a click deliberate. A row that appeared at 1100
// accepts a click at 1900, whereas above one from 5000 refuses it at 5300. A pointer moved from
// 100 to 130 lets the click through after only 100 ms.
it.each<[string, () => void, string[]]>([
  ["once the row has been seen", () => { click(1_000); at("b"); send("pointerover", 1_100); click(1_900); }, ["a", "b"]],
  ["where the pointer has been moved to", () => { click(1_000); at("b"); click(1_100, 130); }, ["a", "b"]],
  ["twice on the same control", () => { click(1_000); click(1_100); }, ["a", "a"]],
  ["after scrolling", () => { send("wheel", 1_000); at("b"); send("pointerover", 1_100); click(1_200); }, ["b"]],
  ["after a search by keyboard", () => { send("keydown", 1_000); at("b"); send("pointerover", 1_900); click(2_000); }, ["b"]],
  ["on rows that came where nothing was", () => { at("blank"); send("pointermove", 1_000, 300); at("b"); send("pointerover", 1_500, 300); click(1_700, 300); }, ["b"]],
  ["on buttons that the row shows to the pointer", () => { at("row"); send("pointermove", 1_000, 300); at("a"); send("pointerover", 1_050, 300); click(1_200, 300); }, ["a"]],
  ["on what is no row", () => { click(1_000); at("page"); click(1_100); }, ["a", "page"]],
])("lets clicks through %s", (_case, act, reached) => {
  act();
  expect(clicked.mock.calls.flat()).toEqual(reached);
});
