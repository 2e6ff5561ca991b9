import type { ButtonHTMLAttributes } from "react";
import "./table-cells.css";

interface Props extends ButtonHTMLAttributes<HTMLButtonElement> {
  look?: "default" | "primary" | "danger";
}

/** The look of the kit's small button at a fraction of its cost, for tables of many rows. */
export function RowButton({ look = "default", className = "", ...button }: Props) {
  return <button type="button" {...button} className={`row-button is-${look} ${className}`.trim()} />;
}
