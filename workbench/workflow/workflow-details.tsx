/*
 * Polls the workflow details of a page's products in one request and shares them, with the last
 * error, through a context keyed by product id. The status tag and the failure cell look up their
 * own product there. Until its detail arrives, or without a provider, a product shows its plain
 * status and no failures.
 */
import { createContext, useContext, useMemo, type ReactNode } from "react";
import type { Product, ProductWorkflowStatus, WorkflowDetail } from "../../contracts/core/products";
import { readWorkflowDetails } from "../core-api/workflow-details";
import { ProductPublishModes } from "../publishing/notices/product-publish-modes";
import { TableTag, type TagColor } from "../shared/table/table-tag";
import { FailureList } from "./failure-list";
import { usePoll } from "./use-poll";

interface WorkflowDetails {
  items: Readonly<Record<string, WorkflowDetail>>;
  error: string;
}

const NOTHING_YET = {};
const WorkflowContext = createContext<WorkflowDetails>({ items: NOTHING_YET, error: "" });

/** Reads the details of a page's products together; the cells below take theirs from it. */
export function WorkflowProvider({ products, children }: { products: readonly Product[]; children: ReactNode }) {
  // Placeholders are not asked for, so their cells find no detail.
  const ids = useMemo(() => products.filter((product) => !product.is_import_placeholder).map(({ id }) => id), [products]);
  const { value, error } = usePoll((signal) => readWorkflowDetails(ids, signal), ids.join("|"));
  const items = value?.items ?? NOTHING_YET;
  // Keeps the object's identity while items and error stay the same, so a rerender of the provider
  // alone does not rerender the context's readers.
  const details = useMemo(() => ({ items, error }), [items, error]);
  return <WorkflowContext value={details}>{children}</WorkflowContext>;
}

interface StatusProps {
  productId: string;
  status: ProductWorkflowStatus;
  color: TagColor;
}

/**
 * Pending goes before confirmed, and both before the given status: a detail with both flags shows
 * the orange tag.
 */
export function PublicationLibraryStatus({ productId, status, color }: StatusProps) {
  const detail = useContext(WorkflowContext).items[productId];
  if (detail?.publication_pending) return <TableTag color="orange">发布待核对</TableTag>;
  if (detail?.publication_manual_confirmed) return <TableTag color="green">发布成功（人工确认）</TableTag>;
  return <TableTag color={color}>{status}</TableTag>;
}

/**
 * After a failed poll the items may still hold earlier details; the error hides their reasons
 * here, while the status tag goes on using them.
 */
export function ProductFailure({ productId, status }: { productId: string; status: ProductWorkflowStatus }) {
  const { items, error } = useContext(WorkflowContext);
  const detail = items[productId];
  return (
    <div className="wu-product">
      <ProductPublishModes status={status} detail={detail} error={error} />
      {error ? <span className="wu-muted">原因暂不可用</span> : <FailureList failures={detail?.failures ?? []} />}
    </div>
  );
}
