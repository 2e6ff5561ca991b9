/*
 * Shows the heat image library of the active market and opens the dialogs that add, edit, delete
 * or switch images by tag. The library hook supplies the list and the filter, while paging, the
 * open dialog and the report of failed images are kept here. Changes go to the server first and
 * the list is then read again, so rows are never altered locally. One dialog value decides which
 * dialog is shown, so two cannot be open together.
 */
import { App } from "antd";
import { useCallback, useState } from "react";
import type { HeatMapItem } from "../../contracts/core/heat-maps";
import { deleteHeatMap, updateHeatMap } from "../core-api/heat-maps";
import { useActiveMarket } from "../market/active-market";
import { errorMessageOr } from "../shared/requests/error-message";
import { ConfirmAction } from "../shared/page/confirm-action";
import { PageHeader } from "../shared/page/page-header";
import { useGuardedOperation } from "../shared/requests/use-guarded-operation";
import { FailedImages } from "./heat-maps/failed-images";
import { HeatMapDialog } from "./heat-maps/heat-map-dialog";
import { HeatSubject } from "./heat-maps/heat-subject";
import { StatusByTagDialog } from "./heat-maps/status-by-tag-dialog";
import { useHeatLibrary, type LibraryFilter } from "./heat-maps/use-heat-library";
import { HeatLibraryView } from "./heatmap-library-view";
import "./heat-maps/heat-maps.css";

/**
 * Ties the item to the two dialogs that need one, so "edit" and "delete" cannot be opened without
 * it.
 */
type OpenDialog = { name: "add" | "by-tag" } | { name: "edit" | "delete"; item: HeatMapItem };

/** The images that fill the heat slots of the active market's material packs. */
export default function HeatMapsPage() {
  const { message } = App.useApp();
  const { activeMarket } = useActiveMarket();
  const { items, tags, loading, failure, filter, setFilter, reload } = useHeatLibrary(activeMarket);
  const [{ page, pageSize }, setPaging] = useState({ page: 1, pageSize: 12 });
  const [dialog, setDialog] = useState<OpenDialog>();
  const [failedImages, setFailedImages] = useState<string[]>([]);
  const { busy, run } = useGuardedOperation();
  const close = () => setDialog(undefined);

  // A new page size leads back to page 1, since the old number would point at other images: page 3
  // of 12 starts at image 25, page 3 of 24 at image 49. The updater form reads the current size,
  // so the callback can stay the same between renders.
  const changePage = useCallback(
    (next: number, size: number) => setPaging((current) => ({ page: size === current.pageSize ? next : 1, pageSize: size })),
    [],
  );
  // Goes back to the first page, as the narrowed list may not reach the current one.
  const changeFilter = (change: Partial<LibraryFilter>) => {
    setFilter({ ...filter, ...change });
    setPaging({ page: 1, pageSize });
  };

  // The dialog closes at once and does not wait for the list.
  const closeAndReload = () => {
    close();
    void reload();
  };

  const toggle = (item: HeatMapItem) =>
    run(async () => {
      // Whatever is not "启用" is switched on.
      const status = item.status === "启用" ? "禁用" : "启用";
      try {
        await updateHeatMap(item.id, { status });
        // Awaited inside the guarded run, so the success message appears only after the list was
        // read again.
        await reload();
        message.success(`热图已${status}`);
      } catch (error) {
        message.error(errorMessageOr(error, "状态更新失败"));
      }
    });

  return (
    <>
      <PageHeader title="防铺货核价图管理" />
      <FailedImages failures={failedImages} onClose={() => setFailedImages([])} />
      <HeatLibraryView
        items={items}
        loading={loading || busy}
        failure={failure}
        market={activeMarket}
        tags={tags}
        status={filter.status}
        tag={filter.tag}
        page={page}
        pageSize={pageSize}
        onPageChange={changePage}
        onStatusChange={(status) => changeFilter({ status })}
        onTagChange={(tag) => changeFilter({ tag })}
        onAdd={() => setDialog({ name: "add" })}
        onBatchEdit={() => setDialog({ name: "by-tag" })}
        onEdit={(item) => setDialog({ name: "edit", item })}
        onToggle={(item) => void toggle(item)}
        onDelete={(item) => setDialog({ name: "delete", item })}
        onChanged={reload}
      />
      {(dialog?.name === "add" || dialog?.name === "edit") && (
        <HeatMapDialog
          item={"item" in dialog ? dialog.item : undefined}
          market={activeMarket}
          tags={tags}
          onClose={close}
          onSaved={(failures) => {
            // Only adding returns to page 1 and replaces the failure report; an edit leaves the
            // seller on the same page with any earlier report still open.
            if (dialog.name === "add") {
              setPaging({ page: 1, pageSize });
              setFailedImages(failures);
            }
            closeAndReload();
          }}
        />
      )}
      {dialog?.name === "by-tag" && (
        <StatusByTagDialog market={activeMarket} tags={tags} tag={filter.tag} onClose={close} onSaved={closeAndReload} />
      )}
      {dialog?.name === "delete" && (
        <ConfirmAction
          title="删除热图"
          confirm="删除"
          failure="操作失败"
          action={async () => {
            // Not caught here: a rejection goes on to ConfirmAction, and the success message, the
            // closing and the reload are skipped.
            await deleteHeatMap(dialog.item.id);
            message.success("热图已删除");
            closeAndReload();
          }}
          onClose={close}
        >
          <HeatSubject items={[dialog.item]} />
          确认删除这张热图及其本地图片文件？
        </ConfirmAction>
      )}
    </>
  );
}
