/*
 * Renders the cells of one negotiation row: the product with its store, its state, and the buttons
 * that act on it. The cells keep no state; they derive captions from the row and hand the same row
 * back through the callbacks. Whether a button works depends on the caller's flag together with
 * the model's rules for that row.
 */
import type { NegotiationRow } from "../../../contracts/core/price-negotiation";
import { FallbackImage } from "../../shared/fallback-image";
import { RowButton } from "../../shared/table/row-button";
import { TableTag } from "../../shared/table/table-tag";
import { StateTag } from "./submit/negotiation-state-tag";
import { statusNames, typeNames } from "./rules/negotiation-texts";
import { canBatchAccept, canOperate, canRequote, safeSourceUrl } from "./rules/price-negotiation-model";

export function NegotiationProduct({ row }: { row: NegotiationRow }) {
  // Empty strings fall through as well as missing values. The test on skc_name comes before the
  // template, so an order without one moves on to spu_name instead of showing a bare 商品. The last
  // resort is discuss_sn.
  const title = row.title || (row.skc_name && `商品 ${row.skc_name}`) || row.spu_name || row.discuss_sn;
  return (
    <div className="negotiation-product">
      <FallbackImage
        src={safeSourceUrl(row.image_url)}
        width={52}
        height={52}
        fallback={<span className="negotiation-no-picture">商品</span>}
      />
      <div>
        <strong title={title}>{title}</strong>
        <span>{row.store_name || row.credential_id}</span>
        <span>{row.discuss_sn}</span>
        {row.title_source === "local_capture" && <span>名称来自本机采集商品</span>}
      </div>
    </div>
  );
}

/**
 * A status or type without an entry in the name tables still gets a fallback caption. The tag for
 * the operation appears only once the row carries one.
 */
export function NegotiationStatus({ row }: { row: NegotiationRow }) {
  return (
    <span className="negotiation-status">
      <TableTag color="blue">{statusNames[row.status] ?? "状态待核实"}</TableTag>
      <small>{typeNames[row.type] ?? "未知类型"}</small>
      {row.operation && <StateTag state={row.operation.state} unknown={row.operation.state} />}
    </span>
  );
}

export interface RowActions {
  onAccept: (row: NegotiationRow) => void;
  onRequote: (row: NegotiationRow) => void;
  onReject: (row: NegotiationRow) => void;
  onDetail: (row: NegotiationRow) => void;
  onToggle: (row: NegotiationRow) => void;
}

interface Props extends RowActions {
  row: NegotiationRow;
  disabled: boolean;
  expanded: boolean;
}

/**
 * The disabled flag holds back just the three buttons that decide on the order; expanding and
 * details stay usable. Requoting needs both canOperate and canRequote, accepting relies on
 * canBatchAccept. A row without skus counts as 0.
 */
export function NegotiationRowActions({ row, disabled, expanded, onAccept, onRequote, onReject, onDetail, onToggle }: Props) {
  return (
    <div className="negotiation-row-actions">
      <RowButton look="primary" disabled={disabled || !canBatchAccept(row)} onClick={() => onAccept(row)}>
        同意建议价
      </RowButton>
      <RowButton disabled={disabled || !canOperate(row) || !canRequote(row)} onClick={() => onRequote(row)}>
        重新报价
      </RowButton>
      <RowButton look="danger" disabled={disabled || !canOperate(row)} onClick={() => onReject(row)}>
        拒绝并放弃上架
      </RowButton>
      <span>
        <button type="button" className="order-link" aria-expanded={expanded} onClick={() => onToggle(row)}>
          {expanded ? "收起规格" : "展开规格"}（{row.skus?.length ?? 0}）
        </button>
        <button type="button" className="order-link" onClick={() => onDetail(row)}>
          查看详情
        </button>
      </span>
    </div>
  );
}
