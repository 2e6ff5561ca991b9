/*
 * Drives the redesign routes end to end against an in-process test core: pictures are ordered,
 * made by repeated work passes, then adopted, refused or turned back into the original. Most tests
 * follow the same path, startRun, generate, runOf, then a choice and a fresh read of the slot.
 * Items carry a revision that every accepted choice raises, so a test that chooses twice on an
 * item read once must add to that revision. Each test opens its own core, which keeps request ids
 * such as "r1" from colliding between tests.
 */
import { setTimeout } from "node:timers/promises";
import sharp from "sharp";
import { expect, test } from "vitest";
import type { ImageLayoutPlan, MaterialPack, PackImageVersion } from "../../../../contracts/core/packs";
import type { ImageConnection, ImageTaskCenterPage, RedesignInstruction, RedesignItem, RedesignRun, RedesignScopeReply } from "../../../../contracts/core/redesign";
import { readImageFormat } from "../../formats/image-format";
import { changeSlot, findPack, picturePath } from "../../packs/slots";
import { recordsOf, type StoredAsset } from "../../records";
import { candidateFilesOf } from "../../redesign/runs";
import { openTestCore, type TestCore, work } from "../../test-core";

const BASE = "/api/ai-redesign";
const PACK = "pack-gb-035";

/** Until nothing waits for its picture any more; tells how many were made at once. */
async function generate(core: TestCore): Promise<number> {
  // The peak starts at 0 on each call, so it covers only this call's passes. Held, paused and
  // finished images count neither as queued nor as active, so the loop also ends while a run waits
  // for the seller.
  for (let most = 0; ; await setTimeout(5)) {
    await work(core, 2);
    const { counts } = await core.call<ImageTaskCenterPage>("GET", `${BASE}/task-center`);
    most = Math.max(most, counts.active);
    if (!counts.queued && !counts.active) return most;
  }
}

const runOf = ({ call }: TestCore, id: string) => call<RedesignRun>("GET", `${BASE}/runs/${id}`);

/**
 * Orders the first so many offered places of the pack and returns the run's id. The request id is
 * "r1" unless changed, so a second call with the same id gets the earlier run back; a test that
 * needs another round must pass its own request_id. Whatever is in change is spread last and wins
 * over the defaults.
 */
async function startRun(core: TestCore, images: number, change: object = {}): Promise<string> {
  const scope = { entry: "pack", pack_ids: [PACK], product_ids: [], image_ids: [], include_heat: false, source_overrides: {} };
  const { targets } = await core.call<RedesignScopeReply>("POST", `${BASE}/scope`, scope);
  // The start route answers 409 when the order names another revision than the saved instruction
  // has, so it is read right before ordering.
  const { revision } = await core.call<RedesignInstruction>("GET", `${BASE}/packs/${PACK}/instruction`);
  const order = {
    ...scope, image_ids: targets.slice(0, images).map((target) => target.image_id), instruction_revision: revision,
    request_id: "r1", try_one: false, mode: "background", instruction: "明亮背景", negative_instruction: "", ...change,
  };
  return (await core.call<{ id: string }>("POST", `${BASE}/runs`, order)).id;
}

// The limit can be set in two places, and each row uses the one that belongs to its provider. Both
// set it to 1, so the peak expected below is the same.
test.each([
  ["Grsai: the queue's", "grsai", [`${BASE}/queue`, { limit: 1 }]],
  ["Agnes: the quick set-up's", "agnes", [`${BASE}/model-setup`, { revision: 1, api_key: "k", confirmed: true, max_concurrency: 1 }]],
] as const)("images pass the queue within the limit (%s) and end in the review; a repeated request starts nothing", async (_limit, provider, [path, limit]) => {
  const core = openTestCore();
  await core.call("PUT", path, limit);
  // Read after the limit was set, because the connection is saved against the revision it has at
  // that moment.
  const { revision } = await core.call<ImageConnection>("GET", `${BASE}/connections`);
  await core.call("PUT", `${BASE}/connections`, { revision, provider, grsai_api_key: "k" });
  // Finishes whatever was queued before, so that the peak measured further down belongs to the new
  // run alone.
  await generate(core);
  const id = await startRun(core, 2);
  expect(await startRun(core, 2)).toBe(id);
  // With two images and a limit of 1 the peak must be exactly 1: a 2 would mean the limit was
  // passed, a 0 that no image was ever seen at work.
  expect(await generate(core)).toBe(1);
  const run = await runOf(core, id);
  expect(run.status).toBe("completed");
  expect(run.items.map((item) => [item.state, item.candidates.length])).toEqual([["review", 1], ["review", 1]]);
});

