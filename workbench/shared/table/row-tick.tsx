import type { ChangeEvent, InputHTMLAttributes, ReactElement, ReactNode } from "react";
import "./table-cells.css";

/**
 * `renderCell` of a table's row selection: a plain tick box in the look of the kit's, at a fraction of its cost.
 * It takes the kit's own handler, so a range is still ticked with the shift key.
 */
export function renderRowTick(checked: boolean, _row: unknown, _index: number, kitBox: ReactNode) {
  const { disabled, onChange, "aria-label": label } = (kitBox as ReactElement<InputHTMLAttributes<HTMLInputElement>>).props;
  return (
    <input
      type="checkbox"
      className="row-tick"
      aria-label={label}
      disabled={disabled}
      checked={checked}
      onChange={(event: ChangeEvent<HTMLInputElement>) => onChange?.(event)}
    />
  );
}
