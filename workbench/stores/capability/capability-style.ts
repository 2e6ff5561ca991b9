/** In the script itself, which stands in the page without files beside it. */
export const CAPABILITY_STYLE = `
#ai-store-capability-dialog {
  position: fixed;
  z-index: 10050;
  inset: 0;
  display: grid;
  place-items: center;
  background: rgba(15, 23, 42, 0.45);
  backdrop-filter: blur(2px);
}
.ai-cap-panel {
  width: min(1120px, calc(100vw - 64px));
  max-height: calc(100vh - 64px);
  overflow: auto;
  border-radius: 12px;
  background: var(--marvik-panel);
  box-shadow: var(--marvik-shadow-raised);
  scrollbar-width: thin;
}
.ai-cap-header {
  position: sticky;
  z-index: 1;
  top: 0;
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 8px;
  padding: 16px 20px;
  border-bottom: 1px solid var(--marvik-line);
  background: var(--marvik-panel);
}
.ai-cap-title {
  margin: 0 auto 0 0;
  font-size: 17px;
}
.ai-cap-header > select {
  min-width: 160px;
  max-width: 360px;
  height: 34px;
  padding: 0 8px;
  border: 1px solid var(--marvik-line-strong);
  border-radius: 8px;
  background: var(--marvik-panel);
  color: var(--marvik-ink);
  font: inherit;
  cursor: pointer;
}
.ai-cap-header > select:disabled {
  opacity: 0.5;
  cursor: not-allowed;
}
.ai-cap-body {
  display: grid;
  gap: 12px;
  min-height: 180px;
  padding: 20px;
  align-content: start;
}
.ai-cap-summary,
.ai-cap-grid {
  display: grid;
  grid-template-columns: repeat(3, minmax(0, 1fr));
  gap: 12px;
}
.ai-cap-card {
  display: grid;
  gap: 4px;
  padding: 12px 14px;
  border-radius: 8px;
  background: var(--marvik-panel-soft);
}
.ai-cap-card > strong {
  font-size: 16px;
}
.ai-cap-card > small,
.ai-cap-reason {
  color: var(--marvik-muted);
  font-size: 12px;
}
.ai-cap-section > h3 {
  margin: 12px 0 10px;
  font-size: 15px;
}
.ai-cap-feature {
  padding: 12px 14px;
  border: 1px solid var(--marvik-line);
  border-radius: 8px;
}
.ai-cap-feature-head {
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 6px;
}
.ai-cap-feature-head > strong {
  margin-right: auto;
}
.ai-cap-feature > p {
  margin: 6px 0 0;
}
.ai-cap-tag {
  padding: 1px 7px;
  border-radius: 6px;
  background: var(--marvik-page);
  color: var(--marvik-ink-soft);
  font-size: 12px;
}
.ai-cap-tag.available,
.ai-cap-tag.succeeded {
  background: var(--marvik-success-soft);
  color: var(--marvik-success);
}
.ai-cap-tag.blocked,
.ai-cap-tag.failed {
  background: var(--marvik-danger-soft);
  color: var(--marvik-danger);
}
.ai-cap-tag.pending,
.ai-cap-tag.limited {
  background: var(--marvik-warning-soft);
  color: var(--marvik-warning);
}
.ai-cap-loading,
.ai-cap-error {
  margin: 48px 0;
  color: var(--marvik-muted);
  text-align: center;
}
.ai-cap-error {
  color: var(--marvik-danger);
}
@media (max-width: 1000px) {
  .ai-cap-summary,
  .ai-cap-grid {
    grid-template-columns: repeat(2, minmax(0, 1fr));
  }
}`;
