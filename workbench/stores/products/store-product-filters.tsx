import { ArrowLeftOutlined, DownOutlined, UpOutlined } from "@ant-design/icons";
import { Button, DatePicker, Input, Select, Space } from "antd";
import dayjs from "dayjs";
import { useState } from "react";
import { useNavigate } from "react-router-dom";
import type { StoreProductFilters } from "./store-product-query";

const CODE_TYPES: { value: StoreProductFilters["codeType"]; label: string }[] = [
  { value: "skc", label: "SKC 编码" },
  { value: "spu", label: "SPU 编码" },
  { value: "sku", label: "SKU 编码" },
];
const SUPPLIER_CODE_TYPES: { value: StoreProductFilters["supplierCodeType"]; label: string }[] = [
  { value: "skc_supplier", label: "SKC 货号" },
  { value: "supplier_sku", label: "商家 SKU" },
];

interface Props {
  filters: StoreProductFilters;
  onChange: (changes: Partial<StoreProductFilters>) => void;
  onSearch: () => void;
  onReset: () => void;
  onRefresh: () => void;
}

export function StoreProductFilterPanel({ filters, onChange, onSearch, onReset, onRefresh }: Props) {
  const navigate = useNavigate();
  const [isExpanded, setIsExpanded] = useState(false);
  return (
    <div className={`shein-store-product-filter-panel ${isExpanded ? "is-expanded" : ""}`.trim()}>
      <div className="shein-store-product-filter-grid">
        <Space.Compact className="shein-store-product-filter-control">
          <Select
            className="shein-store-product-filter-select"
            aria-label="编码类型"
            value={filters.codeType}
            options={CODE_TYPES}
            onChange={(codeType) => onChange({ codeType })}
          />
          <Input
            allowClear
            placeholder="输入编码，多个用逗号分隔"
            value={filters.codes}
            onChange={({ target }) => onChange({ codes: target.value })}
            onPressEnter={onSearch}
          />
        </Space.Compact>
        <Space.Compact className="shein-store-product-filter-control">
          <Select
            className="shein-store-product-filter-select"
            aria-label="货号类型"
            value={filters.supplierCodeType}
            options={SUPPLIER_CODE_TYPES}
            onChange={(supplierCodeType) => onChange({ supplierCodeType })}
          />
          <Input
            allowClear
            placeholder="输入货号，多个用逗号分隔"
            value={filters.supplierCodes}
            onChange={({ target }) => onChange({ supplierCodes: target.value })}
            onPressEnter={onSearch}
          />
        </Space.Compact>
        <Input
          className="shein-store-product-filter-control"
          allowClear
          placeholder="类目 ID，多个用逗号分隔"
          value={filters.categories}
          onChange={({ target }) => onChange({ categories: target.value })}
          onPressEnter={onSearch}
        />
        {isExpanded && (
          <>
            <TimeRange caption="发布时间" value={filters.published} onChange={(published) => onChange({ published })} />
            <TimeRange caption="更新时间" value={filters.updated} onChange={(updated) => onChange({ updated })} />
          </>
        )}
      </div>
      <div className="shein-store-product-filter-actions">
        <Button icon={<ArrowLeftOutlined />} onClick={() => void navigate("/shein-stores")}>
          返回店铺
        </Button>
        <Button onClick={onRefresh}>刷新</Button>
        <Button type="primary" onClick={onSearch}>
          搜索
        </Button>
        <Button onClick={onReset}>重置</Button>
        <Button type="text" icon={isExpanded ? <UpOutlined /> : <DownOutlined />} iconPlacement="end" onClick={() => setIsExpanded(!isExpanded)}>
          {isExpanded ? "收起" : "展开"}
        </Button>
      </div>
    </div>
  );
}

/** A day chosen as the end counts whole. */
const WHOLE_DAYS = [dayjs().startOf("day"), dayjs().endOf("day")];

interface TimeRangeProps {
  caption: string;
  value: StoreProductFilters["published"];
  onChange: (range: StoreProductFilters["published"]) => void;
}

function TimeRange({ caption, value, onChange }: TimeRangeProps) {
  const isHalf = value?.filter(Boolean).length === 1;
  return (
    <DatePicker.RangePicker
      className="shein-store-product-filter-control"
      // Going on to another field keeps what was chosen, also without the panel's own button.
      needConfirm={false}
      allowEmpty={[true, true]}
      showTime={{ format: "HH:mm", defaultOpenValue: WHOLE_DAYS }}
      format="YYYY-MM-DD HH:mm"
      placeholder={[`${caption}开始`, `${caption}结束`]}
      // A range with one end filters nothing yet.
      status={isHalf ? "warning" : ""}
      value={value}
      onChange={onChange}
    />
  );
}
