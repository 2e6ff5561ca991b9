import { App } from "antd";
import { useCallback } from "react";
import { queueCloudSync } from "../../core-api/account-cloud";
import { cloudChanges } from "./redesign-signals";

/** After a save of mirrored settings; a failure here never undoes that save. */
export function useQueueCloudSync(): () => Promise<void> {
  const { message } = App.useApp();
  return useCallback(async () => {
    try {
      await queueCloudSync();
    } catch {
      void message.warning("本机设置已保存，云同步暂未排队，请查看云同步状态");
    }
    cloudChanges.send();
  }, [message]);
}
