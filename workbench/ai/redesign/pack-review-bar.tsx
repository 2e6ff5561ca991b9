/*
 * Shows the status of a pack's newest redesign next to the buttons that start one and open its
 * candidates. The bar reads the pack's runs itself, and closing the review reads them again and
 * tells the parent.
 */
import { Button } from "antd";
import { useState } from "react";
import type { MaterialPack } from "../../../contracts/core/packs";
import { listRedesignRuns } from "../../core-api/redesign";
import { BatchImagesButton } from "./request-button";
import { ReviewDialog } from "./review-dialog";
import { stateLabel } from "./state-labels";
import { useData } from "./use-data";
import "./redesign.css";

const INTERVAL_MS = 5_000;

interface Props {
  pack: MaterialPack | null | undefined;
  onChanged?: () => void;
}

/** The state of a pack's latest redesign, with the way to its candidates. */
export function PackImageReviewBar({ pack, onChanged }: Props) {
  // The key gives each pack a bar of its own, so an open dialog does not carry over when the pack
  // changes. The callback is spread in only when given, so the optional prop is left out instead
  // of being passed as undefined.
  return pack ? <ReviewBar key={pack.id} packId={pack.id} {...(onChanged && { onChanged })} /> : null;
}

function ReviewBar({ packId, onChanged }: { packId: string; onChanged?: () => void }) {
  const { data, error, refresh } = useData((signal) => listRedesignRuns(packId, signal), packId, INTERVAL_MS);
  const [open, setOpen] = useState(false);
  // Relies on the list coming newest first; it is undefined for a pack without runs.
  const latest = data?.[0];
  let status = latest ? stateLabel(latest.status) : "独立指令 · 候选预览 · 人工采用";
  if (error) status = "任务状态暂不可用";
  return (
    <section className="air-pack-bar">
      <div>
        <strong>AI 图片工作室</strong>
        <span className="muted-text">{status}</span>
      </div>
      <BatchImagesButton packId={packId} entry="pack" label="整包 AI 改图" {...(onChanged && { onChanged })} />
      <Button onClick={() => setOpen(true)}>查看候选 / 验收</Button>
      {open && (
        <ReviewDialog
          packId={packId}
          onClose={() => {
            // Candidates may have been adopted in the dialog, so both the status here and the
            // parent's data may be out of date.
            setOpen(false);
            refresh();
            onChanged?.();
          }}
        />
      )}
    </section>
  );
}
