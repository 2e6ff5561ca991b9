/*
 * Tests the instruction editor against a small server kept in memory: it stores one instruction,
 * counts its revision up with every accepted write and refuses writes made against an old one.
 * Fake timers control the pause after which a draft is written. The cases follow a draft through
 * typing, refusal, lost answers and leaving, and the last one checks which texts no draft would
 * keep.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { RedesignInstruction } from "../../../contracts/core/redesign";
import { createInstructionEditor } from "./instruction-editor";
import { EMPTY_INSTRUCTION, hasUnkeptText } from "./instruction-rules";
import { notify } from "./redesign-signals";

/**
 * The server's copy; a test may change it directly to play an edit made elsewhere.
 */
let stored: RedesignInstruction;
/**
 * Bodies of all PUT requests, including those that are then refused.
 */
let writes: Partial<RedesignInstruction & { draft_only: boolean }>[];
let refuse: boolean;
/**
 * How many accepted writes go unanswered from now on.
 */
let answersToLose: number;

beforeEach(() => {
  vi.useFakeTimers();
  // The active and the custom text differ on purpose, so a test can tell which of them the editor
  // shows.
  stored = { ...EMPTY_INSTRUCTION, revision: 4, mode: "custom", instruction: "运行", custom_instruction: "草稿" };
  writes = [];
  refuse = false;
  answersToLose = 0;
  vi.stubGlobal("fetch", async (_url: string, init: RequestInit) => {
    if (init.method !== "PUT") return Response.json(stored);
    const body = JSON.parse(String(init.body)) as Partial<RedesignInstruction>;
    writes.push(body);
    // Refusal comes before storing, so a 409 leaves both text and revision as they were.
    if (refuse || body.revision !== stored.revision) return Response.json({ detail: "指令已变化" }, { status: 409 });
    stored = { ...stored, ...body, revision: stored.revision + 1 };
    // Thrown after storing: the write has arrived, yet the caller sees a network failure.
    if (answersToLose-- > 0) throw new TypeError("Failed to fetch");
    return Response.json(stored);
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

async function open() {
  const editor = createInstructionEditor("/api/ai-redesign/settings", true);
  const end = editor.start();
  // Advancing by 0 lets the first read finish without using up any of the pause before a draft is
  // written.
  await vi.advanceTimersByTimeAsync(0);
  return { editor, end };
}

it("keeps custom texts as a draft once typing pauses, and the active instruction only on request", async () => {
  const { editor } = await open();
  // In custom mode the editor shows `custom_instruction`, not the active text "运行".
  expect(editor.read().value.instruction).toBe("草稿");
  editor.update({ instruction: "白" });
  await vi.advanceTimersByTimeAsync(400);
  editor.update({ instruction: "白底" });
  // The second edit after 400 ms starts the pause again: 499 ms later nothing is written, and the
  // one further millisecond completes 500.
  await vi.advanceTimersByTimeAsync(499);
  expect(writes).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect(writes).toEqual([{ revision: 4, draft_only: true, custom_instruction: "白底", custom_negative_instruction: "" }]);

  // Blanks added at the end make no new draft, so the count stays at one.
  editor.update({ instruction: "白底  " });
  await vi.advanceTimersByTimeAsync(1_000);
  expect(writes).toHaveLength(1);

  editor.update({ instruction: "灰底" });
  await editor.saveActive();
  // Saving writes the waiting draft first, against revision 5, then the active text against 6.
  // With the first draft against 4 that makes three writes, hence revision 7 at the end.
  expect(writes.slice(1).map(({ revision, draft_only, instruction }) => [revision, draft_only, instruction])).toEqual([
    [5, true, undefined],
    [6, undefined, "灰底"],
  ]);
  expect(editor.read()).toMatchObject({ draftStatus: "当前指令已保存", server: { revision: 7 } });
});

it("remembers what was typed in each mode", async () => {
  const { editor } = await open();
  editor.update({ mode: "background" });
  editor.update({ instruction: "浅灰" });
  editor.update({ mode: "model" });
  // A mode in which nothing was typed starts empty and does not take over the text of the mode
  // before.
  expect(editor.read().value.instruction).toBe("");
  editor.update({ mode: "custom" });
  expect(editor.read().value.instruction).toBe("草稿");
  editor.update({ mode: "background" });
  expect(editor.read().value.instruction).toBe("浅灰");
});

it("a refused draft keeps the input, which a notice of changes does not replace; an untouched editor reads anew", async () => {
  const { editor } = await open();
  refuse = true;
  editor.update({ instruction: "新输入" });
  await expect(editor.flush()).rejects.toThrow("指令已变化");
  // Another text now lies on the server, but the unsaved input must outlast the notice, along with
  // its error.
  stored = { ...stored, instruction: "别处", custom_instruction: "别处" };
  notify();
  await vi.advanceTimersByTimeAsync(0);
  expect(editor.read()).toMatchObject({ value: { instruction: "新输入" }, draftStatus: "草稿尚未保存；输入仍保留", draftRefused: true, error: "指令已变化" });

  // An explicit reload gives up the input; the editor then counts as untouched, so the next notice
  // may bring in the new text.
  void editor.reload();
  await vi.advanceTimersByTimeAsync(0);
  stored = { ...stored, instruction: "再变", custom_instruction: "再变" };
  notify();
  await vi.advanceTimersByTimeAsync(0);
  expect(editor.read()).toMatchObject({ value: { instruction: "再变" }, draftRefused: false });
});

it("goes on after a write that arrived though its answer was lost", async () => {
  const { editor } = await open();
  // The first two accepted writes raise the revision without the editor hearing of it. A later
  // write with the old revision would get a 409, so the flush below succeeds only if the editor
  // has caught up.
  answersToLose = 2;
  editor.update({ instruction: "白底" });
  await editor.saveActive().catch(() => undefined);
  editor.update({ instruction: "灰底" });
  await editor.flush();
  expect(stored).toMatchObject({ instruction: "白底", custom_instruction: "灰底" });
  expect(editor.read()).toMatchObject({ error: "", draftStatus: "自定义草稿已保留" });
});

it("leaving while a draft waits still writes it", async () => {
  const { editor, end } = await open();
  editor.update({ instruction: "最后一句" });
  end();
  // No time passes here, so the write must come from ending the editor and not from the pause
  // running out.
  await vi.advanceTimersByTimeAsync(0);
  expect(stored.custom_instruction).toBe("最后一句");
});

// Blank text in another mode is no loss, and neither is text equal to the server's; emptying the
// server's text is a change that would be lost. Custom text never counts, since it is kept as a
// draft.
it.each([
  [{ mode: "background", instruction: "海边" }, true],
  [{ mode: "background", instruction: " " }, false],
  [{ mode: "model", instruction: "整体" }, false],
  [{ mode: "model", instruction: "" }, true],
  [{ mode: "custom", instruction: "自动保留" }, false],
] as const)("closing with %o loses text that no draft keeps: %s", (edited, lost) => {
  const server: RedesignInstruction = { ...EMPTY_INSTRUCTION, mode: "model", instruction: "整体" };
  expect(hasUnkeptText({ ...server, ...edited }, server)).toBe(lost);
});
