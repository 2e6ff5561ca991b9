import { Select } from "antd";
import type { RedesignTarget } from "../../../contracts/core/redesign";

interface Props {
  caption: string;
  target: RedesignTarget;
  /** Empty: the original that the Core proposes. */
  chosenId: string | undefined;
  disabled: boolean;
  onChoose: (assetId: string) => void;
}

/** The collected original of the same colour that an image starts from. */
export function SourceSelect({ caption, target, chosenId, disabled, onChoose }: Props) {
  return (
    <div className="air-field">
      <span className="air-field-label">{caption}</span>
      <Select
        aria-label={caption}
        disabled={disabled}
        value={chosenId || target.selected_source_asset_id || null}
        options={target.sources.map((source, index) => ({ value: source.asset_id, label: source.label || `采集原图 ${index + 1}` }))}
        onChange={(assetId: string) => onChoose(assetId)}
      />
    </div>
  );
}
