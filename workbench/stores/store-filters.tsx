/*
 * Holds the filter of the stores list: the test a row must pass and the controls that set it. The
 * search field keeps its draft to itself and hands it on through `onSearch`, while the
 * authorization choice is held by the parent and comes back as a prop. The view has no control
 * here.
 */
import { Button, Input, Select } from "antd";
import { useState } from "react";
import { searchText } from "../../contracts/checks/search-text";
import type { StoreAuthStatus } from "../../contracts/core/stores";
import { storeNeedsAttention, type StoreRow } from "./store-management-model";
import type { StoreView } from "./store-workspace-summary";

export interface StoreFilter {
  keyword: string;
  view: StoreView;
  authorization: "all" | StoreAuthStatus;
}

const AUTHORIZATIONS = [
  { value: "all", label: "全部授权状态" },
  ...(["待授权", "已授权", "授权失败"] as const).map((value) => ({ value, label: value })),
] satisfies { value: StoreFilter["authorization"]; label: string }[];

export function passesFilter(row: StoreRow, { keyword, view, authorization }: StoreFilter): boolean {
  // Fields and keyword go through the same `searchText`, so they are compared in the same form.
  // The remark counts too, though the placeholder text names just name and ID.
  if (!searchText(row.store_name, row.supplier_id, row.store_id, row.remark).includes(searchText(keyword))) return false;
  if (view === "pending" && !row._cloudOnly) return false;
  // Placeholders also need attention, so every row of "pending" appears under "issues" as well.
  if (view === "issues" && !storeNeedsAttention(row)) return false;
  return authorization === "all" || row.auth_status === authorization;
}

interface Props {
  authorization: StoreFilter["authorization"];
  onAuthorization: (authorization: StoreFilter["authorization"]) => void;
  onSearch: (keyword: string) => void;
}

/** The keyword counts from "搜索" or Enter on; clearing the field lists every store again at once. */
export function StoreFilters({ authorization, onAuthorization, onSearch }: Props) {
  const [text, setText] = useState("");
  return (
    <>
      <Input
        className="store-search"
        allowClear
        placeholder="搜索店铺名称或店铺 ID"
        value={text}
        onChange={({ target }) => {
          setText(target.value);
          // Emptiness alone is passed on while typing; any other text waits in `text`.
          if (!target.value) onSearch("");
        }}
        onPressEnter={() => onSearch(text)}
      />
      <Select
        className="store-authorization-filter"
        aria-label="授权状态"
        value={authorization}
        options={AUTHORIZATIONS}
        onChange={onAuthorization}
      />
      <Button type="primary" onClick={() => onSearch(text)}>
        搜索
      </Button>
    </>
  );
}
