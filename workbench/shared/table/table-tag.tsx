import type { ReactNode } from "react";
import "./table-cells.css";

/** Named as the presets of the kit. */
export type TagColor =
  | "default" | "green" | "orange" | "red" | "blue" | "processing" | "purple" | "cyan" | "geekblue" | "gold" | "magenta";

/**
 * The look of the kit's tag at a fraction of its cost, for tables of many rows.
 * Made anew for each text: the page's look puts a mark into a success, which must not stay in what follows it.
 */
export function TableTag({ color = "default", children }: { color?: TagColor; children: ReactNode }) {
  return (
    <span key={typeof children === "string" ? children : ""} className={`ant-tag table-tag is-${color}`}>
      {children}
    </span>
  );
}
