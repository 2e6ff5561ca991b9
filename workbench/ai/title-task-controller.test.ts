/*
 * Runs the controller with stubbed read and stop functions and looks at the last state it
 * published. The cases cover a read that overlaps a stop, a stop with an unknown outcome and a
 * malformed list.
 */
import { expect, it, vi } from "vitest";
import { createTitleTaskController, type TitleTasks } from "./title-task-controller";

const job = (changes: object = {}) => ({ id: "J", active: true, total: 2, items: [], stop_requested: false, in_flight: 1, model_calls: 0, ...changes });

function setUp() {
  const read = vi.fn<() => Promise<unknown>>(async () => ({ items: [job()] }));
  const stop = vi.fn<(id: string) => Promise<unknown>>(async () => job({ stop_requested: true }));
  const shown: { last?: TitleTasks } = {};
  const controller = createTitleTaskController({ read, stop, onChange: (tasks) => (shown.last = tasks) });
  return { read, stop, shown, controller };
}

it("an answer from before a stop never undoes it", async () => {
  const { read, stop, shown, controller } = setUp();
  await controller.refresh();
  let answerLate = (_answer: unknown) => undefined as void;
  // The executor runs at once and swaps in the resolver, so this read stays open until answerLate
  // is called.
  read.mockReturnValueOnce(new Promise((resolve) => (answerLate = resolve)));
  const reading = controller.refresh();
  // The read that follows the stop never answers, so the final state can only come from the stop's
  // own answer.
  read.mockReturnValue(new Promise(() => undefined));
  const stopping = controller.requestStop("J");
  // A second request while the first is open shares its promise.
  void controller.requestStop("J");
  answerLate({ items: [job()] });
  await Promise.all([reading, stopping]);
  expect(stop).toHaveBeenCalledOnce();
  expect(shown.last).toMatchObject({ jobs: [{ stop_requested: true }], pending: [], uncertain: [] });
});

it.each([
  ["fails", () => Promise.reject(new Error("offline"))],
  ["answers for another job", async () => job({ id: "K", stop_requested: true })],
])("a stop that %s stays open until a read settles it, and is not sent again", async (_name, answer) => {
  const { read, stop, shown, controller } = setUp();
  await controller.refresh();
  stop.mockImplementation(answer);
  await controller.requestStop("J");
  // The job is uncertain by now, so this asks for a read instead of a stop.
  await controller.requestStop("J");
  expect(stop).toHaveBeenCalledOnce();
  // The read after a stop is not awaited by requestStop, hence the waiting. It still shows an
  // active job without a stop, which settles nothing.
  await vi.waitFor(() => expect(shown.last).toMatchObject({ loading: false, uncertain: ["J"] }));
  read.mockResolvedValue({ items: [job({ active: false })] });
  await controller.refresh();
  expect(shown.last?.uncertain).toEqual([]);
});

it("a malformed list keeps the last one and says so", async () => {
  const { read, shown, controller } = setUp();
  await controller.refresh();
  // One bad entry is enough to refuse the whole list.
  read.mockResolvedValue({ items: [job(), { id: 3 }] });
  await controller.refresh();
  expect(shown.last).toMatchObject({ jobs: [{ id: "J" }], error: "任务状态暂时无法刷新，当前显示上次读取的结果。", loading: false });
});
