import { resolve } from "node:path";
import { DEMO_ACCOUNT } from "./accounts";
import { startMemberService } from "./service";
import { allowLostLogLines } from "../shared/lossy-log";

allowLostLogLines();
const parent = process.ppid;
const service = await startMemberService({
  folder: resolve(process.env.WORKBENCH_DEV_DIR ?? ".dev"),
  port: Number(process.env.WORKBENCH_MEMBER_PORT ?? 17901),
});
const { username, password } = DEMO_ACCOUNT;
const { baseUrl, caFile, certificateKeyHash } = service;
console.log(JSON.stringify({ ready: true, baseUrl, caFile, certificateKeyHash, account: { username, password } }));

// Whoever started the service may end without a word; nothing of a run stays behind.
setInterval(() => {
  if (process.ppid !== parent || !isAlive(parent)) process.exit(0);
}, 1000);

function isAlive(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch {
    return false;
  }
}
