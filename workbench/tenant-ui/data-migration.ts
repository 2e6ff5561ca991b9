/*
 * Leads the member through moving the data directory by way of the desktop host. The host first
 * lets a target be chosen and returns a plan, and the id of that plan starts the move. Progress
 * goes to `tell`, while the final sentence is the resolved value and failures are thrown.
 */
import { hostBridge } from "../shared/bridge";
import { errorMessageOr } from "../shared/requests/error-message";
import { progressText } from "../settings/data-location-progress";

// The settings page's own panel words the same phases differently.
export const MIGRATION_PHASES = {
  waiting: "等待请求结束并检查运行任务",
  copying: "正在复制并校验文件",
  database: "正在备份数据库并更新路径",
  verifying: "正在校验数据完整性",
};

/**
 * Both host methods are required. Progress reports are optional, and without them the move runs
 * silently between its first and last sentence.
 */
export function isMigrationReady(): boolean {
  const bridge = hostBridge();
  return Boolean(bridge?.chooseDataLocation && bridge.executeDataLocation);
}

/** Moves the account's data to another directory; every step is told. Resolves with the closing sentence. */
export async function migrateData(tell: (text: string) => void): Promise<string> {
  const bridge = hostBridge();
  if (!bridge || !isMigrationReady()) {
    throw new Error("迁移桌面接口未就绪，请完全退出软件后重新打开新版；不会修改数据目录");
  }
  tell("请选择目标父目录；确认前不会移动数据");
  const stopListening = bridge.onDataLocationProgress?.((progress) => tell(progressText(progress, MIGRATION_PHASES)));
  try {
    const choice = await bridge.chooseDataLocation();
    // Either step can be cancelled, and the host says so by the mere presence of the key, whatever
    // its value.
    if ("cancelled" in choice) return "已取消选择，数据目录未更改";
    const result = await bridge.executeDataLocation(choice.planId);
    if ("cancelled" in result) return "已取消确认，数据目录未更改";
    return result.migrated ? "迁移已校验，正在重启到新目录；原目录已保留" : "未切换数据目录";
  } catch (error) {
    throw new Error(errorMessageOr(error, "迁移未完成，原目录已保留"), { cause: error });
  } finally {
    // Runs on success, cancellation and failure alike, so a second attempt does not report its
    // progress twice.
    stopListening?.();
  }
}
