/*
 * Runs heat cleanup through its routes on a test Core, from the choice of pictures to what the
 * product shows afterwards. cleanupOf ties the calls to one store and one product, and each test
 * plans, executes and previews through it. The preview is more than a reading: it also settles the
 * state of a plan, so the tests call it again wherever they expect a new state.
 */
import { expect, test } from "vitest";
import type { StoreProductDetail, StoreProductImage } from "../../../../contracts/core/store-products";
import { draftsOf } from "../../publishing/publication-store";
import { loseNext, openTestCore } from "../../test-core";

interface Row {
  skc_name: string;
  plan_id: string;
  state: string;
  fingerprint: string;
  error_code: string;
  retry_after_ms: number;
  images: { key: string; image_url: string; image_type: number }[];
}

function cleanupOf(spu: string) {
  const open = openTestCore();
  const { call } = open;
  // The body is spread after the language, so a test can replace it. The status is the answer that
  // the call expects.
  const act = <T>(action: string, body: object = {}, status?: number) =>
    call<T>("POST", `/api/shein/stores/store-us-1/products/${spu}/heat-cleanup/${action}`, { language: "en", ...body }, status);
  const rows = async () => (await act<{ items: Row[] }>("preview")).items;
  const execute = async (plan: Row) => (await act<{ items: Row[] }>("execute-group", { plan_ids: [plan.plan_id], confirm_live_edit: true })).items[0];
  // Reads the preview anew, so that the fingerprint fits the product as it is now, and picks from
  // the end of the displayed order. Where no square picture or colour block comes last, count 1
  // therefore takes the main picture.
  const plan = async (count = 1, status?: number) => {
    const row = (await rows())[0] as Row;
    const delete_keys = row.images.slice(-count).map((image) => image.key);
    return act<Row>("plan", { skc_name: row.skc_name, fingerprint: row.fingerprint, delete_keys }, status);
  };
  return { open, act, rows, plan, execute };
}

test("planned pictures go, and the platform's own list proves it", async () => {
  const { act, rows, plan, execute } = cleanupOf("g2500010001");
  // The product has four pictures, so taking all four leaves none to lead the colour.
  await plan(4, 422);
  // The stale fingerprint is refused before the keys are looked at.
  await act("plan", { skc_name: (await rows())[0]?.skc_name, fingerprint: "older", delete_keys: ["1"] }, 409);
  const planned = await plan();
  // The plan made just before is still ready, and a colour takes no second one until the first is
  // completed.
  await plan(1, 409);
  expect(await execute(planned)).toMatchObject({ state: "submitted" });
  expect((await rows())[0]).toMatchObject({ state: "completed", images: { length: 3 } });
});

// Each row gives the answer to the first execution and the state after a second one. Only a
// skipped plan is sent again; a failed or unknown one comes back as it was.
test.each([
  ["g2500010004", { state: "skipped", error_code: "GATEWAY_RATE_LIMITED", retry_after_ms: 2000, retryable: true }, "submitted"],
  ["g2500010006", { state: "failed", can_retry_after_correction: true }, "failed"],
  ["g2500010008", { state: "unknown", retryable: false }, "unknown"],
])("%s answers otherwise, and is never sent twice as something new", async (spu, first, second) => {
  const { plan, execute } = cleanupOf(spu);
  const planned = await plan();
  expect(await execute(planned)).toMatchObject(first);
  expect((await execute(planned))?.state).toBe(second);
});

// A lost request leaves the picture in place, so the preview makes the plan ready again. After a
// lost answer the picture is gone, which completes the plan.
test.each([["request", "ready"], ["answer", "completed"]] as const)("a removal whose %s was lost reads %s once the product is looked at again", async (lost, state) => {
  const { open, rows, plan, execute } = cleanupOf("g2500010001");
  const planned = await plan();
  loseNext(open, "partial_edit_product", lost);
  expect(await execute(planned)).toMatchObject({ state: "unknown" });
  expect((await rows())[0]).toMatchObject({ state });
  if (state === "ready") expect(await execute(planned)).toMatchObject({ state: "submitted" });
});

test("a removal that goes out later leaves alone what was changed meanwhile, and the first ordinary picture takes the main one's place", async () => {
  const { open, rows, plan, execute } = cleanupOf("g2500010004");
  const planned = await plan();
  // The skipped plan stays open, which leaves time for the edit below to change the colour before
  // the removal goes out.
  expect(await execute(planned)).toMatchObject({ state: "skipped" });
  const product = "/api/shein/stores/store-us-1/products/g2500010004";
  const colour = async () => {
    const { image_scopes } = await open.call<StoreProductDetail>("POST", `${product}/detail`, {});
    return image_scopes.find(({ scope_id }) => scope_id === planned.skc_name)!;
  };
  // The gap in the pattern drops the second picture, so the edit both removes one and adds a
  // square one.
  const { image_group_code, images: [main, , ...others] } = await colour();
  const added = { image_type: 5, image_url: "https://pictures.example/pictures/new.svg" };
  const edit = { skc_updates: [{ skc_name: planned.skc_name, image_group_code, images: [main, added, ...others] }], confirm_live_edit: true };
  await open.call("POST", `${product}/edit`, edit, 429);
  await open.call("POST", `${product}/edit`, edit);
  // The main picture, the added one and the others must each have an item id of their own, since
  // the plan finds pictures by it.
  expect(new Set((await colour()).images.map((image) => image.image_item_id)).size).toBe(others.length + 2);
  // The preview puts the changed colour into the plan. Without it the removal would send the older
  // pictures and bring back the dropped one.
  await rows();
  await execute(planned);
  // Sends only if the call before was put off; a submitted plan is passed over.
  await execute(planned);
  const [next, ...rest] = others;
  const contentOf = (images: Partial<StoreProductImage>[]) => images.map(({ image_type, image_url }) => [image_type, image_url]);
  // The added picture now stands first but has type 5, so the next ordinary one is promoted and
  // placed ahead of it.
  expect(contentOf((await colour()).images)).toEqual(contentOf([{ ...next, image_type: 1 }, added, ...rest]));
  expect((await rows())[0]).toMatchObject({ state: "completed" });
});

test("the heat images that were published from here come first, where the dialog proposes them, and the main picture last", async () => {
  const { open, rows } = cleanupOf("g2500010001");
  const [first, second, heat, main] = (await rows())[0]!.images;
  expect(main?.image_type).toBe(1);
  const [draft] = draftsOf(open.core).all();
  // The main picture's address is published both as heat and as an ordinary picture, so it must
  // not count as heat. Only the third address does.
  const image_info = [
    { is_heat: false, shein_image_url: main!.image_url }, { is_heat: true, shein_image_url: main!.image_url },
    { is_heat: true, shein_image_url: heat!.image_url },
  ];
  draftsOf(open.core).put({ ...draft!, remote_spu_name: "g2500010001", form: { skc_list: [{ image_info }] } });
  expect((await rows())[0]!.images.map(({ key }) => key)).toEqual([heat, first, second, main].map((image) => image!.key));
});
