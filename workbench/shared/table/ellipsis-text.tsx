/** One line of text, cut to the width (of its place, when none is given), in full on hover. */
export function EllipsisText({ text, width }: { text: string; width?: number }) {
  return (
    <span className="table-ellipsis-line" style={{ maxWidth: width }} title={text}>
      {text}
    </span>
  );
}
