/*
 * Renders the filters for the order list as a controlled form. Each edit sends up a whole new
 * filters object with one field replaced, and no reading starts until the form is submitted, by
 * the button or with Enter.
 */
import { Button, Input, Select } from "antd";
import type { NegotiationStore } from "../../../contracts/core/price-negotiation";
import type { NegotiationFilters } from "./rules/negotiation-api";
import { FIND_BY_LABEL } from "../../shared/fields/find-by-label";
import { Field } from "../shared/labelled-field";

interface Props {
  stores: readonly NegotiationStore[];
  /**
   * The draft. The page keeps the applied filters apart, so turning a page does not pick up an
   * unsent edit.
   */
  edited: NegotiationFilters;
  onEdit: (filters: NegotiationFilters) => void;
  onApply: () => void;
  /**
   * The page answers this with its store picker, not with a plain reload of the list.
   */
  onRefresh: () => void;
  locked: boolean;
  loading: boolean;
}

export function NegotiationFilterForm({ stores, edited, onEdit, onApply, onRefresh, locked, loading }: Props) {
  return (
    <form
      className="negotiation-filters"
      onSubmit={(event) => {
        // Otherwise the browser would send the form itself and reload the page.
        event.preventDefault();
        onApply();
      }}
    >
      <Field caption="可用店铺">
        <Select
          mode="multiple"
          allowClear
          maxTagCount="responsive"
          showSearch={FIND_BY_LABEL}
          aria-label="核价店铺范围"
          placeholder="全部可用店铺"
          disabled={locked}
          value={edited.credential_ids}
          options={stores.map((store) => ({ value: store.credential_id, label: storeOption(store) }))}
          onChange={(credential_ids: string[]) => onEdit({ ...edited, credential_ids })}
        />
      </Field>
      <Field caption="单号 / 商品 / SKC">
        <Input
          aria-label="搜索核价商品"
          maxLength={200}
          allowClear
          disabled={locked}
          value={edited.keyword}
          onChange={(event) => onEdit({ ...edited, keyword: event.target.value })}
        />
      </Field>
      <Button type="primary" htmlType="submit" disabled={loading || locked}>
        查询
      </Button>
      <Button disabled={loading || locked} onClick={onRefresh}>
        刷新待确认
      </Button>
    </form>
  );
}

/**
 * A store without a name shows its credential id. Full management hides the market; otherwise the
 * market is shown, or a dash when it is empty.
 */
const storeOption = ({ store_name, credential_id, business_mode, market }: NegotiationStore): string =>
  `${store_name || credential_id} · ${business_mode === "FULL_MANAGED" ? "全托管" : market || "—"}`;
