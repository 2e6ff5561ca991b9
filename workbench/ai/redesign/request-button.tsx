/*
 * Renders a button that freezes the current product, pack and image lists into an origin when
 * clicked, and mounts the request dialog for as long as that origin is set. Closing the dialog
 * clears the origin, tells the parent through onChanged and then calls notify.
 */
import { Button } from "antd";
import { useState } from "react";
import type { RedesignEntry } from "../../../contracts/core/redesign";
import { notify } from "./redesign-signals";
import { GenerateDialog } from "./request-dialog";
import type { RequestOrigin } from "./use-redesign-request";

export interface BatchImagesButtonProps {
  productIds?: readonly string[];
  packId?: string;
  imageIds?: readonly string[];
  disabled?: boolean;
  onChanged?: () => void;
  label?: string;
  entry?: RedesignEntry;
}

/**
 * An explicit entry wins. Without a pack the result is "global" even if imageIds holds one image.
 * With a pack, exactly one id gives "single", while none or several give "pack".
 */
function entryOf({ entry, packId, imageIds }: BatchImagesButtonProps): RedesignEntry {
  if (entry) return entry;
  if (!packId) return "global";
  return imageIds?.length === 1 ? "single" : "pack";
}

/** Opens the request for redesigned images of products, a pack or single images. */
export function BatchImagesButton(props: BatchImagesButtonProps) {
  const { productIds = [], packId, imageIds = [], disabled = false, onChanged, label = "批量 AI 改图" } = props;
  // Fixed while the dialog is open: the screen behind it reads its lists anew.
  const [origin, setOrigin] = useState<RequestOrigin>();
  const entry = entryOf(props);
  return (
    <>
      <Button
        size={entry === "single" ? "small" : "middle"}
        disabled={disabled || (!packId && !productIds.length)}
        onClick={() => setOrigin({ entry, productIds, packId, imageIds })}
      >
        {label}
      </Button>
      {origin && (
        <GenerateDialog
          origin={origin}
          onClose={() => {
            // The same handler closes the request form and the review that may follow it, so
            // onChanged also fires when no run was started.
            setOrigin(undefined);
            onChanged?.();
            notify();
          }}
        />
      )}
    </>
  );
}
