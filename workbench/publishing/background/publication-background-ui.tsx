/*
 * Puts a button on the page and behind it a dialog for choosing and following one publication
 * batch. All state comes from usePublicationBatches: the chooser writes the selection through
 * `select`, and the batch that was read comes back as `detail`. The dialog then shows an error,
 * the batch, a loading sign or an empty note, depending on what is known.
 */
import { ClockCircleOutlined } from "@ant-design/icons";
import { Button, Select } from "antd";
import { ErrorBox } from "../../shared/page/error-box";
import { LockedModal } from "../../shared/page/locked-modal";
import { EmptyState, LoadingState } from "../../shared/page/state-view";
import { PublicationBatchDetail } from "./publication-batch-detail";
import { batchCaption } from "./publication-batch-view";
import { usePublicationBatches } from "./use-publication-batches";
import "./publication-background.css";

/** Opens the batches that the Core works through in the background. */
export function PublicationBatchesButton() {
  // The whole object goes on to the detail view, so that its paging, refresh and steering work on
  // the batch selected here.
  const state = usePublicationBatches();
  const { open, show, close, batches, selectedId, detail, loading, error } = state;

  // With a batch on show the error box has no retry, since the detail brings its own refresh
  // button. The loading sign stands in only while there is neither batch nor error, and the empty
  // note waits until loading has ended without an error, so a failed list isn't taken for an empty
  // one.
  return (
    <>
      <Button icon={<ClockCircleOutlined />} onClick={show}>
        后台发布批次
      </Button>
      <LockedModal
        title="后台批量发布"
        width={880}
        mask={{ closable: true }}
        open={open}
        onCancel={close}
        footer={
          <Button type="primary" onClick={close}>
            关闭，后台继续
          </Button>
        }
      >
        <div className="publication-background publication-simple">
          <p className="publication-note">关闭窗口后继续发布，请保持软件运行和网络连接。</p>
          <div className="publication-chooser">
            <span>发布批次</span>
            <Select
              aria-label="最近发布批次"
              value={selectedId}
              onChange={state.select}
              options={[
                { value: "", label: loading ? "正在加载…" : "请选择批次" },
                ...batches.map((batch) => ({ value: batch.id, label: batchCaption(batch) })),
              ]}
            />
            {state.hasMore && (
              <Button disabled={loading} onClick={state.listMore}>
                更早批次
              </Button>
            )}
          </div>
          <ErrorBox message={error} onRetry={detail ? undefined : state.refresh} />
          {detail && <PublicationBatchDetail batch={detail} state={state} />}
          {!detail && !error && (loading || selectedId) && <LoadingState />}
          {!loading && !error && !batches.length && <EmptyState title="暂无发布批次" />}
        </div>
      </LockedModal>
    </>
  );
}
