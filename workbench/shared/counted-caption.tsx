/** "批量删除（3）", or the caption alone for none. The count is a text of its own: the page's wording layer owns the caption. */
export function CountedCaption({ caption, count }: { caption: string; count: number }) {
  return (
    <span>
      {caption}
      {count > 0 && <span>（{count}）</span>}
    </span>
  );
}
