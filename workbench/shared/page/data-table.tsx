import { Table, type TableProps, type TableRef } from "antd";
import { Children, useRef, type ComponentProps, type ReactElement, type ReactNode } from "react";
import { RenderGuard } from "./render-guard";
import { RowDialogs } from "./row-dialogs";
import { StaleListAlert } from "./stale-list-alert";
import { EmptyState, ErrorState } from "./state-view";
import { WindowedRows } from "./windowed-rows";

const WHOLE = { body: { row: GuardedRow } };
const WINDOWED = { body: { row: GuardedRow, wrapper: WindowedRows } };

/** A row that can't be shown leaves the others in place. */
function GuardedRow({ children, ...row }: ComponentProps<"tr">) {
  return (
    <tr {...row}>
      <RenderGuard fallback={<OddRow cells={children as Cell[]} />}>{children}</RenderGuard>
    </tr>
  );
}

type Cell = ReactElement<{ className?: string }>;

/** The notice runs over the empty cells: a single one across the row would count hidden columns too, and move all others. */
const OddRow = ({ cells }: { cells: Cell[] }) =>
  Children.map(cells, ({ props }, index) => (
    <td className={`ant-table-cell ${props.className ?? ""}`}>
      {index === 0 && <span className="muted-text table-odd-row">这条数据不完整，暂时无法显示</span>}
    </td>
  ));

interface Props<Row> extends TableProps<Row> {
  /** Shown in place of the rows when there are none. */
  empty?: ReactNode;
  /** The failure of the last load, told with the way to try again: above the rows that are still shown, or in their place. */
  error?: string | undefined;
  onRetry?: () => void;
  /** For pages of up to a thousand rows; needs `scroll.y`, and rows without expansion. With merged cells each row tells its `span`, 0 where it stands under another's. */
  windowed?: boolean;
}

/** The kit's table with the shared look. With `scroll.y` the header stays and the rows scroll. */
export function DataTable<Row extends object>({ empty, error, onRetry, className, loading, windowed, ...table }: Props<Row>) {
  const kit = useRef<TableRef>(null);
  const nothing = error ? <ErrorState message={error} onRetry={onRetry} /> : (empty ?? <EmptyState />);
  return (
    <RowDialogs>
      {error && table.dataSource?.length ? <StaleListAlert failure={error} onRetry={onRetry} /> : null}
      <Table<Row>
        size="middle"
        loading={loading ?? false}
        components={windowed ? WINDOWED : WHOLE}
        {...table}
        ref={kit}
        {...(table.scroll && { scroll: { ...table.scroll, scrollToFirstRowOnChange: false } })}
        onChange={(...change) => {
          // At once: the kit would glide there for half a second, against the seller who scrolls on meanwhile.
          kit.current?.scrollTo({ top: 0 });
          table.onChange?.(...change);
        }}
        className={`app-data-table ${className ?? ""}`.trim()}
        // While rows load, neither "nothing found" nor the failure before is true.
        locale={{ emptyText: loading ? <div className="state-view" /> : nothing, ...table.locale }}
      />
    </RowDialogs>
  );
}
