import { App, Button } from "antd";
import { useEffect, useRef, useState } from "react";
import { announceCatalogChange, repairSourceTitles } from "./catalog-api";
import { CountedCaption } from "../../shared/counted-caption";
import { KeywordDialog } from "./keyword-dialog";
import { TagsDialog, type CatalogDialogProps } from "./tags-dialog";
import "./catalog.css";

type Props = Omit<CatalogDialogProps, "onClose"> & { disabled?: boolean };

/** Tags and title phrases for the ticked products. */
export function CatalogBulkActions({ disabled = false, ...dialog }: Props) {
  /** What a dialog works on is settled when it opens; the ticks go with every refresh of the list. */
  const [open, setOpen] = useState<{ dialog: "tags" | "keyword"; productIds: readonly string[] } | null>(null);
  useSourceTitleRepair(dialog.rows.length > 0, dialog.onChanged);
  const count = dialog.productIds.length;
  const show = (name: "tags" | "keyword") => setOpen({ dialog: name, productIds: dialog.productIds });
  const opened = open && { ...dialog, productIds: open.productIds, onClose: () => setOpen(null) };

  return (
    <>
      <Button disabled={disabled} onClick={() => show("tags")}>
        <CountedCaption caption="标签管理" count={count} />
      </Button>
      <Button disabled={disabled || !count} onClick={() => show("keyword")}>
        <CountedCaption caption="标题加热搜词" count={count} />
      </Button>
      {opened && open.dialog === "tags" && <TagsDialog {...opened} />}
      {opened && open.dialog === "keyword" && <KeywordDialog {...opened} />}
    </>
  );
}

/** Earlier versions wrote phrases into the collected titles; the Core takes them out, once per visit. */
function useSourceTitleRepair(hasRows: boolean, onChanged: CatalogDialogProps["onChanged"]): void {
  const { message } = App.useApp();
  const asked = useRef(false);
  const latestOnChanged = useRef(onChanged);
  useEffect(() => {
    latestOnChanged.current = onChanged;
  });
  useEffect(() => {
    if (!hasRows || asked.current) return;
    asked.current = true;
    repairSourceTitles()
      .then(async ({ changed }) => {
        if (!changed) return;
        message.success(`已恢复 ${changed} 个原采集标题；准备发布标题保留`);
        await announceCatalogChange();
        await latestOnChanged.current();
      })
      .catch(() => {}); // The next visit asks again.
  }, [hasRows, message]);
}
