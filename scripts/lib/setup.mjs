import { spawnSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";
import { findBrowser } from "./browser.mjs";
import { inRepository, PlainFailure, root } from "./repository.mjs";

/** Brings the machine to the state in which the application can be built and started. */
export function setUp() {
  requireNode();
  installDependencies();
  requirePython();
  installBrowser();
}

function requireNode() {
  const [major, minor] = process.versions.node.split(".").map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    throw new PlainFailure(`需要 Node.js 20.19 或更新版本，当前为 ${process.versions.node}，请升级后重试。`);
  }
}

function installDependencies() {
  if (dependenciesAreCurrent()) return;
  console.log("正在安装依赖…");
  const npm = process.env.npm_execpath;
  const options = { cwd: root, stdio: ["ignore", "ignore", "inherit"] };
  const args = ["ci", "--no-audit", "--no-fund"];
  const done = npm ? spawnSync(process.execPath, [npm, ...args], options) : spawnSync("npm", args, { ...options, shell: true });
  if (done.status !== 0) throw new PlainFailure("依赖安装失败，请检查网络后重试（npm ci）。");
}

/** True when every required package of the lock file is installed in its version. */
function dependenciesAreCurrent() {
  const wanted = readPackages(inRepository("package-lock.json"));
  const installed = readPackages(inRepository("node_modules", ".package-lock.json"));
  return Object.entries(wanted).every(
    ([path, { version, optional, devOptional }]) =>
      path === "" || optional || devOptional || (installed[path]?.version === version && existsSync(inRepository(path))),
  );
}

function readPackages(file) {
  return existsSync(file) ? JSON.parse(readFileSync(file, "utf8")).packages : {};
}

function requirePython() {
  const command = process.env.TROVEL_PYTHON || (process.platform === "win32" ? "python" : "python3");
  const probe = spawnSync(command, ["-c", "import sqlite3, sys; sys.exit(sys.version_info < (3, 9))"]);
  if (probe.status !== 0) throw new PlainFailure("没有找到 Python 3.9 或更新版本，请安装后重试（也可以用环境变量 TROVEL_PYTHON 指定）。");
}

function installBrowser() {
  const chosen = process.env.WORKBENCH_BROWSER;
  if (chosen && !findBrowser()) throw new PlainFailure(`环境变量 WORKBENCH_BROWSER 指定的浏览器不存在：${chosen}`);
  const missing = [];
  if (!findBrowser()) missing.push("chromium");
  if (isDebianRoot() && !hasChineseFont()) missing.push("fonts-noto-cjk");
  if (missing.length === 0) return;
  if (isDebianRoot()) {
    console.log(`正在安装系统软件包：${missing.join("、")}…`);
    const options = { stdio: ["ignore", "ignore", "inherit"], env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" } };
    spawnSync("apt-get", ["update", "-qq"], options);
    spawnSync("apt-get", ["install", "-y", "-qq", "--no-install-recommends", ...missing], options);
  }
  if (!findBrowser()) {
    throw new PlainFailure("没有找到浏览器，请安装 Chromium、Chrome 或 Edge 后重试（也可以用环境变量 WORKBENCH_BROWSER 指定其程序文件）。");
  }
}

function isDebianRoot() {
  return existsSync("/etc/debian_version") && process.getuid?.() === 0;
}

function hasChineseFont() {
  const listed = spawnSync("fc-list", [":lang=zh", "family"], { encoding: "utf8" });
  return listed.status === 0 ? listed.stdout.trim() !== "" : existsSync("/usr/share/fonts/opentype/noto");
}
