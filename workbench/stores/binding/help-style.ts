/** In the script itself: the host runs it as one text, without files beside it. */
export const HELP_STYLE = `
#ai-binding-help {
  position: fixed;
  z-index: 10020;
  inset: 0;
  display: grid;
  place-items: center;
  padding: 20px;
  background: rgba(15, 23, 42, 0.45);
}
#ai-binding-help > section {
  width: 560px;
  max-width: 100%;
  max-height: 90vh;
  overflow: auto;
  padding: 24px;
  border-radius: 12px;
  background: var(--marvik-panel);
  box-shadow: var(--marvik-shadow-raised);
}
#ai-binding-help h2 {
  margin: 0 0 4px;
  font-size: 18px;
}
#ai-binding-help p {
  margin: 0 0 14px;
  color: var(--marvik-muted);
}
#ai-binding-help .ai-binding-help-status {
  padding: 8px 12px;
  border-radius: 8px;
  background: var(--marvik-primary-soft);
  color: var(--marvik-primary-strong);
}
#ai-binding-help .ai-binding-help-status[data-error="true"] {
  background: var(--marvik-warning-soft);
  color: var(--marvik-warning);
}
#ai-binding-help ol {
  display: grid;
  gap: 8px;
  margin: 0 0 16px;
  padding-left: 22px;
}
#ai-binding-help input {
  width: 100%;
  margin-bottom: 16px;
  padding: 7px 11px;
  border: 1px solid var(--marvik-line-strong);
  border-radius: 8px;
  background: var(--marvik-panel-soft);
  color: var(--marvik-ink);
  font: 12px/1.6 var(--marvik-font-code);
}
#ai-binding-help input:focus-visible {
  outline: none;
  box-shadow: var(--marvik-focus);
}
#ai-binding-help footer {
  display: flex;
  justify-content: flex-end;
  gap: 8px;
}`;
