import { fork, type ChildProcess } from "node:child_process";
import { once } from "node:events";
import { cpSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { build } from "esbuild";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { WindowBridge } from "../contracts/bridge";
import { type MemberService, startMemberService } from "../services/member/service";
import { createStateFolder, portIsFree } from "./support/application";
import { connectToWindow } from "./support/host-windows";
import { signIn } from "./support/member-account";

/**
 * Both names are resolved inside the page, because evaluate sends the callback there as source;
 * the declarations only satisfy the type checker.
 */
declare const zarorEzudiro: WindowBridge;
declare function pressCloseButton(): Promise<void>;

const state = createStateFolder();
// Characters that an address may write in more than one way.
const programFolder = join(state.path, "程序~1 [50%]");
const boxes: { title: string; message: string; buttons: string[] }[] = [];
/**
 * Button labels in the order in which the boxes will open. A box nobody expected takes the label
 * meant for the next one and shifts all later replies.
 */
const answers: string[] = [];
let member: MemberService;
let program: ChildProcess;
let output = "";

/** The program as it would be installed, configured for the development member service. */
async function install(): Promise<string> {
  const runtime = join(programFolder, "node_modules", "electron");
  mkdirSync(runtime, { recursive: true });
  writeFileSync(join(runtime, "package.json"), JSON.stringify({ type: "module", main: "index.js" }));
  await build({
    entryPoints: ["tests/support/electron-stand-in.ts"], outfile: join(runtime, "index.js"),
    bundle: true, platform: "node", format: "esm", packages: "external",
  });
  // Node searches node_modules folder by folder up the tree: electron is found in the program
  // folder, everything else through this link one level higher.
  symlinkSync(resolve("node_modules"), join(state.path, "node_modules"));
  symlinkSync(resolve("services"), join(programFolder, "services"));
  cpSync("package.json", join(programFolder, "package.json"));
  // Copied, not linked, because the configuration written below goes into dist and would otherwise
  // change the repository's own build.
  cpSync("dist", join(programFolder, "dist"), { recursive: true });
  const service = { apiBaseUrl: member.baseUrl, requestTimeoutMs: 25_000 };
  writeFileSync(join(programFolder, "dist", "desktop", "account", "cloud-service.json"), JSON.stringify(service));
  const { main } = JSON.parse(readFileSync("package.json", "utf8")) as { main: string };
  return join(programFolder, main);
}

beforeAll(async () => {
  // Port 0 lets the system choose a free port. The service must run before install, which writes
  // its address into the configuration.
  member = await startMemberService({ folder: state.path, port: 0 });
  // Node reads NODE_EXTRA_CA_CERTS only at process start, so it has to be in the fork's
  // environment; silent pipes the output that is collected below.
  program = fork(await install(), { silent: true, env: { ...process.env, NODE_EXTRA_CA_CERTS: member.caFile, STAND_IN_FOLDER: state.path } });
  program.stdout?.on("data", (text) => (output += String(text)));
  program.stderr?.on("data", (text) => (output += String(text)));
  program.on("message", (box: (typeof boxes)[number]) => {
    boxes.push(box);
    // The reply is the button's index: the second label gives 1, and a label the box does not
    // offer gives -1.
    program.send(box.buttons.indexOf(answers.shift() ?? ""));
  });
});

afterAll(async () => {
  if (program?.exitCode === null) program.kill("SIGKILL");
  await member?.close();
  await portIsFree();
  state.remove();
});

test("the installed program: sign-in, workbench, close and quit", async ({ onTestFailed }) => {
  onTestFailed(() => console.error(output));
  // The exit event fires once, so the listener is attached before anything can end the program.
  const exited = once(program, "exit");
  const signInWindow = await connectToWindow(join(state.path, "windows", "account-signin"));
  await signIn(signInWindow.page);
  const { page } = await connectToWindow(join(state.path, "windows", "default"));
  await page.locator(".app-header").waitFor();

  // The Core answers only with the run's token, which the host adds.
  expect(await page.evaluate(() => fetch("http://127.0.0.1:17891/api/shein/app-profiles").then(({ status }) => status))).toBe(200);
  const refusal = page.evaluate(() => zarorEzudiro.unbindSheinStore({ storeId: "1" }).catch((error: Error) => error.message));
  expect(await refusal).toBe("Invalid SHEIN store ID.");
  answers.push("取消", "确定");
  expect(await page.evaluate(() => [confirm("删除？"), confirm("删除？")])).toEqual([false, true]);

  answers.push("完全退出软件", "本次不同步");
  // The window may be gone before the answer comes.
  await page.evaluate(() => pressCloseButton()).catch(() => undefined);
  // An exit code of 0 and no signal: the program ended by itself.
  expect(await exited).toEqual([0, null]);
  expect(boxes.slice(-2)).toMatchObject([{ title: "关闭Corvel ERP" }, { title: "关闭前同步会员数据" }]);
});
