/** Whether two tags are the same to the Core. */
export const isSameTag = (left: string, right: string): boolean => left.toLocaleLowerCase() === right.toLocaleLowerCase();
