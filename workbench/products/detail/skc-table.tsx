/*
 * Lists a product's variants grouped by main option, with pictures, price and stock for each
 * group. A group of several variants can be opened to show a second table with one row for each
 * SKU. The full list of variants is passed down beside the groups, because the picture limit and
 * the fallback labels depend on it.
 */
import { Tag, type TableColumnsType } from "antd";
import { useMemo } from "react";
import type { ProductVariant } from "../../../contracts/core/products";
import { variantLabeler } from "../../publishing/variant-labels";
import { AssetImage } from "../../shared/asset-image";
import { DataTable } from "../../shared/page/data-table";
import { EllipsisText } from "../../shared/table/ellipsis-text";
import { SMALL_PAGE_SIZE, tablePagination } from "../../shared/table/table";
import { secondaryOptionLabel, type SkcGroup } from "../product-options";
import { priceText } from "../product-records";

/**
 * Counts groups over all pages: with 95 groups, 80 are spread over the pages and a note below the
 * table tells that the rest are left out.
 */
const SHOWN_GROUPS = 80;

interface Props {
  groups: readonly SkcGroup[];
  variants: readonly ProductVariant[];
}

export function SkcTable({ groups, variants }: Props) {
  const variantTable = (group: SkcGroup) => <VariantTable group={group} variants={variants} />;
  const columns: TableColumnsType<SkcGroup> = [
    {
      title: "主规格",
      width: 280,
      // The tag tells how many SKUs the group holds, so a row that cannot be opened is seen to
      // have one.
      render: (_, group) => (
        <span className="skc-caption">
          <EllipsisText text={group.label} width={180} />
          <Tag>{group.variants.length} SKU</Tag>
        </span>
      ),
    },
    { title: "对应参考图", width: 300, render: (_, group) => <VariantImages group={group} single={variants.length === 1} /> },
    { title: "SKU 规格", width: 180, render: (_, group) => <EllipsisText text={group.secondarySummary} width={160} /> },
    { title: "价格", width: 110, className: "skc-figures", dataIndex: "priceSummary" },
    { title: "库存", width: 90, className: "skc-figures", dataIndex: "stockSummary" },
  ];
  return (
    <>
      <DataTable<SkcGroup>
        rowKey="key"
        size="small"
        columns={columns}
        dataSource={groups.slice(0, SHOWN_GROUPS)}
        scroll={{ x: 900 }}
        pagination={tablePagination({ hideOnSinglePage: true })}
        expandable={{
          // A group with a single variant has no choice to show, so it gets no expand control.
          rowExpandable: (group) => group.variants.length > 1,
          expandedRowRender: variantTable,
        }}
      />
      {groups.length > SHOWN_GROUPS && (
        <p className="muted-text">仅展示前 {SHOWN_GROUPS} 个 SKC，其余可在后续规格管理页查看。</p>
      )}
    </>
  );
}

function VariantImages({ group, single }: { group: SkcGroup; single: boolean }) {
  // The variants of a group belong to one product, so the first one supplies the id that the image
  // component needs.
  const productId = group.variants[0]?.product_id;
  // A group without variants has no product id and is shown like one without pictures.
  if (!productId || !group.assetIds.length) return <span className="muted-text">未采集</span>;
  // A product with a single SKU has one row and room for more pictures. Eight pictures then all
  // show; otherwise five show, followed by "+3".
  const shown = group.assetIds.slice(0, single ? 12 : 5);
  const more = group.assetIds.length - shown.length;
  return (
    <div className="variant-image-strip">
      {shown.map((assetId) => (
        <AssetImage key={assetId} productId={productId} assetId={assetId} size={44} className="variant-image-thumb" alt={group.label} />
      ))}
      {more > 0 && <span className="variant-image-more">+{more}</span>}
    </div>
  );
}

function VariantTable({ group, variants }: { group: SkcGroup; variants: readonly ProductVariant[] }) {
  // Built from all variants of the product and not just this group's, and kept until that list
  // changes, as every row uses it.
  const labelOf = useMemo(() => variantLabeler(variants), [variants]);
  // Stock prefers the recorded text and then the number; a quantity of 0 is shown as 0, and the
  // dash is left for a missing one.
  const columns: TableColumnsType<ProductVariant> = [
    {
      title: "SKU 规格",
      width: 180,
      // A variant without a secondary option has no label of that kind, so the general label steps
      // in.
      render: (_, variant) => <EllipsisText text={secondaryOptionLabel(variant) || labelOf(variant)} width={160} />,
    },
    { title: "SKU", width: 180, render: (_, variant) => variant.sku_code || "-" },
    { title: "价格", width: 130, render: (_, variant) => priceText(variant) || "-" },
    { title: "库存", width: 100, render: (_, variant) => variant.stock_text || (variant.stock_quantity ?? "-") },
    { title: "状态", width: 100, render: (_, variant) => variant.status || "-" },
  ];
  // The page size is fixed at the small one, being the sole choice offered, and the pager
  // disappears when one page is enough.
  return (
    <DataTable<ProductVariant>
      rowKey="id"
      size="small"
      columns={columns}
      dataSource={group.variants}
      scroll={{ x: 720 }}
      pagination={tablePagination({
        size: "small",
        defaultPageSize: SMALL_PAGE_SIZE,
        pageSizeOptions: [SMALL_PAGE_SIZE],
        hideOnSinglePage: true,
      })}
    />
  );
}
