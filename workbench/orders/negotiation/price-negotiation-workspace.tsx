/*
 * Shows two kinds of price negotiation under one tab strip and keeps just the chosen tab as its
 * own state. The pending panel stays mounted while hidden; the sample panel is mounted anew on
 * each visit and loses its state when left.
 */
import { useState } from "react";
import { PendingNegotiationPage } from "./negotiation-pending-page";
import { SampleNegotiationPage } from "./samples/sample-negotiation-ui";
import "../shared/orders.css";
import "./price-negotiation.css";

/**
 * Tab is derived from these keys, so a new entry gets its button by itself, but its panel has to
 * be added below.
 */
const TABS = { pending: "新品议价", sample: "核样议价 · 读取核对" };
type Tab = keyof typeof TABS;

export function PriceNegotiationPage() {
  const [tab, setTab] = useState<Tab>("pending");
  return (
    <>
      <div className="underlined-tabs" role="tablist" aria-label="议价类型">
        {(Object.keys(TABS) as Tab[]).map((key) => (
          <button key={key} type="button" role="tab" aria-selected={key === tab} onClick={() => setTab(key)}>
            {TABS[key]}
          </button>
        ))}
      </div>
      {/* Only hidden: its selection, plans and records outlive a look at the other tab. */}
      <div role="tabpanel" aria-label={TABS.pending} hidden={tab !== "pending"}>
        <PendingNegotiationPage />
      </div>
      {tab === "sample" && (
        <div role="tabpanel" aria-label={TABS.sample}>
          <SampleNegotiationPage />
        </div>
      )}
    </>
  );
}

export default PriceNegotiationPage;
