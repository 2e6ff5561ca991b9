// @vitest-environment jsdom
import "../../test-page";
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";
import { DataTable } from "./data-table";
import { useRowDialog } from "./row-dialogs";

// Renders the real table in jsdom and feeds it new data through `rerender`, the way a list that is
// read again reaches it. What must survive lives outside the rows: failures stop at a guard in the
// row or around the dialog, and open dialogs are held beside the table. `cleanup` unmounts after
// each test, since `screen` searches the whole document.
afterEach(cleanup);

it("shows the other rows beside one whose data is odd, and that one once it is sound", () => {
  vi.spyOn(console, "error").mockImplementation(() => undefined);
  // `date!` only quiets the type check: for null, `slice` throws while row b renders, whereas
  // "2026-12-25" gives "2026".
  const columns = [{ title: "日期", render: (_: unknown, { date }: { date: string | null }) => date!.slice(0, 4) }, { title: "编号", dataIndex: "id" }];
  const table = (date: string | null) => (
    <DataTable rowKey="id" columns={columns} dataSource={[{ id: "a", date: "2026-12-25" }, { id: "b", date }]} />
  );
  const { rerender } = render(table(null));
  // The odd row keeps both its cells, the notice in the first and the second empty, so columns
  // stay aligned.
  expect(screen.getAllByRole("cell").map(({ textContent }) => textContent)).toEqual(["2026", "a", "这条数据不完整，暂时无法显示", ""]);
  rerender(table("2027-01-01"));
  expect([screen.queryByText("2027"), screen.queryByText("这条数据不完整，暂时无法显示")]).toEqual([expect.anything(), null]);
});

function Entry({ id }: { id: string }) {
  const { open, shown } = useRowDialog();
  // The input is uncontrolled, so typed text lasts only while this very element stays mounted.
  const dialog = (close: () => void) => <label>{id}<input /><button onClick={close}>关闭</button></label>;
  return <><button onClick={() => open(dialog)}>{`编辑 ${id}`}</button>{shown}</>;
}

it("keeps a row's dialog with what was typed when the row leaves the list", () => {
  const columns = [{ title: "操作", render: (_: unknown, { id }: { id: string }) => <Entry id={id} /> }];
  const table = (...ids: string[]) => <DataTable rowKey="id" columns={columns} dataSource={ids.map((id) => ({ id }))} />;
  const { rerender } = render(table("a", "b"));
  fireEvent.click(screen.getByText("编辑 b"));
  fireEvent.change(screen.getByLabelText("b"), { target: { value: "90" } });
  rerender(table("new", "a"));
  expect(screen.getByLabelText<HTMLInputElement>("b").value).toBe("90");
  fireEvent.click(screen.getByText("关闭"));
  expect(screen.queryByLabelText("b")).toBeNull();
});

it("keeps the table when a row's dialog can't be put together", () => {
  vi.spyOn(console, "error").mockImplementation(() => undefined);
  const Broken = ({ sizes }: { sizes?: string[] }) => <p>{sizes!.join(" / ")}</p>;
  // `bind` fixes the dialog as first argument; otherwise `open` would take the click event for it.
  const Opener = () => <button onClick={useRowDialog().open.bind(undefined, () => <Broken />)}>核对</button>;
  render(<DataTable rowKey="id" columns={[{ title: "操作", render: () => <Opener /> }]} dataSource={[{ id: "a" }]} />);
  fireEvent.click(screen.getByText("核对"));
  expect(screen.getByRole("dialog").textContent).toContain("部分数据不完整");
  expect(screen.getByText("核对")).toBeTruthy();
});
