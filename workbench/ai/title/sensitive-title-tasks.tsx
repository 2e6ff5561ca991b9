/*
 * Lists the background checks with their counts, lets the user stop one and keeps the list fresh
 * by polling. One controller does the reading and stopping and gets setTasks as its onChange, so
 * the list is rendered from the state it reports. Each Job sends its stop requests and refreshes
 * back to that same controller.
 */
import { Button } from "antd";
import { useEffect, useState } from "react";
import type { TitleSensitiveJob } from "../../../contracts/core/title-sensitive";
import { listTitleJobs, stopTitleJob } from "./title-sensitive-api";
import { ErrorBox } from "../../shared/page/error-box";
import { EmptyState } from "../../shared/page/state-view";
import { useVisibilityPolling } from "../../shared/requests/visibility-polling";
import { createTitleTaskController, titleTaskSummary, type TitleTasks } from "../title-task-controller";
import { titleStatusText } from "./status-text";
import "./title-tools.css";

const PERIOD_MS = 2_500;
/**
 * Loading starts as true, so the first render shows neither the empty state nor a usable refresh
 * button before anything has been read.
 */
const NOTHING_READ: TitleTasks = { jobs: [], error: "", loading: true, pending: [], uncertain: [] };

type Controller = ReturnType<typeof createTitleTaskController>;

/** The background checks of titles and texts. */
export function SensitiveTitleTasks() {
  const [tasks, setTasks] = useState(NOTHING_READ);
  // The initializer function lets React keep one controller over all renders, so polling, buttons
  // and cleanup address the same one.
  const [controller] = useState<Controller>(() =>
    createTitleTaskController({ read: listTitleJobs, stop: stopTitleJob, onChange: setTasks }),
  );
  useEffect(() => {
    void controller.refresh();
    // Handed over uncalled for React to run at unmount. Like refresh in the click handlers, it is
    // called without its object, so it must not depend on "this".
    return controller.dispose;
  }, [controller]);
  // Not awaited: the controller itself knows which read is under way, and a stop gives the one before it up.
  useVisibilityPolling(() => void controller.refresh(), { intervalMs: PERIOD_MS, runWhenVisible: false });

  const { error, loading } = tasks;
  // Jobs without products are hidden, and a list holding nothing else counts as empty.
  const jobs = tasks.jobs.filter(({ total }) => total > 0);
  return (
    <section className="ts-tasks">
      <header>
        <h3>标题与文案去敏感词任务</h3>
        <Button disabled={loading} onClick={controller.refresh}>{loading ? "正在刷新…" : "刷新任务状态"}</Button>
      </header>
      <ErrorBox message={error} onRetry={controller.refresh} />
      {jobs.map((job) => <Job key={job.id} job={job} tasks={tasks} controller={controller} />)}
      {!jobs.length && !loading && (
        <EmptyState title={error ? "暂未读取到任务，请刷新核对。" : "暂无标题文案检查任务。"} />
      )}
    </section>
  );
}

/**
 * A stop request outranks the active flag. With in_flight at 2 a stopped job reads as winding
 * down, at 0 as stopped; needsCheck matters only for a job that ended without a stop.
 */
function headingOf({ stop_requested, in_flight, active }: TitleSensitiveJob, needsCheck: boolean): string {
  if (stop_requested) return in_flight > 0 ? "后续已停止，当前处理收尾中" : "已停止后续";
  if (active) return "后台处理中";
  return needsCheck ? "处理结束，部分需核对" : "处理结束";
}

function Job({ job, tasks, controller }: { job: TitleSensitiveJob; tasks: TitleTasks; controller: Controller }) {
  // One failed and no partial product make a sum of 1 below, which is enough for the heading to
  // ask for a check.
  const { done, partial, failed, cancelled, queued, running } = titleTaskSummary(job);
  const pending = tasks.pending.includes(job.id);
  // An uncertain stop locks the stop button and brings up a second button that only refreshes, so
  // the state is read again before another stop can be requested.
  const uncertain = tasks.uncertain.includes(job.id);
  let stopCaption = "停止后续商品";
  if (uncertain) stopCaption = "停止结果待核对";
  // Comes last so that a job in both lists reads as being stopped.
  if (pending) stopCaption = "正在停止…";
  return (
    <article className="ts-job">
      <div className="ts-job-head">
        <strong>{headingOf(job, failed + partial > 0)}</strong>
        {uncertain && <Button size="small" disabled={tasks.loading} onClick={controller.refresh}>核对停止状态</Button>}
        {job.active && !job.stop_requested && (
          <Button size="small" loading={pending} disabled={pending || uncertain} onClick={() => controller.requestStop(job.id)}>
            {stopCaption}
          </Button>
        )}
      </div>
      <p>{`共 ${job.total} 个商品 · 已完成 ${done} · 待核对 ${partial} · 失败 ${failed} · 已停止 ${cancelled}`}</p>
      <p className="muted-text">{`排队 ${queued} · 正在处理 ${running} · AI 模型请求 ${job.model_calls ?? 0} 次`}</p>
      {job.stop_message && <p>{job.stop_message}</p>}
      {job.stop_requested && job.in_flight > 0 && (
        <p className="muted-text">当前模型处理正在结束，停止后的返回不会修改商品，也不会启动后续请求。</p>
      )}
      <ul>
        {job.items.map((item) => (
          <li key={item.id}>
            <span title={item.product_title}>{item.product_title || "商品资料已移除"}</span>
            <span className={item.state === "failed" ? "ts-error" : "muted-text"}>
              {`${item.state === "failed" ? "检查失败" : titleStatusText(item)}${item.error ? `：${item.error}` : ""}`}
            </span>
          </li>
        ))}
      </ul>
    </article>
  );
}
