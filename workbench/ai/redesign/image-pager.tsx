/*
 * Splits a list of images into pages of fixed size and renders the buttons to move between them.
 * pageOf and ImagePager limit the page in the same way, so the images and the caption agree.
 */
import { Button } from "antd";

const PAGE_SIZE = 50;

interface Props {
  /** From 0; one beyond the end counts as the last. */
  page: number;
  /**
   * Number of all images, not of pages.
   */
  total: number;
  onPage: (page: number) => void;
}

/**
 * Index from 0: 50 images give 0, 51 give 1, and an empty list gives 0 instead of -1.
 */
const lastPage = (total: number) => Math.max(0, Math.ceil(total / PAGE_SIZE) - 1);

export function pageOf<T>(images: readonly T[], page: number): T[] {
  // With 60 images page 3 is taken as page 1, so the slice starts at 50 and holds the last ten
  // instead of nothing.
  const start = Math.min(page, lastPage(images.length)) * PAGE_SIZE;
  return images.slice(start, start + PAGE_SIZE);
}

/** Nothing while one page holds all. */
export function ImagePager({ page, total, onPage }: Props) {
  const last = lastPage(total);
  if (!last) return null;
  // Stepping starts from the limited page; otherwise going back from a page far beyond the end
  // would seem to do nothing.
  const current = Math.min(page, last);
  return (
    <nav className="air-pager" aria-label="图片分页">
      <Button size="small" disabled={current === 0} onClick={() => onPage(current - 1)}>上一页</Button>
      <span>{`第 ${current + 1} / ${last + 1} 页 · 共 ${total} 张`}</span>
      <Button size="small" disabled={current === last} onClick={() => onPage(current + 1)}>下一页</Button>
    </nav>
  );
}