test("an image whose collected picture is broken fails alone", async () => {
  const core = openTestCore();
  const id = await startRun(core, 2);
  const [{ source_asset_id }] = (await runOf(core, id)).items as [RedesignItem];
  // Overwrites the collected file behind the first item before any work is done. The run has
  // already been accepted by then, so the damage only shows when the picture is made, and the
  // second image must still reach the review.
  core.core.files.write(recordsOf(core.core.store).assets.get(source_asset_id ?? "")!.file_path, "broken");
  await generate(core);
  expect((await runOf(core, id)).items.map((item) => item.state)).toEqual(["failed", "review"]);
});

test("trying one image first holds the others until the seller goes on", async () => {
  const core = openTestCore();
  // Of the three items only the first is queued; the other two stay held. That is why generate
  // returns with the run unfinished and its status is "waiting".
  const id = await startRun(core, 3, { try_one: true });
  await generate(core);
  expect((await runOf(core, id)).status).toBe("waiting");
  await core.call("POST", `${BASE}/runs/${id}/continue`, {}, 204);
  await generate(core);
  expect((await runOf(core, id)).status).toBe("completed");
});

// Checks the guards in order: a wrong revision changes nothing, the right one adds one version,
// and the run can be reviewed only once each image has a result.
test("only an adopted candidate changes the pack, and only against the revision that was seen", async () => {
  const core = openTestCore();
  const id = await startRun(core, 2);
  await generate(core);
  const [first, second] = (await runOf(core, id)).items as [RedesignItem, RedesignItem];
  const slot = async () => (await core.call<MaterialPack>("GET", `/api/packs/${PACK}`)).images.find((image) => image.id === first.image_id);
  const before = await slot();
  const choice = { choice: "candidate", candidate_id: first.candidates[0]?.id, expected_revision: first.revision };
  // Revisions begin at 1, so 0 can't match. The slot is compared as a whole afterwards to show
  // that the refusal left nothing half done.
  await core.call("POST", `${BASE}/items/${first.id}/choice`, { ...choice, expected_revision: 0 }, 409);
  expect(await slot()).toEqual(before);
  await core.call("POST", `${BASE}/items/${first.id}/choice`, choice, 204);
  expect((await slot())?.version_count).toBe((before?.version_count ?? 0) + 1);

  // The second image still has no choice, which is enough to refuse the review.
  await core.call("POST", `${BASE}/runs/${id}/review`, { confirm: true }, 409);
  const original = (item: RedesignItem) => ({ item_id: item.id, choice: "original", expected_revision: item.revision });
  // Both orders carry the revisions read before the first choice. The first image has been decided
  // since then and is skipped rather than failed; the second keeps its original, which counts as
  // adopted. Hence 1, 1 and 0.
  expect(await core.call("POST", `${BASE}/runs/${id}/choices`, { items: [original(first), original(second)] }))
    .toMatchObject({ adopted: 1, skipped: 1, failed: 0 });
  await core.call("POST", `${BASE}/runs/${id}/review`, { confirm: true }, 204);
  expect((await runOf(core, id)).status).toBe("reviewed");
});

test("a locked picture is neither offered nor replaced among many, and a run ends without a deleted slot", async () => {
  const core = openTestCore();
  const { call } = core;
  const id = await startRun(core, 2);
  await generate(core);
  // Both candidates exist before the slots are locked and deleted, so what is tested is the choice
  // and not the making of the picture.
  const [locked, deleted] = (await runOf(core, id)).items as [RedesignItem, RedesignItem];
  await call("POST", `/api/packs/${PACK}/images/${locked.image_id}/lock`);
  await call("DELETE", `/api/packs/${PACK}/images/${deleted.image_id}`);
  const { targets } = await call<RedesignScopeReply>("POST", `${BASE}/scope`, { pack_ids: [PACK] });
  expect(targets.find((target) => target.image_id === locked.image_id)).toMatchObject({ source_available: false, error: expect.stringContaining("锁定") });

  const order = (item: RedesignItem, choice: string) => ({ item_id: item.id, choice, candidate_id: item.candidates[0]?.id, expected_revision: item.revision });
  const choose = (choice: string) => call("POST", `${BASE}/runs/${id}/choices`, { items: [order(locked, choice), order(deleted, choice)] });
  // Taking a candidate needs a slot that may be written, so both orders fail, yet the call itself
  // succeeds and reports them in its counts.
  expect(await choose("candidate")).toMatchObject({ adopted: 0, failed: 2 });
  // Keeping the original needs no change to the slot, so it works for the locked and the deleted
  // one alike. Without this the run could never be settled, and the review below would be refused.
  expect(await choose("original")).toMatchObject({ adopted: 2, failed: 0 });
  await call("POST", `${BASE}/runs/${id}/review`, { confirm: true }, 204);
});

