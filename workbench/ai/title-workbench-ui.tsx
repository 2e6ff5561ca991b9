import { Button } from "antd";
import { useEffect, useRef, useState } from "react";
import { productIdsOf } from "./product-ids";
import { SensitiveTitleDialog } from "./title/sensitive-title-dialog";
import { onTitleResults, subscribeToTitleStatus } from "./title/status-store";

export interface TitleToolsButtonProps {
  productIds?: readonly string[];
  productId?: string;
  packId?: string;
  disabled?: boolean;
  /** Runs when a product's check has ended with a changed result. */
  onChanged?: () => void;
}

/** The sensitive-word tool for titles and texts. */
export function TitleToolsButton({ packId, disabled = false, onChanged, ...given }: TitleToolsButtonProps) {
  const [chosen, setChosen] = useState<string[]>();
  const latestOnChanged = useRef(onChanged);
  useEffect(() => {
    latestOnChanged.current = onChanged;
  });
  useEffect(() => onTitleResults(() => latestOnChanged.current?.()), []);
  // Beside a list the rows' badges look for results; a single pack's screen has none.
  const followed = packId && productIdsOf(given)[0];
  useEffect(() => (followed ? subscribeToTitleStatus(followed, () => undefined) : undefined), [followed]);
  return (
    <>
      <Button disabled={disabled} onClick={() => setChosen(productIdsOf(given))}>标题与文案去敏感词</Button>
      {chosen && <SensitiveTitleDialog productIds={chosen} packId={packId} onClose={() => setChosen(undefined)} />}
    </>
  );
}
