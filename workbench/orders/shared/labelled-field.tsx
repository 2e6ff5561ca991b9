import { DatePicker } from "antd";
import dayjs from "dayjs";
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

interface DayProps {
  label: string;
  /** "YYYY-MM-DD", or empty. */
  value: string;
  disabled?: boolean;
  onChange: (day: string) => void;
}

export function DayInput({ label, value, disabled = false, onChange }: DayProps) {
  return (
    <DatePicker
      aria-label={label}
      placeholder="选择日期"
      value={value ? dayjs(value) : null}
      disabled={disabled}
      onChange={(day) => onChange(day?.format("YYYY-MM-DD") ?? "")}
    />
  );
}
