/*
 * Renders an export button and its dialog, runs the export for the chosen scope and reports
 * progress and result. Opening the dialog copies the filters and ticked keys into state, and a run
 * works on that copy. The start function hands the page reader, the failure reader, an abort
 * signal and a save callback to exportPublishedRecords, while phase moves from idle to reading, to
 * saving if the host gets a workbook, and back to idle. One AbortController, held in a ref, links
 * the run to the cancel button and to unmounting; after an abort the outcome or error is dropped
 * without a message.
 */
import { ExportOutlined } from "@ant-design/icons";
import { App, Button, Modal, Radio } from "antd";
import { useEffect, useRef, useState } from "react";
import type { PublicationRecordQuery } from "../../contracts/core/publication";
import { readPublishFailures } from "../core-api/workflow-details";
import { hostBridge } from "../shared/bridge";
import { errorMessageOr } from "../shared/requests/error-message";
import { exportPublishedRecords, type CollectOptions, type ExportOutcome, type ExportProgress, type ExportScope } from "./publish-record-export";
import "./publish-record-export.css";

interface Props {
  disabled?: boolean;
  filters: PublicationRecordQuery;
  selectedKeys: readonly string[];
  fetchPage: CollectOptions["fetchPage"];
}

/**
 * Reading can be cancelled from the dialog, whereas saving disables its cancel button and close
 * icon until the host's save call settles.
 */
type Phase = "idle" | "reading" | "saving";

/** Writes publication records to an Excel workbook. */
export function PublishRecordExportButton({ disabled = false, fetchPage, ...now }: Props) {
  const { message } = App.useApp();
  const [open, setOpen] = useState(false);
  /** As they were when the dialog opened: the list behind it goes on. */
  const [{ filters, selectedKeys }, setAsked] = useState(now);
  const [scope, setScope] = useState<ExportScope>("all");
  const [phase, setPhase] = useState<Phase>("idle");
  const [progress, setProgress] = useState<ExportProgress>();
  // Holds the controller of the current run and is undefined between runs. A ref changes at once,
  // before the next render, so a second click can already see it.
  const running = useRef<AbortController>(undefined);
  // The cleanup reads the ref when the component unmounts, so it aborts whichever run is current
  // then, not the undefined of the first render.
  useEffect(() => () => running.current?.abort(), []);

  const show = () => {
    setAsked(now);
    // With three ticked keys the dialog starts on "selected"; with none it starts on "all", since
    // "selected" would be disabled.
    setScope(now.selectedKeys.length ? "selected" : "all");
    setProgress(undefined);
    setOpen(true);
  };
  // Closing also cancels. The ref stays set until the aborted run reaches its finally block, so a
  // dialog reopened at once still shows as busy until then.
  const close = () => {
    running.current?.abort();
    setOpen(false);
  };

  // An empty result and a canceled save both leave the dialog open, so another scope or another
  // try is one click away; only a written file closes it.
  const tell = (outcome: ExportOutcome) => {
    if ("empty" in outcome) {
      message.info(scope === "selected" ? "勾选记录已不存在，请刷新列表后重试。" : "当前导出范围没有发布记录。");
    } else if (!outcome.canceled) {
      const { count, skipped } = outcome;
      // Five ticked keys of which two are gone give count 3 and skipped 2, hence the warning
      // instead of the plain success text.
      if (skipped) message.warning(`已导出 ${count} 条发布记录；${skipped} 条勾选记录已不存在。`);
      else message.success(`已导出 ${count} 条发布记录`);
      setOpen(false);
    }
  };

  const start = async () => {
    if (running.current) return;
    const controller = new AbortController();
    const { signal } = controller;
    running.current = controller;
    setPhase("reading");
    setProgress(undefined);
    // Undefined without a host that can save. It is passed on as it is, and exportPublishedRecords
    // raises the error after it has read the rows.
    const save = hostBridge()?.exportPublishedRecords;
    try {
      const outcome = await exportPublishedRecords({
        scope,
        filters,
        selectedKeys,
        fetchPage,
        fetchFailures: readPublishFailures,
        signal,
        onProgress: (now) => !signal.aborted && setProgress(now),
        saveWorkbook:
          save &&
          ((payload) => {
            // Set inside the callback because only exportPublishedRecords knows when reading has
            // ended and there are rows to save.
            setPhase("saving");
            return save(payload);
          }),
      });
      if (!signal.aborted) tell(outcome);
    } catch (error) {
      // Cancelling makes the pending calls or throwIfAborted reject; that is the user's own wish,
      // so it is neither logged nor shown.
      if (signal.aborted) return;
      console.error("The publication records could not be exported", error);
      message.error(errorMessageOr(error, "发布记录导出失败，请重试。"));
    } finally {
      // Runs on each way out, the early return above included. Were the ref left set, the guard at
      // the top of start would refuse every later run.
      running.current = undefined;
      setPhase("idle");
    }
  };

  const busy = phase !== "idle";
  return (
    <>
      <Button icon={<ExportOutlined />} disabled={disabled} loading={busy} onClick={show}>
        批量导出记录
      </Button>
      <Modal
        title="批量导出发布记录"
        width={570}
        centered
        open={open}
        onCancel={close}
        closable={phase !== "saving"}
        keyboard={!busy}
        mask={{ closable: !busy }}
        cancelText={busy ? "取消导出" : "取消"}
        cancelButtonProps={{ disabled: phase === "saving" }}
        okText="导出 Excel"
        confirmLoading={busy}
        okButtonProps={{ disabled: scope === "selected" && !selectedKeys.length }}
        onOk={() => void start()}
      >
        <Radio.Group
          className="record-export-scopes"
          value={scope}
          disabled={busy}
          onChange={({ target }) => setScope(target.value as ExportScope)}
        >
          {scopeChoices(selectedKeys.length).map(({ value, title, description }) => (
            <Radio
              key={value}
              value={value}
              className={value === scope ? "is-selected" : ""}
              disabled={busy || (value === "selected" && !selectedKeys.length)}
            >
              <strong>{title}</strong>
              <span>{description}</span>
            </Radio>
          ))}
        </Radio.Group>
        <p className="record-export-note">
          成功、失败、待处理等状态均可导出；每条发布记录一行，包含失败阶段、失败原因、货号、店铺、价格和时间。
        </p>
        <p className="record-export-status" role="status">
          {statusText(phase, progress)}
        </p>
      </Modal>
    </>
  );
}

const scopeChoices = (ticked: number): { value: ExportScope; title: string; description: string }[] => [
  { value: "all", title: "导出全部记录", description: "当前账号本机的全部发布记录，包含所有状态、店铺、站点和分页。" },
  { value: "filtered", title: "按当前筛选导出", description: "沿用列表的搜索词、状态、发布模式、店铺和站点，包含所有分页。" },
  { value: "selected", title: `导出已勾选记录（${ticked} 条）`, description: "导出勾选的发布记录，支持跨页选择。" },
];

/**
 * Saving is tested first because progress still holds the last page's numbers by then. After the
 * first page of 101 records with 4 of them ticked, the reading text shows 100 / 101 and 4.
 */
function statusText(phase: Phase, progress: ExportProgress | undefined): string {
  if (phase === "saving") return "请选择 Excel 文件的保存位置…";
  if (phase === "idle") return "";
  if (!progress) return "正在读取发布记录…";
  return `已读取 ${progress.received} / ${progress.total} 条，已整理 ${progress.exported} 条导出记录`;
}
