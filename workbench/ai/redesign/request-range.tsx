/*
 * Lets packs and image places be picked and hands each change to selectRange. The choices on offer
 * are derived from the targets, the ticks from the request's range, so no state is held here.
 */
import { Button, Checkbox, Radio } from "antd";
import { slotChoices } from "../batch-image-selection";
import { packIdsOf } from "./request-selection";
import type { RedesignRequest } from "./use-redesign-request";

/** Which packs, and which of their places. */
export function RequestRange({ request, packId }: { request: RedesignRequest; packId: string | undefined }) {
  // Calls to selectRange name just the field that changes: { packIds: [] } empties the packs and
  // says nothing of the mode or the slots.
  const { targets, range, selectRange } = request;
  // Loading locks the controls too, because the pack list and the button that selects every pack
  // are built from the targets at hand.
  const disabled = request.busy || request.loading;
  // One id for each pack, in the order of first appearance. A change of ticks filters this list,
  // so the order of clicking doesn't matter: with P and Q listed, ticking Q and then P still gives
  // [P, Q].
  const packIds = packIdsOf(targets);
  // Takes the caption from the first target of the pack only. An empty pack title falls through to
  // the product title as well, because || skips empty strings.
  const captionOf = (id: string) => {
    const target = targets.find((one) => one.pack_id === id);
    return target?.pack_title || target?.product_title || "素材包";
  };
  return (
    <section className="air-section">
      <div className="air-section-head">
        <h4>1. 选择采集素材包</h4>
        <span className="muted-text">{`已选 ${range.packIds.length} 个`}</span>
        <Button size="small" disabled={disabled} onClick={() => selectRange({ packIds })}>全选素材包</Button>
        <Button size="small" disabled={disabled} onClick={() => selectRange({ packIds: [] })}>清空素材包</Button>
      </div>
      <Checkbox.Group
        className="air-packs"
        disabled={disabled}
        value={[...range.packIds]}
        onChange={(chosen) => selectRange({ packIds: packIds.filter((id) => chosen.includes(id)) })}
      >
        {packIds.map((id) => (
          <Checkbox key={id} value={id} className="air-choice">
            <strong title={captionOf(id)}>{captionOf(id)}</strong>
            <span>{packId ? "当前素材包" : "该商品最近更新的素材包"}</span>
          </Checkbox>
        ))}
      </Checkbox.Group>

      <h4>2. 选择图片范围</h4>
      <Radio.Group
        aria-label="图片范围"
        className="air-modes"
        disabled={disabled}
        value={range.mode}
        onChange={(event) => selectRange({ mode: event.target.value as "all" | "slots" })}
      >
        <Radio value="all" className="air-choice">
          <strong>全部商品图</strong>
          <span>主图、细节图与后续图位</span>
        </Radio>
        <Radio value="slots" className="air-choice">
          <strong>指定商品图位</strong>
          <span>只处理勾选的图位</span>
        </Radio>
      </Radio.Group>
      {range.mode === "slots" && (
        <Checkbox.Group
          disabled={disabled}
          value={[...range.slotKeys]}
          options={slotChoices(targets).map(({ key, label }) => ({ value: key, label }))}
          onChange={(slotKeys) => selectRange({ slotKeys })}
        />
      )}
      <p className="air-hint">按所选图位统一勾选每个素材包、每个款色；缺少的图位会跳过，也可在下方逐张取消。</p>
    </section>
  );
}
