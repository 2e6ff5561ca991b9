import type { ReactNode, Ref } from "react";

/**
 * The frame of every list screen:
 *
 *   const { cardRef, scrollY } = useAdaptiveTableScroll();
 *   <PageHeader title="…" />
 *   <TablePageCard cardRef={cardRef}>
 *     <TablePageToolbar actions={…}>filters</TablePageToolbar>
 *     <DataTable … scroll={{ x: 1340, y: scrollY }} pagination={tablePagination({ … })} />
 *   </TablePageCard>
 */
export function TablePageCard(props: { cardRef?: Ref<HTMLElement>; className?: string; children: ReactNode }) {
  return (
    <section ref={props.cardRef} className={`table-page-card ${props.className ?? ""}`.trim()}>
      {props.children}
    </section>
  );
}

/** Filters at the left, actions on the listed or ticked rows at the right; both wrap. */
export function TablePageToolbar({ children, actions }: { children?: ReactNode; actions?: ReactNode }) {
  return (
    <div className="table-page-toolbar">
      <div className="table-page-toolbar-filters">{children}</div>
      {actions && <div className="table-page-toolbar-actions">{actions}</div>}
    </div>
  );
}
