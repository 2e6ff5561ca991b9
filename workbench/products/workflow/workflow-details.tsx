/*
 * Polls the workflow details of a page's products once for all of them and hands them down through
 * a context. The cells look up their own product by id and fall back to the plain status or an
 * empty list while nothing is known. They must stand inside the provider, or they see the empty
 * default for good.
 */
import { Tag } from "antd";
import { createContext, useContext, useMemo, type ReactNode } from "react";
import type { Product, ProductWorkflowStatus, WorkflowDetail } from "../../../contracts/core/products";
import { readWorkflowDetails } from "../../core-api/workflow-details";
import { ProductPublishModes } from "../../publishing/product-publish-modes";
import { FailureList } from "./failure-list";
import { usePoll } from "./use-poll";

interface WorkflowDetails {
  items: Readonly<Record<string, WorkflowDetail>>;
  error: string;
}

/**
 * One shared object, so that the memo in the provider holds while no answer has come.
 */
const NOTHING_YET = {};
const WorkflowContext = createContext<WorkflowDetails>({ items: NOTHING_YET, error: "" });

/** Reads the details of a page's products together; the cells below take theirs from it. */
export function WorkflowProvider({ products, children }: { products: readonly Product[]; children: ReactNode }) {
  // Import placeholders are not asked about, so their cells find no detail.
  const ids = useMemo(() => products.filter((product) => !product.is_import_placeholder).map(({ id }) => id), [products]);
  // The joined ids serve as a key: a new array with the same products in the same order gives the
  // same string.
  const { value, error } = usePoll((signal) => readWorkflowDetails(ids, signal), ids.join("|"));
  const items = value?.items ?? NOTHING_YET;
  // Without the memo each render of the provider would make a new context value and render every
  // cell again.
  const details = useMemo(() => ({ items, error }), [items, error]);
  return <WorkflowContext value={details}>{children}</WorkflowContext>;
}

interface StatusProps {
  productId: string;
  status: ProductWorkflowStatus;
  color: string;
}

export function PublicationLibraryStatus({ productId, status, color }: StatusProps) {
  const detail = useContext(WorkflowContext).items[productId];
  // A pending publication goes before a manual confirmation when both are set. Without a detail
  // both tests fail and the status from the props is shown.
  if (detail?.publication_pending) return <StatusTag color="orange" text="发布待核对" />;
  if (detail?.publication_manual_confirmed) return <StatusTag color="green" text="发布成功（人工确认）" />;
  return <StatusTag color={color} text={status} />;
}

/** Made anew for each text: the page's look puts a mark into a success, which must not stay in what follows it. */
export const StatusTag = ({ color, text }: { color: string; text: string }) => (
  <Tag key={text} color={color}>
    {text}
  </Tag>
);

export function ProductFailure({ productId, status }: { productId: string; status: ProductWorkflowStatus }) {
  const { items, error } = useContext(WorkflowContext);
  // Undefined until the first answer. An error takes the place of the failure list, because an
  // empty list would look like a product without failures.
  const detail = items[productId];
  return (
    <div className="wu-product">
      <ProductPublishModes status={status} detail={detail} error={error} />
      {error ? <span className="wu-muted">原因暂不可用</span> : <FailureList failures={detail?.failures ?? []} />}
    </div>
  );
}
