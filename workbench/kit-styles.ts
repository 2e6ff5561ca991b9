/**
 * Loads the kit's styles, which the build has written into one file: making them in the page would take a good part of
 * its first render. They come before all others, so that the workbench's own win.
 */
export function loadKitStyles(): Promise<void> {
  return new Promise((resolve, reject) => {
    const link = document.createElement("link");
    link.rel = "stylesheet";
    link.href = "./assets/kit.css";
    link.addEventListener("load", () => resolve());
    link.addEventListener("error", () => reject(new Error("The kit's styles are missing")));
    document.head.prepend(link);
  });
}
