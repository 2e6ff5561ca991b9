import { useState, type ReactNode } from "react";
import { RowButton } from "../shared/row-button";
import "./packs-dialogs.css";

interface Props {
  caption: string;
  disabled?: boolean;
  /** The dialog, mounted for one opening. */
  children: (close: () => void) => ReactNode;
}

/** A small button with its dialog for table rows and drawers, whose own clicks it leaves alone. */
export function DialogEntry({ caption, disabled = false, children }: Props) {
  const [open, setOpen] = useState(false);
  return (
    <span onClick={(event) => event.stopPropagation()}>
      <RowButton disabled={disabled} onClick={() => setOpen(true)}>
        {caption}
      </RowButton>
      {open && children(() => setOpen(false))}
    </span>
  );
}
