/*
 * Checks the machine before a build or start and installs what it can. The Node version and the
 * browser are looked at on each call, while packages, Python and the font are checked through
 * whenChanged, whose stamp lets them rest. What cannot be put right ends in a PlainFailure that
 * tells the reader what to do.
 */
import { spawnSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";
import { findBrowser } from "./browser.mjs";
import { onPath } from "./on-path.mjs";
import { inRepository, PlainFailure, root } from "./repository.mjs";
import { whenChanged } from "./when-changed.mjs";

const PYTHON = process.env.TROVEL_PYTHON || (process.platform === "win32" ? "python" : "python3");

/** Brings the machine to the state in which the application can be built and started. */
export async function setUp() {
  requireNode();
  // The checks take longer than the rest of a start, so they rest until one of their subjects has changed.
  const subjects = ["package-lock.json", "node_modules/.package-lock.json", PYTHON, ...onPath(PYTHON)];
  // A PlainFailure in here keeps the stamp from being written, so the next start checks again.
  await whenChanged("setup", subjects, () => {
    installDependencies();
    requirePython();
    installFont();
  });
  // Stays outside the stamp, because a browser can be removed without any of the subjects
  // changing.
  requireBrowser();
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
  const args = ["ci", "--no-audit", "--no-fund", "--loglevel=error"];
  // When npm started this script, npm_execpath names its program file, and that runs under the
  // same Node. Otherwise npm is looked up through a shell, which Windows needs for its npm.cmd.
  const done = npm ? spawnSync(process.execPath, [npm, ...args], options) : spawnSync("npm", args, { ...options, shell: true });
  if (done.status !== 0) throw new PlainFailure("依赖安装失败，请检查网络后重试（npm ci）。");
}

/** True when every required package of the lock file is installed in its version. */
function dependenciesAreCurrent() {
  const wanted = readPackages(inRepository("package-lock.json"));
  const installed = readPackages(inRepository("node_modules", ".package-lock.json"));
  // Optional packages may rightly be missing on this platform, so they do not count. The folder is
  // tested too, since the installed list can name a package whose folder was deleted.
  return Object.entries(wanted).every(
    ([path, { version, optional, devOptional }]) =>
      path === "" || optional || devOptional || (installed[path]?.version === version && existsSync(inRepository(path))),
  );
}

function readPackages(file) {
  return existsSync(file) ? JSON.parse(readFileSync(file, "utf8")).packages : {};
}

function requirePython() {
  // Python 3.8 makes the comparison true and exits with 1. A missing sqlite3 module also gives a
  // code other than 0, and a missing program gives null.
  const probe = spawnSync(PYTHON, ["-c", "import sqlite3, sys; sys.exit(sys.version_info < (3, 9))"]);
  if (probe.status !== 0) throw new PlainFailure("没有找到 Python 3.9 或更新版本，请安装后重试（也可以用环境变量 TROVEL_PYTHON 指定）。");
}

function installFont() {
  if (isDebianRoot() && !hasChineseFont()) installPackage("fonts-noto-cjk");
}

function requireBrowser() {
  if (findBrowser()) return;
  const chosen = process.env.WORKBENCH_BROWSER;
  if (chosen) throw new PlainFailure(`环境变量 WORKBENCH_BROWSER 指定的浏览器不存在：${chosen}`);
  if (isDebianRoot()) installPackage("chromium");
  // Searches again, because installPackage does not report whether apt-get succeeded.
  if (!findBrowser()) {
    throw new PlainFailure("没有找到浏览器，请安装 Chromium、Chrome 或 Edge 后重试（也可以用环境变量 WORKBENCH_BROWSER 指定其程序文件）。");
  }
}

function installPackage(name) {
  console.log(`正在安装系统软件包：${name}…`);
  const options = { stdio: ["ignore", "ignore", "inherit"], env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" } };
  spawnSync("apt-get", ["update", "-qq"], options);
  spawnSync("apt-get", ["install", "-y", "-qq", "--no-install-recommends", name], options);
}

function isDebianRoot() {
  // getuid does not exist on Windows, where the optional call gives undefined.
  return existsSync("/etc/debian_version") && process.getuid?.() === 0;
}

function hasChineseFont() {
  const listed = spawnSync("fc-list", [":lang=zh", "family"], { encoding: "utf8" });
  // Without a working fc-list, the font's folder serves as the sign.
  return listed.status === 0 ? listed.stdout.trim() !== "" : existsSync("/usr/share/fonts/opentype/noto");
}
