/*
 * Checks slot names, deletion rules and picture addresses by calling the plain helper functions
 * without rendering anything.
 */
import { expect, it } from "vitest";
import { imageVersionKey, isDeletableSlot, slotDescription, slotImageUrl, slotLabel, withVersionParam } from "./slots";
import { slot } from "./test-packs";

// Each row holds a slot, its label, its description and whether it can be deleted. A known key
// beats the title, an empty title is kept as it is, and "constructor" must not pick up a property
// inherited from Object.prototype.
it.each([
  [{ slot_key: "showcase", title: "别的" }, "细节图 1", "款式展示", true],
  [{ slot_key: "main" }, "主图", "商品主图", false],
  [{ slot_key: "heat_2" }, "热图 2", "热图素材", false],
  [{ slot_key: "custom_7", title: "" }, "", "自定义补充", true],
  [{ slot_key: "source_3" }, "商品图", "商品原图", true],
  [{ slot_key: "constructor", title: "旧图" }, "旧图", "商品原图", true],
])("names the slot %o", (kind, label, description, deletable) => {
  expect([slotLabel(kind), slotDescription(kind), isDeletableSlot(kind)]).toEqual([label, description, deletable]);
});

// The missing source_url leaves no trailing "|" in the key, and "|" becomes %7C in the address.
it("shows a changed picture under a new address", () => {
  const image = slot("a", { updated_at: "t1", file_path: "x.png", asset_id: "as" });
  expect(imageVersionKey(image)).toBe("t1|x.png|as");
  expect(slotImageUrl(image)).toMatch(/\/packs\/pack-1\/images\/a\/file\?v=t1%7Cx\.png%7Cas$/);
  expect(slotImageUrl(slot("a", { file_path: "", source_url: "https://img/1.jpg" }))).toBe("https://img/1.jpg");
  expect(withVersionParam("/f?w=1", "k")).toBe("/f?w=1&v=k");
  expect(withVersionParam("/f", "")).toBe("/f");
});
