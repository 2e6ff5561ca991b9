/*
 * Renders the search box and the filter selects above a record list. The applied filters belong to
 * the caller: each select shows a field of view and reports its change through onChange. Only the
 * text being typed is local state, which becomes the keyword on Enter or on the search button.
 * Store choices come from the stores given, site choices from the records given plus the site
 * already chosen.
 */
import { Button, Input, Select } from "antd";
import { useMemo, useState } from "react";
import type { PublicationRecord } from "../../contracts/core/publication";
import type { StoreCredential } from "../../contracts/core/stores";
import { FIND_BY_LABEL } from "../shared/fields/find-by-label";
import { siteLabel } from "./publication-record-model";
import type { RecordListView } from "./use-record-list";

interface Props {
  view: RecordListView;
  /**
   * Receives just the changed field, so the caller has to merge it into the view and keep the
   * rest.
   */
  onChange: (changes: Partial<RecordListView>) => void;
  records: readonly PublicationRecord[];
  stores: readonly StoreCredential[];
}

/**
 * The status names serve as both value and label. The cast is needed because mapping the array
 * widens its values to plain strings.
 */
const STATUS_OPTIONS = [
  { value: "all", label: "全部发布状态" },
  ...["处理中", "成功", "失败", "待核对", "已取消"].map((status) => ({ value: status, label: status })),
] as { value: RecordListView["status"]; label: string }[];

const MODE_OPTIONS: { value: RecordListView["mode"]; label: string }[] = [
  { value: "all", label: "全部发布模式" },
  { value: "normal", label: "普通发布" },
  { value: "opportunity", label: "机会商品发布" },
];

/**
 * Compares by Chinese collation, so names are not ordered by raw character codes.
 */
const byLabel = (left: { label: string }, right: { label: string }) => left.label.localeCompare(right.label, "zh-CN");

export function RecordFilters({ view, onChange, records, stores }: Props) {
  const [typed, setTyped] = useState("");
  // Outer spaces are removed, so "  裙 " searches for "裙" and a blank input clears the keyword.
  const search = () => onChange({ keyword: typed.trim() });

  const storeOptions = useMemo(() => {
    // Stores without a name are left out, as they would show as blank choices. The mapping creates
    // a new array, so the sort below does not reorder the caller's stores.
    const named = stores.filter(({ store_name: name }) => name).map((store) => ({ value: store.id, label: store.store_name }));
    // The entry for all stores is put in front after sorting and so stays first.
    return [{ value: "all", label: "全部店铺" }, ...named.sort(byLabel)];
  }, [stores]);

  const siteOptions = useMemo(() => {
    // Keyed by site, or by market where a record has no site, so many records of one site give one
    // choice.
    const sites = new Map(
      records.map(({ target_site_abbr: site, target_market: market }) => [site || market, siteLabel(site, market)]),
    );
    // The chosen site stays on offer when the page has no record of it.
    if (view.site !== "all" && !sites.has(view.site)) sites.set(view.site, siteLabel(view.site, view.site));
    // Taken after the chosen site was added, so that site takes part in the search for equal
    // labels. If two keys share a label, both get their key in brackets; a label that occurs once
    // stays bare.
    const labels = [...sites.values()];
    // A market's products may be published at several sites.
    const options = [...sites].map(([value, label]) => ({
      value,
      label: labels.filter((other) => other === label).length > 1 ? `${label}（${value}）` : label,
    }));
    return [{ value: "all", label: "全部站点" }, ...options.sort(byLabel)];
  }, [records, view.site]);

  return (
    <>
      <Input
        className="record-search"
        allowClear
        placeholder="搜索商品、货号、远端 SPU"
        value={typed}
        onChange={({ target: { value } }) => {
          setTyped(value);
          // Emptying the box lifts the applied search at once, without Enter. The test of the
          // keyword avoids a needless change when no search was applied.
          if (!value && view.keyword) onChange({ keyword: "" });
        }}
        onPressEnter={search}
      />
      <Select
        aria-label="发布状态"
        className="record-filter"
        value={view.status}
        options={STATUS_OPTIONS}
        onChange={(status) => onChange({ status })}
      />
      <Select
        aria-label="发布模式"
        className="record-filter"
        value={view.mode}
        options={MODE_OPTIONS}
        onChange={(mode) => onChange({ mode })}
      />
      <Select
        aria-label="店铺"
        className="record-filter"
        value={view.store}
        options={storeOptions}
        showSearch={FIND_BY_LABEL}
        popupMatchSelectWidth={false}
        onChange={(store) => onChange({ store })}
      />
      <Select
        aria-label="发布站点"
        className="record-filter"
        value={view.site}
        options={siteOptions}
        showSearch={FIND_BY_LABEL}
        onChange={(site) => onChange({ site })}
      />
      <Button type="primary" onClick={search}>
        搜索
      </Button>
    </>
  );
}
