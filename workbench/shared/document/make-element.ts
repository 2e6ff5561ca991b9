/** An element with its class or properties, and its content, for the parts of the page that stand outside its components. Texts stay texts, and one that is missing stays empty. */
export function makeElement<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  look: string | Partial<HTMLElementTagNameMap[Tag]> = "",
  ...children: (Node | string | null | undefined)[]
): HTMLElementTagNameMap[Tag] {
  const element = document.createElement(tag);
  if (element instanceof HTMLButtonElement) element.type = "button";
  if (look) Object.assign(element, typeof look === "string" ? { className: look } : look);
  element.append(...children.map((child) => child ?? ""));
  return element;
}
