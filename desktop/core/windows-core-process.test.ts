/*
 * Checks how a leftover Core is recognised and ended, without needing Windows: command lines and
 * query answers are given as text, and the recovery runs on replaced steps. The port probe alone
 * works on a real local server.
 */
import { createServer } from "node:net";
import { expect, it, vi } from "vitest";
import { isOwnedCoreProcess, isPortListening, parseWindowsProcessDetails, recoverStaleWindowsCore } from "./windows-core-process";

/**
 * The folder has a space and parentheses on purpose: they would break a pattern that does not
 * escape them or that splits the path at spaces.
 */
const installation = {
  coreDir: "C:\\Apps\\Corvel (x64)\\services\\core",
  port: 17891,
  pythonBinary: "C:\\Apps\\Corvel (x64)\\services\\core\\python-runtime\\python.exe",
};
/**
 * folder brings its own separator and quotes, so a case can choose between a space and an equals
 * sign and between quoted and bare.
 */
const command = (folder: string, rest = "--host 127.0.0.1 --port 17891 --no-access-log", app = "compat_entry:app") =>
  `python.exe -m uvicorn ${app} --app-dir${folder} ${rest}`;
const owner = (commandLine: string, executablePath = installation.pythonBinary) => ({ pid: 42, executablePath, commandLine });

// The refused cases differ from an accepted one in a single point. Port 178910 starts with 17891,
// and the folder ending in \old starts with the Core's folder, so a plain prefix match would
// accept both.
it.each([
  ["the plain command line", owner(command(` "${installation.coreDir}"`)), true],
  ["an equals sign, slashes and another letter case", owner(command('="c:/apps/CORVEL (x64)/services/core"')), true],
  ["an earlier entry point", owner(command(` ${installation.coreDir}`, "--port=17891", "app.main:app")), true],
  ["a longer port number", owner(command(` "${installation.coreDir}"`, "--port 178910")), false],
  ["another installation", owner(command(' "C:\\Other\\core"')), false],
  ["a folder below the Core's", owner(command(` ${installation.coreDir}\\old`)), false],
  ["another interpreter", owner(command(` "${installation.coreDir}"`), "C:\\Python\\python.exe"), false],
  ["no process", undefined, false],
])("recognises a Core of this installation: %s", (_, details, expected) => {
  expect(isOwnedCoreProcess(details, installation)).toBe(expected);
});

it("reads the answer of the owner query", () => {
  expect(parseWindowsProcessDetails("  \r\n")).toBeUndefined();
  expect(parseWindowsProcessDetails('{"ProcessId":0}')).toBeUndefined();
  expect(parseWindowsProcessDetails('{"ProcessId":7,"ExecutablePath":null}\r\n')).toEqual({
    pid: 7,
    executablePath: "",
    commandLine: "",
  });
});

it("ends only a Core that it knows, and reports what stands in the way", async () => {
  const ours = owner(command(` "${installation.coreDir}"`));
  const terminate = vi.fn();
  // By default the steps describe a successful recovery; each case below replaces one of them to
  // stop at a certain point.
  const steps = { isListening: async () => true, inspectOwner: () => ours, terminate, waitForRelease: async () => true };
  const recover = (changes: object) => recoverStaleWindowsCore(installation, { ...steps, ...changes });
  const fail = (message: string) => () => {
    throw new Error(message);
  };

  expect(await recover({ isListening: async () => false })).toEqual({ status: "free" });
  expect(await recover({ inspectOwner: fail("denied") })).toEqual({ status: "occupied" });
  // The interpreter is the right one here, but the command line is not that of a Core, so the
  // process is reported with its id and left running.
  expect(await recover({ inspectOwner: () => owner("other.exe") })).toEqual({ status: "occupied", pid: 42 });
  // Has to stand before the successful case, because the mock keeps its calls across the whole
  // test.
  expect(terminate).not.toHaveBeenCalled();
  expect(await recover({})).toEqual({ status: "recovered", pid: 42 });
  expect(terminate).toHaveBeenCalledWith(42);
  expect(await recover({ terminate: fail("access denied") })).toMatchObject({ status: "recovery-failed", error: "access denied" });
  expect(await recover({ waitForRelease: async () => false })).toMatchObject({ error: "端口在结束遗留进程后仍未释放" });
});

it("sees whether a port is taken", async () => {
  const server = createServer();
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  // Port 0 let the system choose a free port, so the real number has to be read from the address.
  const address = server.address();
  const port = typeof address === "object" && address ? address.port : 0;
  expect(await isPortListening(port)).toBe(true);
  await new Promise((resolve) => server.close(resolve));
  expect(await isPortListening(port)).toBe(false);
});
