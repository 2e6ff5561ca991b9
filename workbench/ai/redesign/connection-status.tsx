/*
 * Shows in small labels which provider and which reference setting apply, either for a recorded
 * run or for the connection as it is now. Both components read the connection through the same
 * hook, which reads again when a change is announced.
 */
import type { RedesignModels } from "../../../contracts/core/redesign";
import { getImageConnection } from "../../core-api/redesign";
import { providerName } from "./connection-rules";
import { connectionChanges } from "../../shared/requests/signals";
import { useData } from "./use-data";
import { useSignal } from "../../shared/requests/use-signal";

function useConnection() {
  const reader = useData(getImageConnection, "image-connection");
  useSignal(connectionChanges, reader.refresh);
  return reader;
}

/** `models` is what a run recorded; without it the current connection shows. */
interface Props {
  models?: Partial<RedesignModels> | undefined;
}

export function ProviderBadge({ models }: Props) {
  const { data, error } = useConnection();
  // The provider of the run wins; a run that recorded none shows the current one.
  const name = providerName(models?.ai_redesign_provider ?? data?.provider);
  return <span className="air-pill">{`均衡 · ${name ?? (error ? "连接暂不可用" : "读取连接中")}`}</span>;
}

export function ReferenceUnderstandingStatus({ models }: Props) {
  const { data } = useConnection();
  // Runs recorded before the choice existed always understood the reference first.
  const enabled = models ? models.reference_understanding_enabled !== false : data?.reference_understanding_enabled === true;
  return <span className="muted-text">{`参考图理解：${enabled ? "开启（额外调用模型）" : "关闭（仍使用原图）"}`}</span>;
}
