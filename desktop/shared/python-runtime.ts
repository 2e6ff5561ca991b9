/*
 * Decides which Python binary to start and which variables its process needs. A shipped runtime
 * comes first and brings its own environment; after it come TROVEL_PYTHON, the project's virtual
 * environment and a bare command name, each with no added variables. Platform and file lookup can
 * be passed in, so the choice does not depend on the machine it runs on.
 */
import { existsSync } from "node:fs";
import { posix, win32 } from "node:path";

export interface PythonConfig {
  /** An absolute path, or a command name that the system looks up. */
  binary: string;
  /** Variables to add to the environment of the child. */
  env: Record<string, string>;
}

type Exists = (path: string) => boolean;

export interface PythonOptions {
  env?: NodeJS.ProcessEnv;
  existsSync?: Exists;
  isPackaged?: boolean;
  platform?: NodeJS.Platform;
}

/**
 * Ties the interpreter to the shipped folders: PYTHONHOME sets its standard library, and
 * PYTHONNOUSERSITE keeps the user's own packages out. Missing folders are dropped from PYTHONPATH.
 */
const packagedEnv = (runtimeDir: string, folders: string[], delimiter: string, exists: Exists) => ({
  PYTHONDONTWRITEBYTECODE: "1",
  PYTHONHOME: runtimeDir,
  PYTHONNOUSERSITE: "1",
  PYTHONPATH: folders.filter((folder) => exists(folder)).join(delimiter),
});

export const createWindowsPackagedPythonEnv = (coreDir: string, runtimeDir: string, exists: Exists) =>
  packagedEnv(runtimeDir, [coreDir, win32.join(coreDir, ".venv", "Lib", "site-packages")], ";", exists);

/**
 * The Python version is part of this path. If it does not match the folder on disk, the folder is
 * left out without an error.
 */
export const createMacPackagedPythonEnv = (coreDir: string, runtimeDir: string, exists: Exists) =>
  packagedEnv(runtimeDir, [coreDir, posix.join(coreDir, ".venv", "lib", "python3.13", "site-packages")], ":", exists);

/** Chooses the interpreter for the Core and its helper scripts: the shipped one, else one of the developer's. */
export function resolvePythonConfig(coreDir: string, options: PythonOptions = {}): PythonConfig {
  const { env = process.env, isPackaged = false, platform = process.platform } = options;
  const exists = options.existsSync ?? existsSync;
  const isWindows = platform === "win32";
  // Follows the requested platform, not the running one, so separators fit the target.
  const { join } = isWindows ? win32 : posix;
  const runtimeDir = join(coreDir, "python-runtime");

  if (isPackaged && isWindows) {
    const binary = join(runtimeDir, "python.exe");
    // Without the shipped binary, Windows goes on to the choices below, whereas macOS throws.
    if (exists(binary)) return { binary, env: createWindowsPackagedPythonEnv(coreDir, runtimeDir, exists) };
  }
  if (isPackaged && platform === "darwin") {
    const binary = join(runtimeDir, "bin", "python3");
    if (!exists(binary)) throw new Error(`macOS Core Python runtime is missing: ${binary}`);
    return { binary, env: createMacPackagedPythonEnv(coreDir, runtimeDir, exists) };
  }

  // Taken without an existence check, so a wrong path shows only when the process is started.
  if (env["TROVEL_PYTHON"]) return { binary: env["TROVEL_PYTHON"], env: {} };
  const project = isWindows ? join(coreDir, ".venv", "Scripts", "python.exe") : join(coreDir, ".venv", "bin", "python");
  if (exists(project)) return { binary: project, env: {} };
  return { binary: isWindows ? "python" : "python3", env: {} };
}
