/*
 * Checks the document store on real database files: order and reopening, rollback, copies on
 * reading, and derived values that are computed only when needed. Each test opens its own database
 * in a new temporary folder.
 */
import { mkdirSync, mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { openStore } from "./store";

/**
 * The `db` folder doesn't exist yet; opening the store has to create it.
 */
const databasePath = () => join(mkdtempSync(join(tmpdir(), "store-")), "db", "app.sqlite3");

test("documents keep their order over changes and a restart, also past the lock of a killed process", () => {
  const path = databasePath();
  const first = openStore(path);
  const pens = first.collection<{ id: string; ink: string }>("pens");
  pens.put({ id: "b", ink: "blue" });
  pens.put({ id: "a", ink: "red" });
  // A change must not move "b" behind "a": the order is that of the first `put`, not of the ids or
  // the last change.
  pens.patch("b", { ink: "green" });
  first.close();
  mkdirSync(`${path}.lock`);

  const second = openStore(path);
  expect(second.collection("pens").all()).toEqual([{ id: "b", ink: "green" }, { id: "a", ink: "red" }]);
  second.close();
});

test("a failed transaction leaves nothing behind, and a read copy changes nothing", () => {
  const store = openStore(databasePath());
  const pens = store.collection<{ id: string; ink: string }>("pens");
  pens.put({ id: "a", ink: "red" });
  // One document is changed and one added before the error, so both kinds of write have to be
  // undone.
  expect(() => store.transaction(() => {
    pens.put({ id: "a", ink: "blue" });
    pens.put({ id: "b", ink: "blue" });
    throw new Error("stop");
  })).toThrow("stop");
  const copy = pens.get("a");
  if (copy) copy.ink = "black";
  expect(pens.all()).toEqual([{ id: "a", ink: "red" }]);
  store.close();
});

test("derived values follow every change, and what stands unchanged is not derived again", () => {
  const store = openStore(databasePath());
  const pens = store.collection<{ id: string; ink: string }>("pens");
  const computed: string[] = [];
  // Derived from a second handle on the same collection, while the changes go through `pens`.
  const inks = store.collection<{ id: string; ink: string }>("pens").derive(({ id, ink }) => {
    computed.push(id);
    return ink;
  });
  for (const id of ["a", "b", "c"]) pens.put({ id, ink: "red" });
  expect(inks()).toEqual(["red", "red", "red"]);
  pens.patch("b", { ink: "blue" });
  pens.remove("c");
  expect(() => store.transaction(() => {
    pens.remove("a");
    throw new Error("stop");
  })).toThrow("stop");
  expect(inks()).toEqual(["red", "blue"]);
  // Only the patched "b" is computed twice. Neither removing "c" nor the undone removal of "a"
  // costs another computation.
  expect(computed).toEqual(["a", "b", "c", "b"]);
  store.close();
});
