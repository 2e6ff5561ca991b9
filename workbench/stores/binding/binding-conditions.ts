import type { BusinessMode, SheinOAuthCapabilities } from "../../../contracts/bridge";
import { hostBridge } from "../../shared/bridge";

export type BindingConditions = ReturnType<typeof createBindingConditions>;

/** Which business modes can be bound at present. Only the full-managed one depends on the member service. */
export function createBindingConditions(hooks: { onChange: () => void; onSettled: () => void }) {
  let capabilities: SheinOAuthCapabilities | undefined;
  let reading: Promise<void> | undefined;
  let lastReadAt = 0;

  async function read(): Promise<void> {
    capabilities = undefined;
    hooks.onChange();
    try {
      capabilities = await hostBridge()?.getSheinOAuthCapabilities?.();
    } catch {
      // Unknown conditions leave the full-managed mode closed, which its hint tells.
    }
    lastReadAt = Date.now();
    reading = undefined;
    hooks.onChange();
    hooks.onSettled();
  }

  return {
    /** Callers during a read share it. */
    read: () => (reading ??= Promise.resolve().then(read)),
    isReading: () => reading !== undefined,
    age: () => Date.now() - lastReadAt,
    /** Why the mode cannot be bound, or "". */
    obstacle(mode: BusinessMode): string {
      if (mode !== "FULL_MANAGED") return "";
      if (capabilities?.schemaVersion === 1 && capabilities.applications.FULL_MANAGED.configured) return "";
      return capabilities?.reason === "server_upgrade_required" ? "全托管接入需要更新服务端" : "全托管应用尚未配置或能力未确认，请刷新核对";
    },
  };
}