/**
 * Takes the item's last candidate unless another is given. Passing undefined picks the default
 * too, which lets a call name only the expected status. The revision sent is the one in the item
 * passed in, so an item read before an earlier choice is refused unless its revision is adjusted.
 */
const adopt = ({ call }: TestCore, item: RedesignItem, candidate = item.candidates.at(-1), status = 204) =>
  call("POST", `${BASE}/items/${item.id}/choice`, { choice: "candidate", candidate_id: candidate?.id, expected_revision: item.revision }, status);
const slotOf = async ({ call }: TestCore, id: string) => (await call<MaterialPack>("GET", `/api/packs/${PACK}`)).images.find((image) => image.id === id);

test("each place starts from its own collected picture, whatever it shows meanwhile; empty ones are ordered only by name", async () => {
  const core = openTestCore();
  const { call } = core;
  const targets = async (scope = {}) => (await call<RedesignScopeReply>("POST", `${BASE}/scope`, { pack_ids: [PACK], ...scope })).targets;
  const sources = async () => (await targets()).slice(0, 3).map((target) => target.selected_source_asset_id);
  // Three places with three different sources are the baseline; the last line compares against it
  // after all three show something else.
  const first = await sources();
  expect(new Set(first).size).toBe(3);
  const { images } = await call<MaterialPack>("GET", `/api/packs/${PACK}`);
  const empty = images.filter((image) => !image.asset_id && !image.slot_key.startsWith("heat_")).map((image) => image.id);
  expect((await targets()).filter((target) => empty.includes(target.image_id))).toEqual([]);
  // The same empty places that the plain scope leaves out are offered once their ids are named, in
  // the order given and each with its own source.
  const missing = await targets({ image_ids: empty.slice(0, 3) });
  expect(missing.map((target) => target.image_id)).toEqual(empty.slice(0, 3));
  expect(new Set(missing.map((target) => target.selected_source_asset_id)).size).toBe(3);

  const id = await startRun(core, 2);
  await generate(core);
  const { items } = await runOf(core, id);
  for (const item of items) await adopt(core, item);
  const { assets, packs } = recordsOf(core.core.store);
  // Gives the store a copy of an existing asset under a new id and the pack's product, so that
  // there is an upload to put in the third place. The first two places already show adopted
  // candidates.
  assets.put({ ...(assets.all()[0] as StoredAsset), id: "uploaded", product_id: packs.get(PACK)?.product_id ?? "" });
  await call("POST", `/api/packs/${PACK}/images/${(await targets())[2]?.image_id}/replace`, { asset_id: "uploaded" });
  expect(await sources()).toEqual(first);
});

