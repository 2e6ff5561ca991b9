/*
 * Renders the small read-only pieces of an order: a labelled value and a coloured status.
 */
import type { ReactNode } from "react";
import { statusTone } from "./order-records";
import "./order-fact.css";

export function Fact({ label, value }: { label: string; value: ReactNode }) {
  // A value of 0 is shown as 0; empty text, null and undefined become a dash.
  return (
    <div className="order-fact">
      <span>{label}</span>
      <b>{value || value === 0 ? value : "—"}</b>
    </div>
  );
}

export function StatusBadge({ code, label }: { code: string; label: string }) {
  return <span className={`order-status is-${statusTone(code) ?? "neutral"}`}>{label}</span>;
}
