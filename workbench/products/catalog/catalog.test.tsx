// @vitest-environment jsdom
import "../../test-page";
import { App } from "antd";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { splitList } from "../../shared/fields/split-list";
import { CatalogBulkActions } from "./bulk-actions";
import { CatalogRowTags } from "./row-tags";
import { CatalogTagFilter } from "./tag-filter";
import { tellTagsUpdated } from "./tags-updated";

/**
 * Holds POST requests only, so reading tags or phrases never disturbs an expectation about what
 * was sent.
 */
const bodies: { path: string; body: unknown }[] = [];
/**
 * The fetch stub looks at this on each request, so a test can change the service's answer halfway
 * by assigning a new list.
 */
let tags: { tag: string; count: number }[];

beforeEach(() => {
  sessionStorage.clear();
  bodies.length = 0;
  tags = [{ tag: "summer", count: 3 }];
  vi.stubGlobal("fetch", async (input: string, init?: RequestInit) => {
    const { pathname } = new URL(input);
    if (init?.method === "POST") bodies.push({ path: pathname, body: JSON.parse(String(init.body)) });
    if (pathname.endsWith("/tags")) return Response.json({ items: tags });
    if (pathname.endsWith("/hot-keyword-preview")) return Response.json({ ready: 0, skipped: 1, items: [] });
    // One reply serves the remaining paths: `items` for the phrase list, `changed_products` for
    // the tag calls, and `changed: 0` so that a title repair ends without a message.
    return Response.json({ items: [], changed: 0, changed_products: 2 });
  });
});
afterEach(cleanup);

it("splits typed tags", () => {
  // The empty piece between the two semicolons is dropped, and so is the second 新品.
  expect(splitList("新品，待审核;;夏季、新品")).toEqual(["新品", "待审核", "夏季"]);
});

it("shows five tags of a row and the number of the others", () => {
  const { container, rerender } = render(<CatalogRowTags tags={["a", "b", "c", "d", "e", "f"]} />);
  expect(container.textContent).toBe("abcde+1");
  // A blank text and a number are no tags, so nothing remains and not even the wrapper is drawn.
  rerender(<CatalogRowTags tags={["", " ", 7]} />);
  expect(container.innerHTML).toBe("");
});

it("keeps a chosen tag in another spelling, and gives it up when the market has lost it", async () => {
  // Stored before rendering, because the filter takes its first value from the storage.
  sessionStorage.setItem("ai-catalog-tag:US", "Summer");
  const onChange = vi.fn<(tag: string) => void>();
  render(<CatalogTagFilter targetMarket="US" onChange={onChange} />);
  const choice = await screen.findByRole<HTMLSelectElement>("combobox");
  await screen.findByText("summer（3）");
  // "summer" matches apart from its case, so the choice survives and gets an option of its own.
  expect(choice.value).toBe("Summer");
  expect(onChange).not.toHaveBeenCalled();

  // The next load finds an empty list, which is a successful answer and therefore ends the choice.
  tags = [];
  await act(async () => void tellTagsUpdated());
  await vi.waitFor(() => expect(onChange).toHaveBeenCalledWith(""));
  expect(choice.value).toBe("");
  expect(sessionStorage.getItem("ai-catalog-tag:US")).toBeNull();
});

it("previews a phrase when the typing pauses, for the products that were ticked when it opened", async () => {
  const library = (productIds: string[]) => (
    <App>
      <CatalogBulkActions productIds={productIds} rows={[]} targetMarket="US" onChanged={() => {}} />
    </App>
  );
  const { rerender } = render(library(["product-1"]));
  fireEvent.click(screen.getByText("标题加热搜词"));
  // The ticks are gone, yet the open dialog keeps the ids it was opened with.
  rerender(library([]));
  const field = screen.getByPlaceholderText("输入或从下方选择已保存的短语");
  fireEvent.change(field, { target: { value: "ab" } });
  // Follows within the typing pause, so "ab" is never asked about; the space at the end is trimmed
  // away.
  fireEvent.change(field, { target: { value: "abc " } });
  await screen.findByText("可修改 0 个；将跳过 1 个。");
  // `rows` is empty here, so no title repair is posted and the preview stands alone.
  expect(bodies).toEqual([
    { path: "/api/catalog-management/hot-keyword-preview", body: { product_ids: ["product-1"], keyword: "abc" } },
  ]);
  // Applying needs at least one ready product and the preview has none; saving needs only a
  // phrase.
  expect(screen.getByText("修改准备发布标题").closest("button")?.disabled).toBe(true);
  expect(screen.getByText("保存当前短语").closest("button")?.disabled).toBe(false);
});