// Plays four runs over the same three places to show when an item goes stale and which run's
// candidates are still usable.
test("a newer picture outdates only the one of its own place, which stays among its candidates; nothing outdated is generated", async () => {
  const core = openTestCore();
  const first = await startRun(core, 3);
  await generate(core);
  // With try_one only the first place gets a second picture. So the first run's first item is
  // outdated, while its other two stay current although they have been ordered again.
  const second = await startRun(core, 3, { request_id: "r2", try_one: true });
  await generate(core);
  const [old, ...current] = (await runOf(core, first)).items as [RedesignItem, ...RedesignItem[]];
  expect([old, ...current].map((item) => item.stale)).toEqual([true, false, false]);
  for (const item of current) await adopt(core, item);
  // The outdated item can't be adopted through its own run, but its picture is still reachable
  // through the newer item, as the next steps show.
  await adopt(core, old, undefined, 409);
  const [newest] = (await runOf(core, second)).items as [RedesignItem];
  expect(newest.candidates).toHaveLength(2);
  await adopt(core, newest, old.candidates[0]);
  // The first item of this run never got a choice; being outdated settles it, so the review is
  // accepted.
  await core.call("POST", `${BASE}/runs/${first}/review`, { confirm: true }, 204);

  // Ordered twice in a row: only the second order is carried out, also when the first one is to go on.
  const third = await startRun(core, 3, { request_id: "r3" });
  const fourth = await startRun(core, 3, { request_id: "r4" });
  // The second run still has two held images and the third was overtaken before any work began.
  // Going on is accepted for both, but makes no picture for them.
  for (const id of [third, second]) await core.call("POST", `${BASE}/runs/${id}/continue`, {}, 204);
  await generate(core);
  expect((await runOf(core, third)).items.map((item) => item.candidates.length)).toEqual([0, 0, 0]);
  expect(await runOf(core, third)).toMatchObject({ can_continue: false, can_review: true });
  // The first place has one picture each from the first, second and fourth run, which makes 3. The
  // other two have one from the first and one from the fourth, which makes 2; more would mean an
  // outdated order was carried out.
  expect((await runOf(core, fourth)).items.map((item) => item.candidates.length)).toEqual([3, 2, 2]);
});

test("after the pictures were moved nothing is replaced by what was made for another; the original comes back as it was", async () => {
  const core = openTestCore();
  const id = await startRun(core, 2);
  await generate(core);
  const [main, other] = (await runOf(core, id)).items as [RedesignItem, RedesignItem];
  // Exchanges the pictures of the two places. The layout is read anew each time because the order
  // must carry the fingerprint of the layout it was made for, and the first swap changes that
  // layout.
  const swap = async () => {
    const { scope_key, fingerprint } = await core.call<ImageLayoutPlan>("GET", `/api/packs/${PACK}/image-layout?scope_key=${encodeURIComponent(main.scope_key)}`);
    await core.call("POST", `/api/packs/${PACK}/image-layout`, {
      request_id: crypto.randomUUID(), scope_key, fingerprint, action: "swap", source_image_id: main.image_id, target_image_id: other.image_id,
    });
  };
  const before = await slotOf(core, main.image_id);
  await swap();
  const moved = await slotOf(core, main.image_id);
  // The place now holds the other picture, so the candidate no longer fits it. The refusal leaves
  // the item's revision as it was, which is why the same item can be adopted after swapping back.
  await adopt(core, main, undefined, 409);
  expect(await slotOf(core, main.image_id)).toEqual(moved);
  await swap();
  await adopt(core, main);
  expect((await slotOf(core, main.image_id))?.file_path).toBeTruthy();
  // The adoption raised the revision by one, and the item in hand was read before it.
  await core.call("POST", `${BASE}/items/${main.id}/choice`, { choice: "original", expected_revision: main.revision + 1 }, 204);
  expect(await slotOf(core, main.image_id)).toMatchObject({ file_path: "", asset_id: before?.asset_id });
});

// Puts the other place's candidate into the first slot directly, then adopts and goes back. In the
// second case a new run is ordered while the foreign picture is shown, so that run meets it as the
// current picture and still must not keep it as the original.
test.each([false, true])("what was made for another place never passes for the original (ordered again: %s)", async (isAgain) => {
  const core = openTestCore();
  const id = await startRun(core, 2);
  await generate(core);
  const [first, other] = (await runOf(core, id)).items as [RedesignItem, RedesignItem];
  let main = first;
  // Taken before the foreign picture goes in, since this is the state that must come back.
  const before = await slotOf(core, main.image_id);
  const { file_path } = candidateFilesOf(core.core).get(other.candidates[0]!.id)!;
  changeSlot(core.core, findPack(core.core, PACK), main.image_id, { file_path });
  if (isAgain) {
    const second = await startRun(core, 1, { request_id: "again" });
    await generate(core);
    [main] = (await runOf(core, second)).items as [RedesignItem];
  }
  await adopt(core, main);
  await core.call("POST", `${BASE}/items/${main.id}/choice`, { choice: "original", expected_revision: main.revision + 1 }, 204);
  expect(await slotOf(core, main.image_id)).toMatchObject({ file_path: "", asset_id: before?.asset_id });
});

