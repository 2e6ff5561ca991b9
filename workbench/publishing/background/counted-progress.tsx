import "./counted-progress.css";

/** A bar that tells assistive technology the true numbers, where the kit's knows only percents. */
export function CountedProgress({ label, value, total }: { label: string; value: number; total: number }) {
  return <progress className="counted-progress" aria-label={label} max={total || 1} value={value} />;
}
