import { DatePicker, type DatePickerProps, type InputProps } from "antd";
import dayjs from "dayjs";
import { type ComponentProps, createContext, use, useState } from "react";
import { dateTimeProblem, dayProblem, readDateTime, readDay } from "./date-text";
import { type FieldProps, TypedField } from "./typed-fields";

interface Props extends Pick<FieldProps<string>, "disabled" | "placeholder" | "aria-label"> {
  /** Kept as text, which `dayProblem` and `dateTimeProblem` check before it is sent: plain ("2026-01-31", with the time "2026-01-31 18:00:00"), "" without a date, or as typed while it can't be read. */
  value: string;
  onChange: (value: string) => void;
}

/** A day. `limits` tells more than that it can't be read. */
export const DayField = (field: Props & Partial<Pick<DateFieldProps, "limits">>) => (
  <DateField placeholder="选择日期" limits={dayProblem} {...field} plain={readDay} format="YYYY-MM-DD" />
);

/** A day with its time. `timeOfDay` is what a day alone stands for. */
export const DateTimeField = ({ timeOfDay = "00:00:00", ...field }: Props & { timeOfDay?: string }) => (
  <DateField
    placeholder="选择日期和时间"
    {...field}
    limits={dateTimeProblem}
    plain={(text) => readDateTime(text, timeOfDay)}
    format="YYYY-MM-DD HH:mm:ss"
    showTime={{ defaultOpenValue: dayjs(`2000-01-01 ${timeOfDay}`) }}
  />
);

interface DateFieldProps extends Props, Pick<DatePickerProps, "showTime"> {
  limits: (text: string) => string | undefined;
  plain: (text: string) => string | undefined;
  format: string;
}

const DateField = ({ value, onChange, plain, format, showTime, ...field }: DateFieldProps) => (
  <TypedField
    {...field}
    value={value}
    onChange={onChange}
    plain={plain}
    read={(text) => plain(text) ?? text.trim()}
    write={(text) => text ?? ""}
    control={(typed) => <Calendar typed={typed} value={plain(value)} onChange={onChange} format={format} showTime={showTime} />}
  />
);

interface CalendarProps extends Pick<DateFieldProps, "onChange" | "format" | "showTime"> {
  typed: InputProps;
  value: string | undefined;
}

function Calendar({ typed, value, onChange, format, showTime }: CalendarProps) {
  const [open, setOpen] = useState(false);
  const { placeholder, disabled, status, onPressEnter } = typed;
  const finish: InputProps["onPressEnter"] = (event) => {
    setOpen(false);
    onPressEnter?.(event);
  };
  return (
    <Typed value={{ ...typed, onPressEnter: finish }}>
      <DatePicker
        {...{ placeholder, disabled, status, format, showTime, open }}
        aria-label={typed["aria-label"]}
        aria-invalid={typed["aria-invalid"]}
        aria-describedby={typed["aria-describedby"]}
        components={PARTS}
        value={value ? dayjs(value) : null}
        // Each choice counts at once, also of an hour, so that the text always says what will be sent.
        onCalendarChange={(chosen) => onChange(dayjs.isDayjs(chosen) ? chosen.format(format) : "")}
        onOpenChange={setOpen}
        showNow={false}
        needConfirm={false}
        previewValue={false}
        // Beside the element that fills the screen nothing is shown.
        getPopupContainer={() => (document.fullscreenElement as HTMLElement | null) ?? document.body}
        // The key that leaves the text leads to the next field.
        allowClear={{ tabIndex: -1 }}
      />
    </Typed>
  );
}

const Typed = createContext<InputProps>({});

/** The kit's own text reads along while one types: "2027/1/15" would end at "2027-01-01". */
function TypedText(kit: ComponentProps<"input">) {
  const { value, onChange, onBlur, onPressEnter } = use(Typed);
  return (
    <input
      {...kit}
      value={String(value)}
      onChange={onChange}
      onBlur={(event) => {
        onBlur?.(event);
        kit.onBlur?.(event);
      }}
      onKeyDown={(event) => (event.key === "Enter" ? onPressEnter?.(event) : kit.onKeyDown?.(event))}
    />
  );
}

const PARTS = { input: TypedText };
