/** The seller has taken it from sale, or the source has none left; other states only tell who wrote the values. */
export const isStopped = ({ status }: { status: string }): boolean => status === "disabled" || status === "sold_out";
