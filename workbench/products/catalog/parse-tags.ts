/** "新品，待审核;;夏季" gives three tags; repeats are told apart by their exact spelling. */
export function parseTags(text: string): string[] {
  return [...new Set(text.split(/[,，;；\r\n]+/).map((tag) => tag.trim()).filter(Boolean))];
}

/** Whether two tags are the same to the Core. */
export const isSameTag = (left: string, right: string): boolean => left.toLocaleLowerCase() === right.toLocaleLowerCase();
