/*
 * Drives one export at a time: start collects the selection, hands it to the host and reports the
 * result, while a dialog shows the phase the host sends. Ticked products go first; without any, a
 * stored catalog tag is resolved to ids here, and otherwise the selection stays empty and the
 * filters decide. A cancellation has to work in both stages, so stop sets a flag for the
 * collecting and also tells the host.
 */
import { App, Button, Modal, Spin } from "antd";
import { useCallback, useEffect, useRef, useState } from "react";
import type { MiaoshouExportResult } from "../../../contracts/bridge";
import { hostBridge } from "../../shared/bridge";
import { errorMessageOr } from "../../shared/requests/error-message";
import { storedCatalogTag } from "../catalog/tag-choice";
import type { LibraryFilters } from "../use-library-list";
import { productIdsWithTag } from "./export-selection";

/** Exports the ticked products, or all that the filters cover, as an archive for the Miaoshou ERP. */
export function useMiaoshouExport(market: string, tickedIds: readonly string[], appliedFilters: () => LibraryFilters) {
  const { message, modal } = App.useApp();
  const [phase, setPhase] = useState("");
  const [exporting, setExporting] = useState(false);
  // A ref and not the exporting state: a second click before the next render, and the cleanup on
  // leaving, must see the present value.
  const running = useRef(false);
  const cancelled = useRef(false);

  const stop = useCallback(() => {
    // The flag does not break off the collecting; start reads it once the ids are there.
    cancelled.current = true;
    void hostBridge()?.cancelMiaoshouExport();
  }, []);

  useEffect(() => {
    // With a total, phase "x" at 3 of 10 reads "x（3/10）"; with a total of 0 the phase stands
    // alone. A host without this event is tolerated.
    const unsubscribe = hostBridge()?.onMiaoshouExportProgress?.(({ phase, current, total }) =>
      setPhase(total ? `${phase}（${current}/${total}）` : phase),
    );
    return () => {
      unsubscribe?.();
      // Leaving the page ends a running export. As stop keeps its identity, this cleanup does not
      // run on ordinary renders.
      if (running.current) stop();
    };
  }, [stop]);

  const report = (result: MiaoshouExportResult) => {
    // Serves both endings: the host's own answer and the cancellation that start notices before
    // calling it.
    if (result.canceled) {
      message.info("已取消妙手导出");
      return;
    }
    const { productCount, skuCount, heatImageCount, warnings } = result;
    modal.success({
      title: "妙手素材包已导出",
      okText: "我知道了",
      content: (
        <>
          <p>{`共 ${productCount} 个商品、${skuCount} 个 SKU、${heatImageCount} 张热图。`}</p>
          <p>使用采集原价和原币种；在妙手的“本地素材包导入”上传 ZIP。</p>
          {warnings.length > 0 && <p>{`有 ${warnings.length} 项资料提示，详见压缩包内“导出清单.json”。`}</p>}
        </>
      ),
    });
  };

  const start = async () => {
    if (running.current) return;
    // Checked before any state changes, so an old host gives a message and no dialog opens.
    const exportMiaoshou = hostBridge()?.exportMiaoshou;
    if (!exportMiaoshou) {
      message.error("请使用支持妙手导出的新版工作台");
      return;
    }
    running.current = true;
    // Without this reset an earlier cancellation would end the new export as well.
    cancelled.current = false;
    setPhase("选择保存位置");
    setExporting(true);
    try {
      const filters = appliedFilters();
      const tag = storedCatalogTag(market);
      // With no ticks and a tag, the tag's ids are collected, and that throws rather than return
      // an empty list. With ticks the tag is ignored.
      const selection = !tickedIds.length && tag ? await productIdsWithTag(market, tag, filters) : [...tickedIds];
      // The host knows nothing yet of an export that was cancelled while its products were collected.
      if (cancelled.current) {
        report({ canceled: true });
        return;
      }
      report(
        await exportMiaoshou({
          selection,
          filters: {
            target_market: market,
            search: filters.search,
            workflow_status: filters.workflowStatus,
            source_platform: filters.sourcePlatform,
          },
        }),
      );
    } catch (error) {
      message.error(errorMessageOr(error, "妙手导出失败，请重试"));
    } finally {
      // Runs after success, failure and cancellation alike; otherwise the next start would return
      // at once.
      running.current = false;
      setExporting(false);
    }
  };

  const cancel = () => {
    // The dialog stays open with this text until start has finished, since only its end clears
    // exporting.
    setPhase("正在取消");
    stop();
  };

  const exportDialog = (
    <Modal
      open={exporting}
      title="导出妙手素材包"
      centered
      closable={false}
      keyboard={false}
      mask={{ closable: false }}
      footer={<Button onClick={cancel}>取消导出</Button>}
    >
      <div className="miaoshou-progress">
        <Spin />
        <div role="status">
          <strong>{phase}</strong>
          <p className="muted-text">正在整理商品资料、图片和当前热图，请稍候。</p>
        </div>
      </div>
    </Modal>
  );
  return { startExport: () => void start(), exporting, exportDialog };
}
