/** What a tag is known by, in whatever spelling. */
export const tagKey = (tag: string): string => tag.toLocaleLowerCase();

/** Whether two tags are the same to the Core. */
export const isSameTag = (left: string, right: string): boolean => tagKey(left) === tagKey(right);
