/*
 * Shows the step-by-step guide in a dialog, with a button that opens it at will. It opens by
 * itself for an account that hasn't seen it. Every step change and every closing goes through
 * remember, which updates the component, the in-memory map and the browser's storage together. On
 * mount the map is asked before the storage, so a failed save can't bring the guide back while the
 * page lives.
 */
import { Button, Modal } from "antd";
import { useRef, useState } from "react";
import { GUIDE_FAQ, GUIDE_STEPS } from "./guide-content";
import { readGuideProgress, saveGuideProgress, type GuideProgress } from "./guide-progress";
import "./first-use-guide.css";

/** Keeps the guide closed for the page's lifetime even where nothing can be stored. */
const sessionProgress = new Map<string, GuideProgress>();

/**
 * Where the browser blocks storage, even reading window.localStorage can throw, so the access
 * itself is guarded. Undefined is then handled by the progress functions as nothing stored.
 */
function pageStorage(): Storage | undefined {
  try {
    return window.localStorage;
  } catch {
    return undefined;
  }
}

/** Mounted afresh for each account. */
export function FirstUseGuide({ accountId = "" }: { accountId?: string }) {
  // The initialiser runs once per mount. A changed accountId would keep the old account's
  // progress, hence the need to mount the component anew.
  const [progress, setProgress] = useState(
    () => sessionProgress.get(accountId) ?? readGuideProgress(pageStorage(), accountId, GUIDE_STEPS.length),
  );
  // Without an account the guide never opens by itself, but the button still works.
  const [open, setOpen] = useState(Boolean(accountId) && !progress.seen);
  const [notSaved, setNotSaved] = useState(false);
  const panel = useRef<HTMLDivElement>(null);
  const { step } = progress;
  // Falls back to the first section, so that a step outside the list still has something to show.
  const section = GUIDE_STEPS[step] ?? GUIDE_STEPS[0]!;
  const isLast = step === GUIDE_STEPS.length - 1;

  // The modal's body scrolls, not the panel, so the body is looked up from the panel. Until the
  // dialog has first been drawn the ref is null and nothing happens. The dialog also calls this
  // once it has opened, when its content is there.
  const scrollToTop = () => panel.current?.closest(".ant-modal-body")?.scrollTo({ top: 0 });

  // Any step change or closing counts as having seen the guide, even 稍后再看. The change is laid over
  // the present progress, so completed stays true when an earlier step is opened again.
  const remember = (change: Partial<GuideProgress> = {}) => {
    const next = { ...progress, ...change, seen: true };
    setProgress(next);
    // Kept in memory before the save and whatever its outcome; this is what holds the guide closed
    // when storage fails.
    if (accountId) sessionProgress.set(accountId, next);
    // Saving also answers false without an account, where nothing is meant to be kept, so the
    // warning needs both a failed save and an account.
    setNotSaved(!saveGuideProgress(pageStorage(), accountId, next) && Boolean(accountId));
  };

  // Does no range check of its own: the back button is disabled at step 0, and the last step
  // offers 完成引导 in place of 下一步.
  const showStep = (next: number) => {
    remember({ step: next });
    scrollToTop();
  };

  // Called without a change it keeps the current step, so reopening continues there; the finish
  // button passes completed.
  const close = (change?: Partial<GuideProgress>) => {
    remember(change);
    setOpen(false);
  };

  return (
    <>
      <button
        type="button"
        className="first-use-guide-entry"
        aria-label="打开Corvel ERP使用说明"
        onClick={() => setOpen(true)}
      >
        <i aria-hidden="true">?</i> 使用说明
      </button>
      <Modal
        className="first-use-guide-modal"
        title="Corvel ERP · 使用说明"
        open={open}
        width={900}
        centered
        mask={{ closable: false }}
        onCancel={() => close()}
        afterOpenChange={(visible) => visible && scrollToTop()}
        footer={
          <div className="guide-footer">
            <Button onClick={() => close()}>稍后再看</Button>
            <span>
              阅读步骤 {step + 1} / {GUIDE_STEPS.length}
            </span>
            <Button disabled={step === 0} onClick={() => showStep(step - 1)}>
              上一步
            </Button>
            {isLast ? (
              <Button key="finish" type="primary" onClick={() => close({ completed: true })}>
                完成引导
              </Button>
            ) : (
              <Button key="next" type="primary" onClick={() => showStep(step + 1)}>
                下一步
              </Button>
            )}
          </div>
        }
      >
        <p className="muted-text">按顺序了解主要功能，也可以直接选择需要查看的步骤。</p>
        <div className="guide-layout" ref={panel}>
          <nav aria-label="使用说明步骤">
            {GUIDE_STEPS.map(({ id, label }, index) => (
              <button
                key={id}
                type="button"
                aria-current={index === step ? "step" : undefined}
                onClick={() => showStep(index)}
              >
                <b>{index + 1}</b>
                {label}
              </button>
            ))}
          </nav>
          <section aria-label={section.label}>
            <small>从采集到订单</small>
            <h3>{section.title}</h3>
            <p>{section.intro}</p>
            <ol>
              {section.steps.map(([title, description]) => (
                <li key={title}>
                  <strong>{title}</strong>
                  <span>{description}</span>
                </li>
              ))}
            </ol>
            <p className="guide-tip">{section.tip}</p>
            <div className="guide-actions">
              {section.actions.map(({ label, route }) => (
                <Button
                  key={label}
                  onClick={() => {
                    // Closing comes first, so the progress is stored and the dialog no longer
                    // covers the screen that the new hash leads to.
                    close();
                    window.location.hash = route;
                  }}
                >
                  {label} ↗
                </Button>
              ))}
            </div>
            {isLast && (
              <div className="guide-faq">
                <h4>常见问题</h4>
                {GUIDE_FAQ.map(([question, answer]) => (
                  <details key={question}>
                    <summary>{question}</summary>
                    <p>{answer}</p>
                  </details>
                ))}
              </div>
            )}
          </section>
        </div>
        <p className="muted-text">可以随时跳过；以后从“个人中心 → 使用说明”重新打开。</p>
        {notSaved && <p role="status">本机未能保存阅读进度，下次启动可能再次提示。</p>}
      </Modal>
    </>
  );
}