// Goes through four rounds on one place, mixing adoption, erasing and going back, to pin down
// which picture counts as the original at each point.
test("the original comes back in any round, also after the seller has erased something in a new picture", async () => {
  const core = openTestCore();
  const order = async (request_id: string) => {
    const id = await startRun(core, 1, { request_id });
    await generate(core);
    return (await runOf(core, id)).items[0]!;
  };
  const erase = async (image: string) => {
    // The mask is made in the size of the picture the slot shows at this moment, so the helper
    // works on an original and on an adopted picture alike.
    const { width, height } = readImageFormat(core.core.files.read(picturePath(core.core, (await slotOf(core, image))!)))!;
    const mask = await sharp({ create: { width, height, channels: 3, background: "white" } }).png().toBuffer();
    await core.call("POST", `/api/packs/${PACK}/images/${image}/mask-edit`, { mask_data_url: `data:image/png;base64,${mask.toString("base64")}` });
  };
  // The second argument is how many choices were made on the item since it was read, as each
  // raises its revision by one. Erasing and rolling back don't count.
  const keepOriginal = ({ id, revision }: RedesignItem, choices: number) =>
    core.call("POST", `${BASE}/items/${id}/choice`, { choice: "original", expected_revision: revision + choices }, 204);
  const first = await order("r1");
  const slot = `/api/packs/${PACK}/images/${first.image_id}`;
  const before = await slotOf(core, first.image_id);
  await adopt(core, first);
  await erase(first.image_id);
  const second = await order("r2");
  await adopt(core, second);
  await erase(first.image_id);
  // The second round began while the slot showed an erased version of the first round's picture.
  // Going back must skip both and reach the collected asset.
  await keepOriginal(second, 1);
  expect(await slotOf(core, first.image_id)).toMatchObject({ file_path: "", asset_id: before?.asset_id });

  // What the seller erases in the original itself stays erased, in this round and the next.
  await adopt(core, { ...second, revision: second.revision + 2 });
  const [version] = (await core.call<PackImageVersion[]>("GET", `${slot}/versions`)).slice(-1);
  await core.call("POST", `${slot}/versions/${version?.id}/rollback`);
  await erase(first.image_id);
  const erased = await slotOf(core, first.image_id);
  // Adopt, original and adopt again make 3. The slot was rolled back and erased since the last
  // adoption, so it already shows the original as edited, and choosing the original must leave it
  // untouched.
  await keepOriginal(second, 3);
  expect(await slotOf(core, first.image_id)).toEqual(erased);
  const third = await order("r3");
  // Erased after the third round was ordered but before its picture is adopted: this later state,
  // not the one at ordering time, is the original to return to.
  await erase(first.image_id);
  const erasedAgain = await slotOf(core, first.image_id);
  await adopt(core, third);
  await erase(first.image_id);
  // A round whose picture he never takes brings the original back as well.
  await keepOriginal(await order("r4"), 0);
  expect(await slotOf(core, first.image_id)).toMatchObject({ file_path: erasedAgain?.file_path });
});

test("the quick set-up's size and images per day hold for Agnes; the rest waits for the seller", async () => {
  const core = openTestCore();
  await generate(core);
  await core.call("PUT", `${BASE}/model-setup`, { revision: 1, api_key: "k", confirmed: true, size: "2K", daily_budget: 1 });
  // Moves the clock on by a day, so that pictures made by the first generate don't use up the new
  // budget of one.
  core.pass(24 * 3600);
  const id = await startRun(core, 2);
  await generate(core);
  // One image fits the day's budget and the other is paused with a message naming the limit.
  // Paused images count as neither queued nor active, so generate ends here.
  expect((await runOf(core, id)).items.map((item) => [item.state, item.error.includes("1 张")])).toEqual([["review", false], ["paused", true]]);
  expect((await core.call<ImageTaskCenterPage>("GET", `${BASE}/task-center`)).items[0]?.image_size).toBe("2K");
  core.pass(24 * 3600);
  // A new day alone doesn't resume the paused image; the run has to be told to go on.
  await core.call("POST", `${BASE}/runs/${id}/continue`, {}, 204);
  await generate(core);
  expect((await runOf(core, id)).items.map((item) => item.state)).toEqual(["review", "review"]);
});
