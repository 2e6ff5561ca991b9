// @vitest-environment jsdom
import "../../test-page";
import { fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { expect, it } from "vitest";
import { DateTimeField, DayField } from "./date-fields";
import { readDateTime } from "./date-text";

// The time of day passed in is 23:59:59, so only the text without a time, "20261201", ends with
// it. "24:00" is refused because it means midnight of the next day, which no longer matches the
// text when written back.
it.each([
  ["2027/1/5 9:05", "2027-01-05 09:05:00"],
  ["2026-12-01 10：30", "2026-12-01 10:30:00"],
  ["２０２６．１２．１　８：００：０５", "2026-12-01 08:00:05"],
  ["2026年12月1日10:30", "2026-12-01 10:30:00"],
  ["20261201", "2026-12-01 23:59:59"],
  ["2026-02-30", undefined],
  ["2026-12-01 24:00", undefined],
  ["2026115", undefined],
  ["12/1", undefined],
])("reads %j", (text, plain) => expect(readDateTime(text, "23:59:59")).toBe(plain));

it("takes a date as typed, and says what it can't read instead of keeping the one before", () => {
  // Gathers the state at each render, so the last entry is what the parent holds now.
  const given: unknown[] = [];
  function Fields() {
    const [day, setDay] = useState("2026-05-01");
    const [time, setTime] = useState("2026-05-01 10:00:00");
    given.push([day, time]);
    return (
      <>
        <DayField aria-label="day" value={day} onChange={setDay} />
        <DateTimeField aria-label="time" value={time} onChange={setTime} />
      </>
    );
  }
  render(<Fields />);
  const type = (name: string, ...texts: string[]) => {
    const field = screen.getByLabelText<HTMLInputElement>(name);
    fireEvent.focus(field);
    // Each text replaces the whole content and must stand untouched until the field is left.
    // "2027/1/1" already reads as a date, and rewriting it at once would keep "2027/1/15" from
    // being typed.
    for (const value of texts) {
      fireEvent.change(field, { target: { value } });
      expect(field.value).toBe(value);
    }
    fireEvent.blur(field);
    return field.value;
  };
  expect(type("day", "2027/1/1", "2027/1/15")).toBe("2027-01-15");
  // Unreadable text goes to the parent as typed, in place of the earlier time, so that the check
  // can refuse it.
  expect(type("time", "明天")).toBe("明天");
  expect([given.at(-1), screen.getByRole("alert").textContent]).toEqual([["2027-01-15", "明天"], "请填日期和时间，如 2026-12-01 10:30"]);
  expect(type("time", "2027/1/5 9：05")).toBe("2027-01-05 09:05:00");
  expect([given.at(-1), screen.queryByRole("alert")]).toEqual([["2027-01-15", "2027-01-05 09:05:00"], null]);
});
