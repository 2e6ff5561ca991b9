import { DatePicker } from "antd";
import dayjs from "dayjs";

const FORMAT = "YYYY-MM-DD HH:mm:ss";

interface Props {
  /** As the platform writes it, "2026-01-31 18:00:00"; "" without one. */
  value: string;
  onChange: (value: string) => void;
  disabled?: boolean;
  "aria-label"?: string;
}

/** A moment that is sent as text. It can also be typed, without the seconds. */
export const DateTimeField = ({ value, onChange, ...field }: Props) => (
  <DatePicker
    {...field}
    format={[FORMAT, "YYYY-MM-DD HH:mm"]}
    showTime
    showNow={false}
    needConfirm={false}
    placeholder="选择日期和时间"
    value={value ? dayjs(value) : null}
    onChange={(time) => onChange(time?.format(FORMAT) ?? "")}
  />
);
