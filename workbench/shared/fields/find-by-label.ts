import { searchText } from "../../../contracts/checks/search-text";

/** The kit's `showSearch`: finds the options of a `Select` as every other search does. */
export const FIND_BY_LABEL = {
  filterOption: (typed: string, option?: { label?: unknown }) => searchText(String(option?.label ?? "")).includes(searchText(typed)),
};
