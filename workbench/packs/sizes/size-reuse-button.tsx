import { DialogEntry } from "../dialog-entry";
import { SizeReuseDialog } from "./size-reuse-dialog";
import { SizeTemplateButton } from "./size-template-button";

interface Props {
  productId: string;
  /** Named in the dialogs where the button stands in a list. */
  productTitle?: string;
  packId?: string;
  afterChange?: () => void;
}

/** Checks and completes a pack's measurements from another colour of the same product, or from its template. */
export function PackSizeReuseButton(props: Props) {
  return (
    <>
      <DialogEntry key={`${props.productId}|${props.packId ?? ""}`} caption="尺码检查/补齐">
        {(close) => <SizeReuseDialog {...props} onClose={close} />}
      </DialogEntry>
      <SizeTemplateButton {...props} />
    </>
  );
}
