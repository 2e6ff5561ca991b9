import type { ReactNode } from "react";

/** A caption over its control; the control names itself with the same words. */
export function Field({ caption, className = "", children }: { caption: string; className?: string; children: ReactNode }) {
  return (
    <div className={`order-field ${className}`.trim()}>
      <span aria-hidden="true">{caption}</span>
      {children}
    </div>
  );
}
