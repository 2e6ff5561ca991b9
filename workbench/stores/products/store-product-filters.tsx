/*
 * Draws the search controls above the product list and reports each change to the parent, which
 * owns the filter values. Only the expanded state lives here. Under each control stands a note,
 * worked out from its current value by the query module, that tells which part of the input a
 * search would leave out. Typing changes the filters through onChange; the search button and the
 * Enter key call onSearch.
 */
import { ArrowLeftOutlined, DownOutlined, UpOutlined } from "@ant-design/icons";
import { Button, Select, Space } from "antd";
import { useState, type ReactNode } from "react";
import { useNavigate } from "react-router-dom";
import { DateTimeField } from "../../shared/fields/date-fields";
import { CodeField } from "../../shared/fields/typed-fields";
import { categoriesNote, codesNote, timeRangeNote, type StoreProductFilters } from "./store-product-query";

/**
 * The values double as keys of CODE_FIELDS in the query module, which picks the request field for
 * them. A new type of code needs an entry in both places.
 */
const CODE_TYPES: { value: StoreProductFilters["codeType"]; label: string }[] = [
  { value: "skc", label: "SKC 编码" },
  { value: "spu", label: "SPU 编码" },
  { value: "sku", label: "SKU 编码" },
];
/**
 * Works like the list above, with SUPPLIER_CODE_FIELDS as its counterpart. The two lists have
 * controls of their own because a search can carry a code list and a supplier code list together.
 */
const SUPPLIER_CODE_TYPES: { value: StoreProductFilters["supplierCodeType"]; label: string }[] = [
  { value: "skc_supplier", label: "SKC 货号" },
  { value: "supplier_sku", label: "商家 SKU" },
];

interface Props {
  filters: StoreProductFilters;
  /**
   * Receives just the fields that changed, so the parent has to merge them into the filters it
   * holds and not replace them.
   */
  onChange: (changes: Partial<StoreProductFilters>) => void;
  onSearch: () => void;
  onReset: () => void;
  /**
   * Kept apart from onSearch so that the parent can do more on a refresh than repeat the search,
   * such as fetching review states.
   */
  onRefresh: () => void;
}

/**
 * The fields show what is in filters and keep no draft here, so a parent that ignores onChange
 * would make them appear frozen. Changing the type of a code leaves the typed codes as they are;
 * they are then searched for under the new type.
 */
export function StoreProductFilterPanel({ filters, onChange, onSearch, onReset, onRefresh }: Props) {
  const navigate = useNavigate();
  // Folding the panel hides the two time ranges but leaves their values in filters, so a range
  // that was set can go on narrowing the search while out of sight.
  const [isExpanded, setIsExpanded] = useState(false);
  return (
    <div className={`shein-store-product-filter-panel ${isExpanded ? "is-expanded" : ""}`.trim()}>
      <div className="shein-store-product-filter-grid">
        <FilterControl note={codesNote(filters.codes)}>
          <Space.Compact block>
            <Select
              className="shein-store-product-filter-select"
              aria-label="编码类型"
              value={filters.codeType}
              options={CODE_TYPES}
              onChange={(codeType) => onChange({ codeType })}
            />
            <CodeField
              separated
              allowClear
              placeholder="输入编码，多个用逗号分隔"
              value={filters.codes}
              onChange={(codes) => onChange({ codes })}
              onPressEnter={onSearch}
            />
          </Space.Compact>
        </FilterControl>
        <FilterControl note={codesNote(filters.supplierCodes)}>
          <Space.Compact block>
            <Select
              className="shein-store-product-filter-select"
              aria-label="货号类型"
              value={filters.supplierCodeType}
              options={SUPPLIER_CODE_TYPES}
              onChange={(supplierCodeType) => onChange({ supplierCodeType })}
            />
            <CodeField
              separated
              allowClear
              placeholder="输入货号，多个用逗号分隔"
              value={filters.supplierCodes}
              onChange={(supplierCodes) => onChange({ supplierCodes })}
              onPressEnter={onSearch}
            />
          </Space.Compact>
        </FilterControl>
        <FilterControl note={categoriesNote(filters.categories)}>
          <CodeField
            separated
            allowClear
            placeholder="类目 ID，多个用逗号分隔"
            value={filters.categories}
            onChange={(categories) => onChange({ categories })}
            onPressEnter={onSearch}
          />
        </FilterControl>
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

/** `note` says what of the control the search leaves out. */
const FilterControl = ({ note, children }: { note: string; children: ReactNode }) => (
  <div className="shein-store-product-filter-control">
    {children}
    {note && <div className="typed-field-problem" role="status">{note}</div>}
  </div>
);

/**
 * The props of one start and end pair; the caption also begins the labels and placeholders of both
 * fields.
 */
interface TimeRangeProps {
  caption: string;
  value: StoreProductFilters["published"];
  /**
   * Takes the pair as a whole: each field passes its new time along with the other end as it
   * stands, so changing one end can't clear the other.
   */
  onChange: (range: StoreProductFilters["published"]) => void;
}

/** Two fields of their own: the kit's range holds on to the next click until both its ends are chosen. */
function TimeRange({ caption, value, onChange }: TimeRangeProps) {
  // One end may be empty while the seller is still choosing. The note under the fields then asks
  // for the other end, and the query leaves the range out until both are there.
  const [start, end] = value;
  return (
    <FilterControl note={timeRangeNote(value)}>
      <Space.Compact block>
        <DateTimeField aria-label={`${caption}开始`} placeholder={`${caption}开始`} value={start} onChange={(time) => onChange([time, end])} />
        <DateTimeField aria-label={`${caption}结束`} placeholder={`${caption}结束`} timeOfDay="23:59:59" value={end} onChange={(time) => onChange([start, time])} />
      </Space.Compact>
    </FilterControl>
  );
}
