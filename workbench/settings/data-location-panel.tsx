/*
 * Lets the user choose a new data directory through the desktop host and shows how the move goes.
 * The host works in two steps: choosing yields a plan id, and executing takes that id. Progress
 * arrives separately through a subscription, while the outcome or error of the call becomes the
 * notice.
 */
import { Button } from "antd";
import { useEffect, useState } from "react";
import type { DataLocationProgress } from "../../contracts/bridge";
import { hostBridge } from "../shared/bridge";
import { leavePage } from "../shared/page/unsaved-input";
import { errorMessageOr } from "../shared/requests/error-message";
import { useGuardedOperation } from "../shared/requests/use-guarded-operation";
import { progressText } from "./data-location-progress";

// The tenant's maintenance block words the same phases differently.
const PHASES = {
  copying: "正在复制并逐文件校验",
  database: "正在备份数据库并更新文件路径",
  verifying: "正在进行最终完整性校验",
  waiting: "正在等待本地任务结束",
};

/** Moves the member's local data to another disk. Nothing without a host that can. */
export function DataLocationPanel() {
  const bridge = hostBridge();
  const [progress, setProgress] = useState<DataLocationProgress>();
  const [notice, setNotice] = useState("");
  const { busy, run } = useGuardedOperation();

  // What the subscription returns becomes the effect's cleanup. The hooks stand above the early
  // return because React needs the same hooks in every render.
  useEffect(() => bridge?.onDataLocationProgress?.(setProgress), [bridge]);
  if (!bridge?.chooseDataLocation) return null;

  const migrate = () =>
    run(async () => {
      // Clears what an earlier attempt left, so that its result isn't read as that of this one.
      setNotice("");
      setProgress(undefined);
      try {
        const choice = await bridge.chooseDataLocation();
        // Cancelling the choice ends without a word; cancelling at the second step is reported, as
        // a plan existed by then.
        if ("cancelled" in choice) return;
        const result = await bridge.executeDataLocation(choice.planId);
        if ("cancelled" in result) setNotice("已取消，未迁移数据");
        else setNotice(result.migrated ? "迁移校验通过，正在重启。原目录已保留。" : "未更改数据目录");
      } catch (error) {
        setNotice(errorMessageOr(error, "无法迁移，原数据目录已保留"));
      }
    });

  return (
    <section className="data-location-panel">
      <strong>安全迁移本地数据目录</strong>
      <p>可迁移到 D 盘等本机固定磁盘。仅迁移当前账号的数据库、图片、素材包及记录，登录授权配置仍留在原位置。</p>
      <p>
        请先完成或取消采集、发布及 AI 任务。选择的是父目录，软件会在其中创建独立账号子目录；不覆盖已有目录。校验通过后重启，原目录保留，不自动删除。
      </p>
      <Button disabled={busy} onClick={() => leavePage("迁移", migrate)}>{busy ? "迁移处理中，请勿退出…" : "更改目录并安全迁移"}</Button>
      {progress && <p role="status">{progressText(progress, PHASES)}</p>}
      {notice && <p role="status">{notice}</p>}
    </section>
  );
}
