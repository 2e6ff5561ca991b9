import type { ReactNode } from "react";
import { useRowDialog } from "../shared/page/row-dialogs";
import { RowButton } from "../shared/table/row-button";
import "./packs-dialogs.css";

interface Props {
  caption: string;
  disabled?: boolean;
  /** The dialog, mounted for one opening. */
  children: (close: () => void) => ReactNode;
}

/** A small button with its dialog for table rows and drawers, whose own clicks it leaves alone. */
export function DialogEntry({ caption, disabled = false, children }: Props) {
  const { open, shown } = useRowDialog();
  return (
    <span onClick={(event) => event.stopPropagation()}>
      <RowButton disabled={disabled} onClick={() => open(children)}>
        {caption}
      </RowButton>
      {shown}
    </span>
  );
}
