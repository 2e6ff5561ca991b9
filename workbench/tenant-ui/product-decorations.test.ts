// @vitest-environment jsdom
import { expect, it, vi } from "vitest";
import { placeExtensionDownload } from "../addons/workspace-entry-placement";
import { reconcile, startTenantUi } from "./marvik-ui";

const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
/**
 * Texts come in document order, so the expectations below also check the order of badges, captions
 * and metrics.
 */
const texts = (selector: string) => [...document.querySelectorAll(selector)].map((element) => element.textContent);

/** One table for the head and one for the rows, as the kit renders it with a fixed head. */
const productTable = (headers: string[], rows: string[][]) => `
  <section class="table-page-card"><div class="ant-table-wrapper">
    <table><colgroup>${headers.map(() => "<col>").join("")}</colgroup>
      <thead class="ant-table-thead"><tr>${headers.map((text) => `<th>${text}</th>`).join("")}</tr></thead></table>
    <table><colgroup>${headers.map(() => "<col>").join("")}</colgroup><tbody class="ant-table-tbody">
      ${rows.map((row) => `<tr class="ant-table-row">${row.map((cell) => `<td>${cell}</td>`).join("")}</tr>`).join("")}
    </tbody></table>
  </div></section>`;

/**
 * The title is a trap: "SWIMSUIT" itself fits the pattern for product codes (SW and six more
 * letters), but it stands in a strong element, where no code is looked for. The button's caption
 * sits in a nested span, so replacing it has to reach the inner text node.
 */
const product = (code: string) => `<strong>SWIMSUIT fashionable</strong><div><span>${code}</span></div><button><span>详情</span></button>`;

it("shows the source as a badge and the library's final captions", () => {
  // Three rows cover a known platform, an unknown one and a product without a recognisable code.
  // "123" has no code prefix, so the third row gets no badge and two remain: T for TEMU, and T as
  // the first letter of TIKTOK_SHOP.
  const headers = ["商品", "采集来源", "采集素材包", "发布店铺"];
  document.body.innerHTML = productTable(headers, [
    [product("SZUS10001"), "TEMU", "已生成", "晨光 家居"],
    [product("SKU-77120"), "TIKTOK_SHOP", "", ""],
    [product("123"), "SHEIN", "", ""],
  ]);
  // The second pass meets captions that the first has already changed and must neither add badges
  // nor lose the column marks.
  reconcile();
  reconcile();
  expect(texts(".marvik-source-badge")).toEqual(["T", "T"]);
  expect(find(".marvik-source-other").title).toBe("采集来源：TIKTOK_SHOP");
  expect(texts("td button")).toEqual(["原链接信息编辑", "原链接信息编辑", "原链接信息编辑"]);
  expect(texts("th")).toEqual(["商品", "采集来源", "素材包状态", "发布店铺"]);
  // Six marks are one col in each of the two tables, one head cell and three body cells.
  expect(document.querySelectorAll("col.marvik-source-column, th.marvik-source-column, td.marvik-source-column")).toHaveLength(6);
  expect(find("td.marvik-published-store-column").title).toBe("晨光 家居");
});

// The caption "发布模式" is what tells a publication table from the library. The button is still
// renamed there; only the badge is left out.
it("leaves the badges of publication tables to their screen", () => {
  document.body.innerHTML = productTable(["商品", "采集来源", "发布模式"], [[product("SZUS10001"), "TEMU", "普通发布"]]);
  reconcile();
  expect([texts(".marvik-source-badge"), texts("td button")]).toEqual([[], ["原链接信息编辑"]]);
});

it("sums up what was collected, while the member types", () => {
  // The description is the one empty field, which makes the completeness 5 of 6 and names "基础描述"
  // as the gap. The other figures have to be picked out of running text, such as "2 个 SKC / 6 个
  // SKU" in a label.
  document.body.innerHTML = `<div class="ant-drawer"><b>商品详情草稿</b><form class="ant-form">
    <div class="ant-form-item"><label class="ant-form-item-label">商品标题：</label><input value="连衣裙"></div>
    <div class="ant-form-item"><label class="ant-form-item-label">SKU</label><input value="SZUS10001"></div>
    <div class="ant-form-item"><label class="ant-form-item-label">基础描述</label><textarea></textarea></div>
    <div class="source-info-row"><i class="ant-tag">SHEIN</i><i class="ant-tag">美国</i><i class="ant-tag">完成</i>
      <span>42188013</span><span>最近导入 2026/12/24 18:22</span><a>打开原链接重采</a></div>
    <label>规格与图片（2 个 SKC / 6 个 SKU）</label><p>当前已上传 3 张参考图</p></form></div>`;
  const drawer = find(".ant-drawer");
  reconcile();
  expect(document.querySelector(".marvik-capture-overview")).toBeNull(); // not laid out

  // jsdom does no layout and reports every rectangle as zero, so the drawer counts as hidden until
  // this stub gives it a size.
  vi.spyOn(drawer, "getBoundingClientRect").mockReturnValue(new DOMRect(0, 0, 960, 680));
  reconcile();
  expect(find(".marvik-capture-overview header > span").textContent).toBe("资料完整度 5/6");
  expect(texts(".marvik-capture-metric strong")).toEqual(["SHEIN", "2 SKC · 6 SKU", "3 张", "完成"]);
  expect(texts(".marvik-capture-metric small").at(-1)).toBe("2026/12/24 18:22");
  expect(texts(".marvik-capture-detail strong")).toEqual(["42188013", "SZUS10001", "未采集", "基础描述"]);

  // Setting the value property changes neither attributes nor child nodes, so the summary has to
  // read the live value on its next pass. The four characters typed here close the last gap.
  document.querySelector("textarea")!.value = "纯棉面料";
  reconcile();
  expect(texts(".marvik-capture-detail strong").slice(2)).toEqual(["4 个字符", "未发现明显缺项"]);
});

