// @vitest-environment jsdom
import "../../test-page";
import { render, screen } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import { DataTable } from "./data-table";

it("shows the other rows beside one whose data is odd, and that one once it is sound", () => {
  vi.spyOn(console, "error").mockImplementation(() => undefined);
  const columns = [{ title: "日期", render: (_: unknown, { date }: { date: string | null }) => date!.slice(0, 4) }, { title: "编号", dataIndex: "id" }];
  const table = (date: string | null) => (
    <DataTable rowKey="id" columns={columns} dataSource={[{ id: "a", date: "2026-12-25" }, { id: "b", date }]} />
  );
  const { rerender } = render(table(null));
  expect(screen.getAllByRole("cell").map(({ textContent }) => textContent)).toEqual(["2026", "a", "这条数据不完整，暂时无法显示", ""]);
  rerender(table("2027-01-01"));
  expect([screen.queryByText("2027"), screen.queryByText("这条数据不完整，暂时无法显示")]).toEqual([expect.anything(), null]);
});
