/*
 * Shows the size of the selection and the buttons for choosing orders and acting on them as a
 * batch, leaving the work and the limits to the parent's callbacks.
 */
import { Button } from "antd";

interface Props {
  selected: number;
  loading: boolean;
  locked: boolean;
  busy: boolean;
  onSelectAll: () => void;
  onSelectLow: () => void;
  onClear: () => void;
  onRequote: () => void;
  onReject: () => void;
  onAccept: () => void;
}

/** What is done with the selected orders. */
export function NegotiationToolbar({ selected, loading, locked, busy, ...actions }: Props) {
  // Holds back the three batch actions while the list loads, while the page is locked, or with
  // nothing selected. Clearing doesn't wait for loading, and selecting needs no selection yet. The
  // busy flag changes just the caption of the accept button, so blocking clicks is up to the other
  // flags.
  const isHeld = loading || locked || selected === 0;
  return (
    <div className="negotiation-batch">
      <span>
        已选 <b>{selected}</b> 单 · 每批最多 20 单
      </span>
      <Button disabled={loading || locked} onClick={actions.onSelectAll}>
        全选本页可处理单
      </Button>
      <Button disabled={locked || selected === 0} onClick={actions.onClear}>
        清空选择
      </Button>
      <Button disabled={loading || locked} onClick={actions.onSelectLow}>
        选择建议价低于采购价
      </Button>
      <span className="negotiation-batch-writes">
        <Button type="primary" disabled={isHeld} onClick={actions.onRequote}>
          批量重报价（{selected}）
        </Button>
        <Button danger disabled={isHeld} onClick={actions.onReject}>
          批量拒绝·放弃上新（{selected}）
        </Button>
        <Button type="primary" disabled={isHeld} onClick={actions.onAccept}>
          {busy ? "正在核对…" : `批量同意（${selected}）`}
        </Button>
      </span>
    </div>
  );
}
