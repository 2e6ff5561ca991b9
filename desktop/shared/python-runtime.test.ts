/*
 * Checks which Python interpreter is chosen and which environment the Core receives. The
 * interpreter cases replace the file system with a list of present paths, so Windows, macOS and
 * Linux choices can be tested on one machine. The last test passes a host environment with stale
 * and proxy values and looks at what remains of it.
 */
import { expect, it } from "vitest";
import { coreEnvironment } from "../core/core-environment";
import { resolvePythonConfig, type PythonOptions } from "./python-runtime";

/**
 * A case without a path expects PYTHONPATH to be absent. The first case also sets TROVEL_PYTHON,
 * to show that the shipped runtime wins over it in a packaged Windows build.
 */
const CASES: { title: string; options: PythonOptions; present: string[]; binary: string; path?: string }[] = [
  {
    title: "packaged Windows with its runtime",
    options: { platform: "win32", isPackaged: true, env: { TROVEL_PYTHON: "C:\\other.exe" } },
    present: ["C:\\core\\python-runtime\\python.exe", "C:\\core", "C:\\core\\.venv\\Lib\\site-packages"],
    binary: "C:\\core\\python-runtime\\python.exe",
    path: "C:\\core;C:\\core\\.venv\\Lib\\site-packages",
  },
  {
    title: "packaged Windows without its runtime",
    options: { platform: "win32", isPackaged: true },
    present: ["C:\\core\\.venv\\Scripts\\python.exe"],
    binary: "C:\\core\\.venv\\Scripts\\python.exe",
  },
  { title: "plain Windows", options: { platform: "win32" }, present: [], binary: "python" },
  {
    title: "packaged macOS without a site folder",
    options: { platform: "darwin", isPackaged: true },
    present: ["/core/python-runtime/bin/python3", "/core"],
    binary: "/core/python-runtime/bin/python3",
    path: "/core",
  },
  {
    title: "a developer's own interpreter",
    options: { platform: "linux", env: { TROVEL_PYTHON: "/opt/python" } },
    present: ["/core/.venv/bin/python"],
    binary: "/opt/python",
  },
  { title: "plain Linux", options: { platform: "linux", isPackaged: true }, present: [], binary: "python3" },
];

it.each(CASES)("chooses the interpreter: $title", ({ options, present, binary, path }) => {
  const coreDir = options.platform === "win32" ? "C:\\core" : "/core";
  // The empty env keeps a TROVEL_PYTHON of the test machine out of the choice. The case's options
  // are spread last, so its own env replaces the empty one.
  const choice = resolvePythonConfig(coreDir, { env: {}, existsSync: (file) => present.includes(file), ...options });
  expect(choice.binary).toBe(binary);
  expect(choice.env["PYTHONPATH"]).toBe(path);
});

it("refuses a packaged macOS build without its runtime", () => {
  // No env is needed here, because the error is thrown before TROVEL_PYTHON is read.
  expect(() => resolvePythonConfig("/core", { platform: "darwin", isPackaged: true, existsSync: () => false })).toThrow(
    "macOS Core Python runtime is missing: /core/python-runtime/bin/python3",
  );
});

it("gives the Core the values of this run and no proxy", () => {
  const env = coreEnvironment({
    hostEnv: {
      HTTPS_PROXY: "http://proxy",
      https_proxy: "http://proxy",
      NO_PROXY: "localhost",
      TROVEL_LOCAL_API_TOKEN: "stale",
      PYTHONPATH: "/host",
    },
    python: { binary: "python3", env: { PYTHONPATH: "/core" } },
    root: { dataDir: "/data", databasePath: "/data/db/app.sqlite3", assetDir: "/data/assets" },
    isPackaged: false,
    cloudSyncAutostart: "0",
    appVersion: "1.0.0",
    localApiToken: "token",
    instanceNonce: "nonce",
    pairingToken: "pairing",
    accountId: "account",
    broker: { origin: "http://127.0.0.1:1", capability: "capability" },
    distributionCode: "shein",
    opsApiBaseUrl: "https://ops.example/api/ops",
  });
  // The values of this run replace the host's "stale" token and "/host" path, while NO_PROXY
  // passes through.
  expect(env).toMatchObject({ NO_PROXY: "localhost", TROVEL_LOCAL_API_TOKEN: "token", PYTHONPATH: "/core" });
  // Both spellings were in the host environment, so the removal has to ignore letter case.
  expect(Object.keys(env).filter((name) => /^https?_proxy$/i.test(name))).toEqual([]);
  // Counts the names, so adding or dropping a TROVEL_ variable means changing this number.
  expect(Object.keys(env).filter((name) => name.startsWith("TROVEL_"))).toHaveLength(16);
});
