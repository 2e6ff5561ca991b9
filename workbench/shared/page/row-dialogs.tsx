import { createContext, useCallback, useContext, useState, type ReactNode } from "react";
import { DialogGuard } from "./dialog-guard";

/** Built anew for each opening; what it is given then stays as it was. */
type Dialog = (close: () => void) => ReactNode;

const Table = createContext<((dialog: Dialog) => void) | undefined>(undefined);

function useOwnDialog() {
  const [dialog, setDialog] = useState<Dialog>();
  const open = useCallback((next: Dialog) => setDialog(() => next), []);
  const close = () => setDialog(undefined);
  return { open, shown: dialog && <DialogGuard onClose={close}>{dialog(close)}</DialogGuard> };
}

/** Holds the dialogs of a table's rows: a list that is read again may lose the row while its dialog is in use. */
export function RowDialogs({ children }: { children: ReactNode }) {
  const { open, shown } = useOwnDialog();
  return (
    <>
      <Table value={open}>{children}</Table>
      {shown}
    </>
  );
}

/** For a button with its dialog. `shown` belongs beside the button; in a table's row it is empty, since the table shows the dialog. */
export function useRowDialog() {
  const own = useOwnDialog();
  const openInTable = useContext(Table);
  return { open: openInTable ?? own.open, shown: own.shown };
}
