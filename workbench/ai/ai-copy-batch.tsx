import { Button } from "antd";
import { useState } from "react";
import { OriginalCopyDialog } from "./copy/original-copy-dialog";
import { productIdsOf } from "./product-ids";

export interface BatchCopyButtonProps {
  productIds?: readonly string[];
  productId?: string;
  targetMarket: string;
  disabled?: boolean;
  /** Runs after the start and after every look at the tasks it made. */
  onChanged?: () => unknown;
}

/** Rewrites titles and texts of the given products. */
export function BatchCopyButton({ targetMarket, disabled = false, onChanged, ...given }: BatchCopyButtonProps) {
  const [chosen, setChosen] = useState<string[]>();
  const productIds = productIdsOf(given);
  return (
    <>
      <Button disabled={disabled || !productIds.length} onClick={() => setChosen(productIds)}>AI 标题文案修改</Button>
      {chosen && (
        <OriginalCopyDialog productIds={chosen} targetMarket={targetMarket} onChanged={onChanged} onClose={() => setChosen(undefined)} />
      )}
    </>
  );
}
