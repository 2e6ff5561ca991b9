/*
 * Shows the detail of one selected figure or row as a modal dialog over the dashboard. The content
 * is worked out anew on each render by `detailContent`, so nothing from the snapshot is stored
 * here. Two effects handle the keyboard: one keeps the latest `onClose` within reach, the other
 * takes the focus on opening, listens for Tab and Escape, and gives the focus back on closing.
 */
import { useEffect, useRef } from "react";
import type { DashboardCurrencyRow, DashboardSnapshot } from "../../../contracts/core/analytics";
import { keepFocusInside } from "../../shared/document/keep-focus-inside";
import { moneyText } from "../analytics-dashboard-model";
import { detailContent, type DashboardDetail, type DetailContent } from "./detail-content";
import { yuan } from "./display-text";
import { Icon } from "./icon";
import { Money, MoneyBadge } from "./money";

interface Props {
  selection: DashboardDetail;
  snapshot: DashboardSnapshot;
  onClose: () => void;
}

/** Stands inside the dashboard, not in the kit's own layer: in full screen only the dashboard is visible. */
export function DetailDialog({ selection, snapshot, onClose }: Props) {
  const dialog = useRef<HTMLDivElement>(null);
  const closeButton = useRef<HTMLButtonElement>(null);
  // Lets the key listener, which is added once, call the current `onClose` and not the one from
  // the first render.
  const close = useRef(onClose);
  // Has no dependency list on purpose of the ref: it must run after every render to keep the ref
  // up to date.
  useEffect(() => {
    close.current = onClose;
  });

  useEffect(() => {
    // Must be read before the next line moves the focus, or the close button itself would be
    // remembered.
    const before = document.activeElement;
    closeButton.current?.focus();
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === "Tab" && dialog.current) keepFocusInside(dialog.current, event);
      if (event.key !== "Escape") return;
      event.preventDefault();
      close.current();
    };
    document.addEventListener("keydown", onKeyDown);
    return () => {
      document.removeEventListener("keydown", onKeyDown);
      // The element that had the focus may have been removed by a refresh meanwhile, so it is
      // focused only while still in the document.
      if (before instanceof HTMLElement && before.isConnected) before.focus();
    };
  }, []);

  // The defaults let the length checks below work for contents that leave these parts out.
  const { title, text, values = [], list = [], currencies = [], note } = detailContent(selection, snapshot);
  const { start_date, end_date } = snapshot.filters;
  // A click closes only if it lands on the backdrop itself; clicks within the dialog bubble up
  // here with another target.
  return (
    <div className="dash-backdrop" onClick={(event) => event.target === event.currentTarget && onClose()}>
      <div ref={dialog} className="dash-dialog" role="dialog" aria-modal="true" aria-labelledby="dash-dialog-title">
        <header>
          <h3 id="dash-dialog-title">{title}</h3>
          <button ref={closeButton} type="button" className="dash-icon-button" aria-label="关闭详情" onClick={onClose}>
            <Icon name="close" />
          </button>
        </header>
        {text && <p>{text}</p>}
        {values.length > 0 && (
          <dl className="dash-values">
            {values.map(([caption, value]) => (
              <div key={caption}>
                <dt>{caption}</dt>
                <dd>{typeof value === "string" ? value : <><Money amount={value} /> <MoneyBadge amount={value} /></>}</dd>
              </div>
            ))}
          </dl>
        )}
        {list.length > 0 && <ul>{list.map((entry) => <li key={entry}>{entry}</li>)}</ul>}
        {currencies.length > 0 && <CurrencyTable rows={currencies} />}
        {note && <p className="dash-dialog-note">{note}</p>}
        <footer>{start_date} 至 {end_date} · CNY · 本机已同步数据</footer>
      </div>
    </div>
  );
}

/**
 * Rows are keyed by currency, so each currency should occur once. A row without a converted amount
 * stays listed and is marked as not counted.
 */
const CurrencyTable = ({ rows }: { rows: NonNullable<DetailContent["currencies"]> }) => (
  <ul className="dash-currencies">
    {rows.map((row) => (
      <li key={row.currency}>
        <span><b>{row.currency || "币种待核对"}</b> {moneyText(row.amount)}</span>
        <span>{rateText(row)}</span>
        <span>{row.cny ? yuan(row.cny) : "未计入"}</span>
      </li>
    ))}
  </ul>
);

/**
 * Currency USD with rate 7.2 reads "1 USD = ¥7.2".
 */
const rateText = ({ currency, rate }: DashboardCurrencyRow) => (rate ? `1 ${currency} = ¥${rate}` : "人民币汇率待配置");
