/**
 * The host's own menu actions, as a bar that the Alt key shows and hides. The page cannot reach into it. The bar takes
 * no focus: whoever writes goes on writing, and no dialog loses it.
 */
export function showMenuOnAlt(labels: readonly string[], choose: (index: number) => void): void {
  const host = document.createElement("div");
  const bar = host.attachShadow({ mode: "closed" });
  const style = document.createElement("style");
  style.textContent = `
    nav { position: fixed; inset: 0 0 auto; z-index: 2147483647; display: flex; gap: 4px; padding: 4px 8px;
      background: #fff; border-bottom: 1px solid #cfd5e0; font: 13px/1.6 system-ui, sans-serif }
    button { font: inherit; border: 0; border-radius: 4px; padding: 2px 10px; background: none; color: #1f2430 }
    button:hover { background: #e8efff }`;
  const menu = document.createElement("nav");
  menu.append(
    ...labels.map((label, index) => {
      const button = document.createElement("button");
      button.textContent = label;
      button.addEventListener("click", (event) => {
        host.remove();
        if (event.isTrusted) choose(index);
      });
      return button;
    }),
  );
  bar.append(style, menu);

  menu.addEventListener("mousedown", (event) => event.preventDefault());

  // Alt alone, not as a part of a longer key combination.
  let isAltAlone = false;
  const keyDown = (event: KeyboardEvent): void => {
    isAltAlone = event.key === "Alt" && !event.repeat;
    if (event.key !== "Escape" || !host.isConnected) return;
    host.remove();
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  addEventListener("keydown", keyDown, { capture: true });
  addEventListener("keyup", (event) => {
    if (event.key !== "Alt" || !isAltAlone) return;
    event.preventDefault();
    if (host.isConnected) return host.remove();
    document.body.append(host);
  });
  addEventListener("pointerdown", (event) => event.target !== host && host.remove());
}
