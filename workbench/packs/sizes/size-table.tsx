/*
 * Wraps rows supplied by the caller in a headed table inside a labelled region that takes keyboard
 * focus.
 */
import type { ReactNode } from "react";

interface Props {
  heads: readonly string[];
  /** Its rows. */
  children: ReactNode;
  className?: string;
  /**
   * Without it, the heads serve as the accessible name, as in 颜色、尺码.
   */
  label?: string;
}

export function SizeTable({ heads, children, className = "", label }: Props) {
  return (
    <div className={`psr-table ${className}`.trim()} tabIndex={0} role="region" aria-label={label ?? heads.join("、")}>
      <table>
        <thead>
          <tr>
            {heads.map((head) => (
              <th key={head}>{head}</th>
            ))}
          </tr>
        </thead>
        <tbody>{children}</tbody>
      </table>
    </div>
  );
}
