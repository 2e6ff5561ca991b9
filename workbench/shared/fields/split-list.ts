/** "新品，待审核;;夏季" gives three texts; repeats are told apart by their exact spelling. */
export function splitList(text: string): string[] {
  return [...new Set(text.split(/[,，、;；\t\r\n]+/).map((part) => part.trim()).filter(Boolean))];
}
