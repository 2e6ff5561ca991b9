/*
 * Tests redesign runs from the order to the finished review, through the endpoints and with time
 * moved on by hand. A shared helper orders a run for images of one sample pack; each test then
 * lets the queue work and looks at the run, the task center or the pack. Choices carry the
 * revision of the item as it was read, so the tests fetch a run before they choose.
 */
import { expect, test } from "vitest";
import type { MaterialPack } from "../../../contracts/core/packs";
import type { ImageTaskCenterPage, RedesignInstruction, RedesignItem, RedesignRun, RedesignScopeReply } from "../../../contracts/core/redesign";
import { openTestCore, type TestCore } from "../test-core";

const BASE = "/api/ai-redesign";
const PACK = "pack-gb-035";
const runOf = ({ call }: TestCore, id: string) => call<RedesignRun>("GET", `${BASE}/runs/${id}`);

/**
 * Goes the way a page would: ask the scope for the pack's targets, read the instruction's
 * revision, then order the first few images. The fields in change come last and override the
 * defaults.
 */
async function startRun(core: TestCore, images: number, change: object = {}): Promise<string> {
  const scope = { entry: "pack", pack_ids: [PACK], product_ids: [], image_ids: [], include_heat: false, source_overrides: {} };
  const { targets } = await core.call<RedesignScopeReply>("POST", `${BASE}/scope`, scope);
  const { revision } = await core.call<RedesignInstruction>("GET", `${BASE}/packs/${PACK}/instruction`);
  // The request_id is the same at every call unless change replaces it, so a second call with the
  // same arguments counts as a repeat of the first.
  const order = {
    ...scope, image_ids: targets.slice(0, images).map((target) => target.image_id), instruction_revision: revision,
    request_id: "r1", try_one: false, mode: "background", instruction: "明亮背景", negative_instruction: "", ...change,
  };
  return (await core.call<{ id: string }>("POST", `${BASE}/runs`, order)).id;
}

test("images pass the queue a few at a time and end in the review; a repeated request starts nothing", async () => {
  const core = openTestCore();
  // With a limit of 1 and two images, one of them has to wait, which makes the limit visible.
  await core.call("PUT", `${BASE}/queue`, { limit: 1 });
  const id = await startRun(core, 2);
  // The same request_id must give back the first run's id instead of a second run.
  expect(await startRun(core, 2)).toBe(id);
  let most = 0;
  // Moves time in small steps and looks after each one; a single long pass would show just the
  // end, not how many images were active on the way.
  for (let round = 0; round < 60; round += 1) {
    core.pass(2);
    most = Math.max(most, (await core.call<ImageTaskCenterPage>("GET", `${BASE}/task-center`)).counts.active);
  }
  // Exactly 1 proves two things: work was seen under way, and at no look were two images active
  // together.
  expect(most).toBe(1);
  const run = await runOf(core, id);
  expect(run.status).toBe("completed");
  expect(run.items.map((item) => [item.state, item.candidates.length])).toEqual([["review", 1], ["review", 1]]);
});

test("trying one image first holds the others until the seller goes on", async () => {
  const core = openTestCore();
  const id = await startRun(core, 3, { try_one: true });
  core.pass(60);
  // The same span of time completes a run elsewhere in these tests, so "waiting" here comes from
  // the hold and not from too little time.
  expect((await runOf(core, id)).status).toBe("waiting");
  await core.call("POST", `${BASE}/runs/${id}/continue`, {}, 204);
  core.pass(60);
  expect((await runOf(core, id)).status).toBe("completed");
});

test("only an adopted candidate changes the pack, and only against the revision that was seen", async () => {
  const core = openTestCore();
  const id = await startRun(core, 2);
  core.pass(60);
  const [first, second] = (await runOf(core, id)).items as [RedesignItem, RedesignItem];
  // Reads the picture's place in the pack anew at each call, so that the states before and after a
  // choice can be compared.
  const slot = async () => (await core.call<MaterialPack>("GET", `/api/packs/${PACK}`)).images.find((image) => image.id === first.image_id);
  const before = await slot();
  const choice = { choice: "candidate", candidate_id: first.candidates[0]?.id, expected_revision: first.revision };
  // Revision 0 is not the one that was read. The refusal must also leave the pack as it was, which
  // the next line checks.
  await core.call("POST", `${BASE}/items/${first.id}/choice`, { ...choice, expected_revision: 0 }, 409);
  expect(await slot()).toEqual(before);
  await core.call("POST", `${BASE}/items/${first.id}/choice`, choice, 204);
  // Adopting adds exactly one version to the slot.
  expect((await slot())?.version_count).toBe((before?.version_count ?? 0) + 1);

  // The second item has no choice yet, so the review can't be confirmed.
  await core.call("POST", `${BASE}/runs/${id}/review`, { confirm: true }, 409);
  // Both orders carry the revisions read before the first choice. The first item has been decided
  // since, so one order is adopted and the other skipped, without a failure of the whole call.
  const original = (item: RedesignItem) => ({ item_id: item.id, choice: "original", expected_revision: item.revision });
  expect(await core.call("POST", `${BASE}/runs/${id}/choices`, { items: [original(first), original(second)] }))
    .toMatchObject({ adopted: 1, skipped: 1, failed: 0 });
  await core.call("POST", `${BASE}/runs/${id}/review`, { confirm: true }, 204);
  expect((await runOf(core, id)).status).toBe("reviewed");
});

test("a locked picture is neither offered nor replaced among many, and a run ends without a deleted slot", async () => {
  const core = openTestCore();
  const { call } = core;
  const id = await startRun(core, 2);
  core.pass(60);
  // Two finished items, each with a candidate: one gets its picture locked, the other loses its
  // slot, both after the run has ended.
  const [locked, deleted] = (await runOf(core, id)).items as [RedesignItem, RedesignItem];
  await call("POST", `/api/packs/${PACK}/images/${locked.image_id}/lock`);
  await call("DELETE", `/api/packs/${PACK}/images/${deleted.image_id}`);
  const { targets } = await call<RedesignScopeReply>("POST", `${BASE}/scope`, { pack_ids: [PACK] });
  // The locked picture stays in the list, marked as unavailable and with the reason, rather than
  // vanishing from it.
  expect(targets.find((target) => target.image_id === locked.image_id)).toMatchObject({ source_available: false, error: expect.stringContaining("锁定") });

  // Sends the candidate's id with either choice, so the two calls below differ in the choice
  // alone.
  const order = (item: RedesignItem, choice: string) => ({ item_id: item.id, choice, candidate_id: item.candidates[0]?.id, expected_revision: item.revision });
  const choose = (choice: string) => call("POST", `${BASE}/runs/${id}/choices`, { items: [order(locked, choice), order(deleted, choice)] });
  // A candidate can go into neither a locked nor a deleted slot. Keeping the original then works
  // with the same revisions, so the failed tries left both items open, and the review can be
  // confirmed.
  expect(await choose("candidate")).toMatchObject({ adopted: 0, failed: 2 });
  expect(await choose("original")).toMatchObject({ adopted: 2, failed: 0 });
  await call("POST", `${BASE}/runs/${id}/review`, { confirm: true }, 204);
});
