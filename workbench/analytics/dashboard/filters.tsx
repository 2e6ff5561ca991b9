/*
 * Renders the controls that narrow the dashboard by date range, market and store. Applied values
 * live with the parent: each change sends a complete filter object through `onFilters`, and the
 * chosen preset goes separately through `onPreset`. Only the custom range has local state, a draft
 * in `CustomDates` that reaches the parent once it passes `validDates`.
 */
import { useState, type FormEvent } from "react";
import type { DashboardFilters, DashboardSnapshot } from "../../../contracts/core/analytics";
import { DayField } from "../../shared/fields/date-fields";
import { validDates, type DatePreset } from "../analytics-dashboard-model";
import { Choice } from "./panel";

interface Props {
  /** As applied; the dates of a preset follow the day. */
  filters: DashboardFilters;
  /**
   * Receives the full filters, not just the changed field, so callers here spread the current ones
   * first.
   */
  onFilters: (filters: DashboardFilters) => void;
  preset: DatePreset;
  onPreset: (preset: DatePreset) => void;
  options: DashboardSnapshot["options"] | undefined;
  disabled: boolean;
}

/**
 * `as const` keeps the values as literals, which lets `Choice` hand a valid `DatePreset` to
 * `choosePreset`.
 */
const PRESETS = [["today", "今日"], ["7d", "近7天"], ["30d", "近30天"], ["custom", "自定义"]] as const;

export function Filters({ filters, onFilters, preset, onPreset, options, disabled }: Props) {
  const { start_date, end_date, market, store_key } = filters;
  // An empty market keeps all stores, and without options the list is empty. Because the list
  // shrinks with the market, choosing another market also resets `store_key` to ""; otherwise a
  // store outside the new list could stay selected.
  const stores = options?.stores.filter(({ markets }) => !market || markets.includes(market)) ?? [];

  // Both calls are made for every preset, so the filters on screen are handed over even when the
  // choice is not "custom".
  const choosePreset = (chosen: DatePreset) => {
    onFilters(filters); // A range of one's own begins with the one on screen.
    onPreset(chosen);
  };

  // The key on `CustomDates` is built from both applied dates. A new range therefore discards the
  // draft and any error, while a change of market or store leaves an unfinished draft alone.
  return (
    <div className="dash-filters">
      <Choice label="统计日期范围" options={PRESETS} value={preset} disabled={disabled} onChoose={choosePreset} />
      <label className="dash-select">
        站点
        <select
          aria-label="经营站点"
          value={market}
          disabled={disabled}
          onChange={(event) => onFilters({ ...filters, market: event.target.value, store_key: "" })}
        >
          <option value="">全部站点</option>
          {options?.markets.map(({ code, name }) => <option key={code} value={code}>{name} · {code || "未返回"}</option>)}
        </select>
      </label>
      <label className="dash-select">
        店铺
        <select
          aria-label="经营店铺"
          value={store_key}
          disabled={disabled}
          onChange={(event) => onFilters({ ...filters, store_key: event.target.value })}
        >
          <option value="">全部店铺</option>
          {stores.map(({ key, name, historical }) => <option key={key} value={key}>{name}{historical ? "（历史）" : ""}</option>)}
        </select>
      </label>
      {preset === "custom" && (
        <CustomDates
          key={`${start_date}/${end_date}`}
          applied={{ start_date, end_date }}
          onApply={(dates) => onFilters({ ...filters, ...dates })}
        />
      )}
    </div>
  );
}

/**
 * Leaves out market and store, so applying dates merges over the filters without touching those
 * two.
 */
type Dates = Pick<DashboardFilters, "start_date" | "end_date">;

/** Begins anew with every applied range. */
function CustomDates({ applied, onApply }: { applied: Dates; onApply: (dates: Dates) => void }) {
  // The applied range is only the initial value; later changes arrive through the remount that the
  // key causes.
  const [dates, setDates] = useState(applied);
  const [error, setError] = useState("");

  const apply = (event: FormEvent) => {
    // Keeps the browser from submitting the form itself and loading the page anew.
    event.preventDefault();
    const problem = validDates(dates);
    // Set on success too, since the empty string clears the message of an earlier attempt.
    setError(problem);
    if (!problem) onApply(dates);
  };

  return (
    <form className="dash-dates" noValidate onSubmit={apply}>
      <label>
        开始日期
        <DayField value={dates.start_date} onChange={(start_date) => setDates({ ...dates, start_date })} />
      </label>
      <span>至</span>
      <label>
        结束日期
        <DayField value={dates.end_date} onChange={(end_date) => setDates({ ...dates, end_date })} />
      </label>
      <button type="submit" className="dash-button">应用日期</button>
      {error ? <span role="alert">{error}</span> : <small>最多 366 天</small>}
    </form>
  );
}
