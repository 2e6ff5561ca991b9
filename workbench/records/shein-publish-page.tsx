/*
 * Switches between the local publishing operations and the history of successes, with one button
 * for each view. The chosen view is state of this page, and so is the history, which therefore
 * outlasts the panel that shows it.
 */
import { Button } from "antd";
import { useState } from "react";
import { SuccessHistory } from "./history/success-history";
import { useSuccessHistory } from "./history/use-success-history";
import { LocalOperations } from "./local-operations";
import "./shein-publish-page.css";

const VIEWS = [
  { value: "local", label: "本机发布操作" },
  { value: "history", label: "成功历史（本机与云端）" },
] as const;

export default function SheinPublishPage() {
  const [view, setView] = useState<(typeof VIEWS)[number]["value"]>("local");
  // A hook must run at every render, so the condition goes in as an argument instead of standing
  // around the call.
  const history = useSuccessHistory(view === "history");
  return (
    <div className="publication-history">
      <div className="ph-toolbar ph-heading">
        <h2>发布商品记录</h2>
        {VIEWS.map(({ value, label }) => (
          <Button key={value} type={value === view ? "primary" : "default"} aria-pressed={value === view} onClick={() => setView(value)}>
            {label}
          </Button>
        ))}
      </div>
      {view === "local" ? <LocalOperations /> : <SuccessHistory history={history} />}
    </div>
  );
}
