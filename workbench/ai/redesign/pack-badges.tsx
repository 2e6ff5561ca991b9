/*
 * Shows a product's latest redesign as a link that opens the review of that run. Badges in a long
 * list share requests, because loadProductStatus gathers the products asked for close together.
 */
import { Button } from "antd";
import { useRowDialog } from "../../shared/page/row-dialogs";
import { loadProductStatus } from "./product-status";
import { ReviewDialog } from "./review-dialog";
import { stateLabel } from "./state-labels";
import { useData } from "./use-data";

const INTERVAL_MS = 6_000;

/** The state of a product's latest redesign. */
export function RedesignPackBadges({ productId }: { productId: string }) {
  const { data, error, loading } = useData((signal) => loadProductStatus(productId, signal), productId, INTERVAL_MS);
  const { open, shown } = useRowDialog();
  // Stays blank during the read, so that "not started" is not claimed before an answer is there.
  let badge = <span className="muted-text">{loading ? "" : "AI 新流程未开始"}</span>;
  // Tested before the data: an error hides the link even if a run is at hand.
  if (error) badge = <span className="muted-text">AI 状态暂不可用</span>;
  else if (data) {
    badge = (
      <Button
        type="link"
        size="small"
        className="air-badge"
        onClick={() => open((close) => <ReviewDialog runId={data.id} onClose={close} />)}
      >
        {stateLabel(data.status)}
      </Button>
    );
  }
  return (
    <>
      {badge}
      {shown}
    </>
  );
}
