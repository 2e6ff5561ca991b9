import "./broken-images.css";

/** A picture that can't be loaded shows a calm mark, not the browser's sign for a broken one. */
export function markBrokenImages(): void {
  const mark = ({ target, type }: Event) => {
    if (target instanceof HTMLImageElement) target.toggleAttribute("data-broken", type === "error");
  };
  for (const type of ["error", "load"]) document.addEventListener(type, mark, true);
}
