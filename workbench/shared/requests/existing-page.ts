interface Page {
  items: readonly unknown[];
  /** Null while it isn't known. */
  total: number | null;
}

/** Pages count from 1; an empty list has one as well. */
export const lastPage = (total: number, pageSize: number) => Math.max(1, Math.ceil(total / pageSize));

/** Reads a page. When the list has become shorter, it is the last of those that are left. */
export async function readExistingPage<Reply extends Page>(
  page: number,
  pageSize: number,
  read: (page: number) => Promise<Reply>,
): Promise<{ reply: Reply; page: number }> {
  const reply = await read(page);
  const last = reply.total === null ? page : lastPage(reply.total, pageSize);
  return page > last ? readExistingPage(last, pageSize, read) : { reply, page };
}