it("works on what has changed and comes to rest", async () => {
  document.body.innerHTML = `<main><button>删除</button><span class="ant-tag">采集成功</span></main>`;
  // Collecting the observers as they are constructed lets the test disconnect them at the end,
  // although startTenantUi does not hand them out.
  const observers: MutationObserver[] = [];
  const Observer = window.MutationObserver;
  vi.stubGlobal("MutationObserver", class extends Observer {
    constructor(callback: MutationCallback) {
      super(callback);
      observers.push(this);
    }
  });
  let frames: FrameRequestCallback[] = [];
  // push returns the new length, which is at least 1 and so serves as a nonzero request id, as the
  // real function would give.
  vi.stubGlobal("requestAnimationFrame", (callback: FrameRequestCallback) => frames.push(callback));
  const nextFrame = async () => {
    // The list is swapped before the callbacks run, so a frame requested during a pass lands in
    // the next batch and not in the one being worked through. The number returned is how many
    // callbacks were due.
    const due = frames;
    frames = [];
    for (const callback of due) callback(0);
    // Mutation observers report in a microtask. Yielding here lets them see what the pass wrote
    // before the test asks for the next frame.
    await Promise.resolve();
    return due.length;
  };
  startTenantUi();
  await nextFrame();
  await nextFrame(); // The first pass has written to the shell.
  // No callback due means that the passes no longer set each other off by their own changes.
  expect(await nextFrame()).toBe(0);

  find(".ant-tag").lastChild!.nodeValue = "发布失败"; // In place, so it waits for the next pass.
  await Promise.resolve();
  expect(await nextFrame()).toBe(0);
  // A new element does request a frame. That single pass must both decorate the new button and
  // correct the tag whose text was changed in place before.
  find("main").insertAdjacentHTML("beforeend", "<div><button>保存</button></div>");
  await Promise.resolve();
  expect(await nextFrame()).toBe(1);
  expect(document.querySelectorAll(".marvik-button-icon")).toHaveLength(2);
  expect(find(".ant-tag").textContent).toBe("发布失败");
  expect(await nextFrame()).toBe(0);
  // Observers left connected would go on reacting to the documents of later tests.
  for (const observer of observers) observer.disconnect();
  vi.unstubAllGlobals();
});

it("offers the extension's download in the library's toolbar while its search field shows", () => {
  document.body.innerHTML = `<div class="sidebar-download-area"><button class="sidebar-download-button"></button></div>
    <div class="table-page-toolbar"><input placeholder="搜索商品标题、SKU"><div class="table-page-toolbar-actions"><button>导出</button></div></div>`;
  const source = find(".sidebar-download-button") as HTMLButtonElement;
  const pressed = vi.fn();
  source.addEventListener("click", pressed);
  const field = find("input");
  // The spy is kept so that the same field can be shown at first and hidden further down.
  const size = vi.spyOn(field, "getBoundingClientRect").mockReturnValue(new DOMRect(0, 0, 300, 32));
  placeExtensionDownload();
  placeExtensionDownload();
  expect(texts(".table-page-toolbar-actions button")).toEqual(["下载采集插件", "导出"]);
  const copy = find(".workspace-download-proxy") as HTMLButtonElement;
  // The copy has no action of its own to test: its click has to reach the sidebar's button exactly
  // once.
  copy.click();
  expect(pressed).toHaveBeenCalledOnce();

  // The copy does not follow the source by itself; its disabled state is brought up to date by the
  // next placement.
  source.disabled = true;
  placeExtensionDownload();
  expect([copy.disabled, copy.ariaDisabled ?? copy.getAttribute("aria-disabled")]).toEqual([true, "true"]);
  // An empty DOMRect is 0 by 0, so the field now counts as hidden and the copy has to leave the
  // toolbar.
  size.mockReturnValue(new DOMRect());
  placeExtensionDownload();
  expect(texts(".table-page-toolbar-actions button")).toEqual(["导出"]);
});
