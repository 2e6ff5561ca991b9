import { resolve } from "node:path";
import { DEMO_ACCOUNT } from "./accounts";
import { startMemberService } from "./service";
import { allowLostLogLines } from "../shared/lossy-log";

allowLostLogLines();
// Whoever started the service may end without a word, also before this line; the end of its pipe tells in any case.
process.stdin.on("end", () => process.exit(0)).resume();

const service = await startMemberService({
  folder: resolve(process.env.WORKBENCH_DEV_DIR ?? ".dev"),
  port: Number(process.env.WORKBENCH_MEMBER_PORT ?? 17901),
});
const { username, password } = DEMO_ACCOUNT;
const { baseUrl, caFile, certificateKeyHash } = service;
console.log(JSON.stringify({ ready: true, baseUrl, caFile, certificateKeyHash, account: { username, password } }));
