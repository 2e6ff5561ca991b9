/*
 * Builds into dist and ends with code 1 on failure.
 */
import { build } from "./lib/build.mjs";
import { runMain } from "./lib/repository.mjs";

runMain(build);
