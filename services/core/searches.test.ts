/*
 * Checks through the endpoints that searches ignore letter case and character width, first on
 * seeded records of several lists, then on a title saved in full-width characters.
 */
import { expect, test } from "vitest";
import type { ManualProductDraft } from "../../contracts/core/manual-products";
import { openTestCore } from "./test-core";

/** As a keyboard in full-width mode types it. */
const wide = (text: string) => text.replace(/[!-~]/g, (letter) => String.fromCharCode(letter.charCodeAt(0) + 0xfee0));

test.each([
  ["/api/products?search=", "sku"],
  ["/api/shein/publish/records?keyword=", "source_url"],
  ["/api/account-cloud/history?search=", "publishedProductId"],
  ["/api/shein/orders?keyword=", "order_no"],
  ["/api/trends?search=", "keyword"],
])("%s finds a record in whatever width and letter case it is typed", async (url, field) => {
  const { call } = openTestCore();
  const search = async (text: string) => {
    const reply = await call<{ items: Record<string, string>[] } | Record<string, string>[]>("GET", url + encodeURIComponent(text));
    return Array.isArray(reply) ? reply : reply.items;
  };
  // A field without Latin letters would prove nothing about letter case, so such records are
  // passed over.
  const [wanted] = (await search("")).filter((record) => /[a-z]/i.test(record[field] ?? ""));
  const text = wanted?.[field] ?? "";
  // The space in front and the zero-width one at the end must not hinder the match either.
  expect(await search(` ${wide(text.toLowerCase())}\u200b`)).toContainEqual(wanted);
  // One character too many finds nothing, which shows that the search does filter.
  expect(await search(`${text}?`)).toEqual([]);
});

test("what was named full-width is found as it was typed, and half-width", async () => {
  const { call } = openTestCore();
  const { id, data, revision } = await call<ManualProductDraft>("POST", "/api/manual-products");
  await call("PUT", `/api/manual-products/${id}`, { revision, data: { ...data, title: "（新款）夏装Ａ款　２０２６" } });
  // These cover a full-width letter, a small half-width one, brackets, and digits after a wide
  // space.
  for (const text of ["夏装Ａ款", "a款", "(新款)", "款 2026"]) {
    expect(await call("GET", `/api/manual-products?search=${encodeURIComponent(text)}`)).toMatchObject({ total: 1 });
  }
});
