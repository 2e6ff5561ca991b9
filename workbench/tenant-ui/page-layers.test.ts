// @vitest-environment jsdom
import { beforeEach, describe, expect, it } from "vitest";
import { applyBranding, brandedText } from "../branding/quenta-workbench-branding";
import { buttonIcon } from "./buttons";
import { wholeDocument } from "../shared/document/document-changes";
import { reconcile } from "./marvik-ui";
import { enhanceStatusTags, pageClass } from "./shell-decorations";

/**
 * The assertion only quiets the compiler: a selector that matches nothing still yields null, and
 * the test then fails where it first reads from the result.
 */
const find = (selector: string) => document.querySelector(selector)!;

// The tests share one jsdom document, so whatever markup a test leaves behind would be found by
// the next one's selectors.
beforeEach(() => {
  document.body.innerHTML = "";
});

describe("brand captions", () => {
  // The same word is rewritten in a caption but kept when the text holds a file path or a web
  // address. A slash alone does not make a path: "热图 1/2" is a counter and is still rewritten,
  // while "热图：/data/heat" stays.
  it.each([
    ["批量发布到 SHEIN", "多商品发布至店铺到 SHEIN"],
    ["已发布到 SHEIN 的商品标题不会自动改变。", "已发布至店铺 的商品标题不会自动改变。"],
    ["热图已保存", "核价图已保存"],
    ["热图目录 C:\\资料", "热图目录 C:\\资料"],
    ["热图：/data/heat", "热图：/data/heat"],
    ["热图 https://a.example", "热图 https://a.example"],
    ["热图 1/2", "核价图 1/2"],
  ])("%s", (rendered, shown) => expect(brandedText(rendered)).toBe(shown));

  it("leaves preserved places alone", () => {
    document.body.innerHTML = `<p>热图</p><code>热图</code><div data-branding-preserve><b>热图</b></div><input placeholder="热图">`;
    applyBranding();
    // The text joins the paragraph, the code element and the preserved block in that order, so
    // only the first of the three words may differ. A placeholder is no part of textContent and
    // needs its own check.
    expect(document.body.textContent).toBe("核价图热图热图");
    expect(find("input").getAttribute("placeholder")).toBe("热图");
    expect([document.title, document.documentElement.dataset.workbenchBrand]).toEqual(["Corvel ERP", "Corvel ERP"]);
  });
});

it.each([
  ["原链接信息编辑", "edit"],
  ["发布至店铺", "send"],
  ["AI 改图", "sparkle"],
  ["采集素材包", "box"],
  ["查看详情 →", undefined],
  ["取消", undefined],
])("the button %s gets the icon %s", (caption, icon) => expect(buttonIcon(caption)).toBe(icon));

// Two passes run because decorating must be repeatable: a second icon in the first button would
// make the count 2. The other button brings its own .anticon, so it gets only the tooltip, taken
// from its aria-label.
it("decorates buttons once, and not those with a drawing of their own", () => {
  document.body.innerHTML = `<button>删除</button><button aria-label="刷新个人中心"><i class="anticon"></i>刷新</button>`;
  reconcile();
  reconcile();
  const [remove, refresh] = document.querySelectorAll("button");
  expect(remove?.querySelectorAll(".marvik-button-icon")).toHaveLength(1);
  expect(remove?.className).toContain("marvik-danger-action");
  expect(refresh?.title).toBe("刷新个人中心");
  expect(refresh?.querySelector(".marvik-button-icon")).toBeNull();
});

it("takes the success mark away when the tag's status turns", () => {
  document.body.innerHTML = `<span class="ant-tag">采集成功</span><span class="ant-tag">采集失败</span>`;
  const tag = find(".ant-tag");
  enhanceStatusTags(wholeDocument());
  enhanceStatusTags(wholeDocument());
  expect(document.body.textContent).toBe("✓采集成功采集失败");
  // The mark stands in front, so the last child is the status text itself. Writing its nodeValue
  // leaves the old mark in the tag, which is the state the next pass has to clear up.
  tag.lastChild!.nodeValue = "发布失败";
  enhanceStatusTags(wholeDocument());
  expect([tag.textContent, tag.className]).toEqual(["发布失败", "ant-tag"]);
  // Assigning textContent replaces all children, so here the tag starts again without a mark and
  // must get a new one.
  tag.textContent = "发布成功";
  enhanceStatusTags(wholeDocument());
  expect(tag.textContent).toBe("✓发布成功");
});

it("opens and closes the personal centre", () => {
  document.body.innerHTML = `<section class="sidebar-account"><p>成员</p></section>`;
  reconcile();
  const area = find(".sidebar-account");
  const toggle = find(".marvik-account-toggle") as HTMLButtonElement;
  // The fallback to the attribute lets the check work whether or not the DOM reflects ARIA
  // attributes as properties.
  expect([toggle.textContent, toggle.ariaExpanded ?? toggle.getAttribute("aria-expanded")]).toEqual(["个人中心 ▾", "false"]);
  toggle.click();
  // Another pass after the click must keep the area open instead of folding it back to its initial
  // state.
  reconcile();
  expect(toggle.textContent).toBe("个人中心 ▴");
  expect(area.className).not.toContain("marvik-collapsed");
});

// The first route contains both "shein-stores" and "products" and shows that the order of the
// rules decides. "#/publish" does not contain "publication", so it falls through to the default.
it.each([
  ["#/shein-stores/9/products", "products"],
  ["#/products/manual", "products"],
  ["#/heat-maps", "heatmaps"],
  ["#/publish", "workspace"],
])("%s is classed %s", (route, page) => expect(pageClass(route)).toBe(page));
