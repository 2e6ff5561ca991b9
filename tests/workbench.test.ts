/*
 * Runs the screens' tests against one application, started before the first and stopped after the
 * last. Each `describe` imports its module during collection, so the tests in it register under
 * that heading, and the order of the lines below is the order in which they meet the shared state.
 */
import { afterAll, beforeAll, describe } from "vitest";
import { endSharedRun, startSharedRun } from "./support/shared-run";

// The screens, one after the other in one run. `-t 商品库` runs one of them.
beforeAll(startSharedRun);
afterAll(endSharedRun);

// `void` drops the imported module; the callback still finishes only after the import has
// registered its tests.
describe("框架", async () => void (await import("./workbench/frame")));
describe("素材包", async () => void (await import("./workbench/material-pack")));
describe("发布之路", async () => void (await import("./workbench/publication-road")));
describe("商品库", async () => void (await import("./workbench/library")));
describe("店铺", async () => void (await import("./workbench/stores")));
describe("订单", async () => void (await import("./workbench/orders")));
describe("全托管", async () => void (await import("./workbench/full-managed")));
describe("AI 改图", async () => void (await import("./workbench/image-redesign")));
describe("数据大屏", async () => void (await import("./workbench/analytics")));
describe("设置", async () => void (await import("./workbench/settings")));
describe("网关", async () => void (await import("./workbench/gateway")));
