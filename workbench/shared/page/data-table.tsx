import { Table, type TableProps } from "antd";
import type { ReactNode } from "react";
import { EmptyState, ErrorState } from "./state-view";
import { WindowedRows } from "./windowed-rows";

const WINDOWED = { body: { wrapper: WindowedRows } };

interface Props<Row> extends TableProps<Row> {
  /** Shown in place of the rows when there are none. */
  empty?: ReactNode;
  /** The failure of the last load; without rows it takes their place, with the way to try again. */
  error?: string | undefined;
  onRetry?: () => void;
  /** For pages of up to a thousand rows; needs `scroll.y`, and rows without merged cells or expansion. */
  windowed?: boolean;
}

/** The kit's table with the shared look. With `scroll.y` the header stays and the rows scroll. */
export function DataTable<Row extends object>({ empty, error, onRetry, className, loading, windowed, ...table }: Props<Row>) {
  const nothing = error ? <ErrorState message={error} onRetry={onRetry} /> : (empty ?? <EmptyState />);
  return (
    <Table<Row>
      size="middle"
      loading={loading ?? false}
      {...(windowed ? { components: WINDOWED } : {})}
      {...table}
      className={`app-data-table ${className ?? ""}`.trim()}
      // While rows load, neither "nothing found" nor the failure before is true.
      locale={{ emptyText: loading ? <div className="state-view" /> : nothing, ...table.locale }}
    />
  );
}
