/*
 * Tests the Core's routing, pausing, restarting and background steps with small families made up
 * for the purpose. Most calls go through a test Core whose time is moved on by hand; one test
 * builds the app itself to control the clock and the database file. The families count what their
 * steps did in the store or in a local array, and the tests read that count between moves of the
 * clock.
 */
import { mkdtempSync, truncateSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setImmediate } from "node:timers/promises";
import { expect, test, vi } from "vitest";
import { createApp } from "./app";
import type { FamilyFactory } from "./core";
import { readEnvironment } from "./environment";
import { openTestCore } from "./test-core";

/**
 * A planned ring raises a stored counter, so the count shows how often the step ran. The family is
 * busy at exactly 1, which lets one ring block a later quiesce.
 */
const bell: FamilyFactory = (core) => {
  const rung = core.store.value("rung", 0);
  core.scheduler.on("ring", () => rung.set(rung.get() + 1));
  return {
    busy: () => rung.get() === 1,
    routes: {
      "GET /api/bells/:id": ({ param }) => param("id"),
      "GET /api/bells/count": () => rung.get(),
      "POST /api/bells/:id/ring": ({ param }) => core.scheduler.plan("ring", param("id"), 5000),
      "DELETE /api/bells": () => "all gone",
    },
  };
};

// "%2541" must come out as "%41": a second decoding would make it "A". A malformed escape and an
// empty id both end in 404, though DELETE without the last slash has a route.
test("paths: fixed ones first, ids decoded once, an empty id is none", async () => {
  const { call } = openTestCore({ bell });
  expect(await call("GET", "/api/bells/count")).toBe(0);
  expect(await call("GET", "/api/bells/a%2Fb%2541")).toBe("a/b%41");
  await call("DELETE", "/api/bells/", undefined, 404);
  await call("POST", "/api/bells/%E0%A4%A/ring", undefined, 404);
});

// The ring is planned before the restart and is overdue during the pause, yet the count stays 0
// until the release. A second quiesce during the pause is accepted, while other changes get 503.
test("a planned step survives a restart and waits while the Core is paused", async () => {
  const first = openTestCore({ bell });
  await first.call("POST", "/api/bells/a/ring", undefined, 204);
  const second = first.restart();
  await second.call("POST", "/api/settings/data-relocation/quiesce");
  second.pass(10);
  expect(await second.call("GET", "/api/bells/count")).toBe(0);
  await second.call("POST", "/api/bells/a/ring", undefined, 503);
  await second.call("POST", "/api/settings/data-relocation/quiesce");
  await second.call("POST", "/api/settings/data-relocation/release");
  second.pass(1);
  expect(await second.call("GET", "/api/bells/count")).toBe(1);
  // Work is under way now, so the data must not be moved.
  await second.call("POST", "/api/settings/data-relocation/quiesce", undefined, 409);
});

// The clock goes back eight hours after the ring was planned, and 5000 ms later the step must run,
// although its first due time is still almost eight hours off. The second count stays 1, so the
// step ran once.
test("a step waits no longer and no shorter when the clock is set back, and an emptied database isn't taken for a new one", async () => {
  const environment = readEnvironment({ TROVEL_DATA_DIR: mkdtempSync(join(tmpdir(), "core-")) });
  let time = Date.parse("2026-05-01T08:00:00Z");
  const open = () => createApp({ environment, families: { bell }, clock: () => time });
  const { core, answer, close } = open();
  await answer({ method: "POST", url: "/api/bells/a/ring" });
  const count = async () => {
    core.scheduler.tick();
    return (await answer({ method: "GET", url: "/api/bells/count" })).value;
  };
  expect(await count()).toBe(0);
  time -= 8 * 3_600_000;
  expect(await count()).toBe(0);
  time += 5000;
  expect([await count(), await count()]).toEqual([1, 1]);
  close();
  // The first start left the asset folder behind, so a database of zero bytes beside it must stop
  // the next start.
  truncateSync(environment.databasePath);
  expect(open).toThrow("数据库文件是空的");
});

// The counter is raised before the error is thrown, so reading 0 afterwards shows that the failed
// step's writes were undone. The local failures variable isn't undone, which lets the second try
// succeed and leave 1.
test("a step that fails is done again, so that no task stands still", async () => {
  let failures = 1;
  const shaky: FamilyFactory = (core) => {
    const done = core.store.value("done", 0);
    core.scheduler.on("shake", () => {
      done.set(done.get() + 1);
      if (failures-- > 0) throw new Error("no space");
    });
    return { routes: { "GET /api/shakes": () => done.get(), "POST /api/shakes": () => core.scheduler.plan("shake", "", 0) } };
  };
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { call, pass } = openTestCore({ shaky });
  await call("POST", "/api/shakes", undefined, 204);
  pass(1);
  expect(await call("GET", "/api/shakes")).toBe(0);
  pass(10);
  expect(await call("GET", "/api/shakes")).toBe(1);
});

test("a step that waits runs once at a time for its subject, and again after a failure", async () => {
  // Each run of the step parks its resolver here, so the length tells how many runs have started
  // and the test decides when each one ends.
  const ends: (() => void)[] = [];
  let failures = 1;
  const slow: FamilyFactory = (core) => {
    const { busy } = core.scheduler.work("ask", async () => {
      await new Promise<void>((resolve) => ends.push(resolve));
      if (failures-- > 0) throw new Error("no space");
    });
    return { busy, routes: { "POST /api/asks": () => core.scheduler.plan("ask", "", 0) } };
  };
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { call, pass } = openTestCore({ slow });
  const ask = async () => {
    await call("POST", "/api/asks", undefined, 204);
    pass(2);
    // Lets pending promise callbacks run before the test looks at the result.
    await setImmediate();
  };
  await ask();
  await ask();
  expect(ends).toHaveLength(1);
  await call("POST", "/api/settings/data-relocation/quiesce", undefined, 409);
  // Ends the first run, which then throws because failures is still 1. The retry is the second
  // entry; it succeeds, so no third follows.
  ends[0]?.();
  await setImmediate();
  pass(10);
  await setImmediate();
  expect(ends).toHaveLength(2);
  ends[1]?.();
  await setImmediate();
  pass(10);
  expect(ends).toHaveLength(2);
});
