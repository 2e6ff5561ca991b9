/*
 * Draws the tab for the Core's tasks: overview cards, status chips, tools, task cards, a pager and
 * the details dialog. useLegacyTasks owns the shared state, which the tools, the list and the
 * cards receive whole. Filters, pager and refresh go through show, which sets a new query and so
 * causes a new reading. Operations that change tasks go through act, which reports the outcome and
 * then sets the query too.
 */
import { FileTextOutlined } from "@ant-design/icons";
import { Alert, App, Button, Pagination } from "antd";
import { clearHistory, runPending } from "../../core-api/tasks";
import { formatDateTime } from "../../shared/date-time";
import { confirmWith } from "../../shared/page/confirm-with";
import { PAGE_SIZE_OPTIONS } from "../../shared/table/table";
import { TASK_FILTERS, type TaskFilter } from "./core-task";
import { TaskCard } from "./task-card";
import { TaskDetails } from "./task-details";
import { useLegacyTasks, type LegacyTasksState } from "./use-legacy-tasks";

/**
 * One fixed sentence for a failed reading, as the hook keeps only a `failed` flag and not the
 * cause.
 */
const FAILURE = "任务暂时未能加载，请检查服务状态后刷新。";

/**
 * The filters that get a large card. 失败 is captioned 需要处理 here and 失败 in the chips, yet both set
 * the same filter. `tone` only picks the CSS class.
 */
const OVERVIEW: readonly { key: TaskFilter; caption: string; note: string; tone: string }[] = [
  { key: "all", caption: "全部任务", note: "任务记录", tone: "all" },
  { key: "运行中", caption: "运行中", note: "正在生成", tone: "active" },
  { key: "完成", caption: "已完成", note: "结果已生成", tone: "done" },
  { key: "失败", caption: "需要处理", note: "查看原因后重试", tone: "attention" },
];

/** The Core's text tasks and its older image tasks. */
export function LegacyTasks() {
  // Called once for the whole tab. A second call in a part would poll a second time with a query
  // of its own, so the parts take `state` instead.
  const state = useLegacyTasks();
  // `counts` is undefined until the first good reading, and cards and chips then show a dash
  // instead of a false 0.
  const { query, counts, failed, show, readAt, total } = state;
  // A new filter starts at page 1, because the old page number may not exist in its list. The
  // pager does the same when the page size changes.
  const filterBy = (status: TaskFilter) => show({ status, page: 1 });
  return (
    <section className="legacy-tasks">
      <header className="legacy-header">
        <div>
          <small>TASK CENTER</small>
          <h3>AI任务中心</h3>
          <p>查看生成进度，集中处理需要关注的任务。</p>
        </div>
        <span className={`legacy-sync ${failed ? "is-failed" : ""}`}>{failed ? "同步暂不可用" : "自动刷新"}</span>
      </header>
      <div className="task-overview" role="group" aria-label="任务概览">
        {OVERVIEW.map(({ key, caption, note, tone }) => (
          <button
            key={key}
            type="button"
            className={`task-overview-card is-${tone}`}
            aria-pressed={query.status === key}
            onClick={() => filterBy(key)}
          >
            <span>{caption}</span>
            <strong>{counts?.[key] ?? "—"}</strong>
            <small>{note}</small>
          </button>
        ))}
      </div>
      <div className="task-toolbar">
        <div className="task-chips" role="group" aria-label="任务状态筛选">
          {TASK_FILTERS.map(({ key, caption }) => (
            <button key={key} type="button" aria-pressed={query.status === key} onClick={() => filterBy(key)}>
              <span>{caption}</span>
              <span>{counts?.[key] ?? "—"}</span>
            </button>
          ))}
        </div>
        <TaskTools state={state} />
      </div>
      {failed && (
        <Alert
          type="error"
          showIcon
          role="alert"
          title={FAILURE}
          action={<Button size="small" onClick={() => show({})}>重试加载</Button>}
        />
      )}
      <TaskList state={state} />
      <footer className="legacy-footer">
        <span className="muted-text">{readAt ? `最近同步 ${formatDateTime(readAt)}` : "正在加载任务"}</span>
        <Pagination
          size="small"
          current={query.page}
          pageSize={query.pageSize}
          total={total}
          showSizeChanger
          pageSizeOptions={PAGE_SIZE_OPTIONS}
          showTotal={(count) => `共 ${count} 条任务`}
          onChange={(page, pageSize) => show({ pageSize, page: pageSize === query.pageSize ? page : 1 })}
        />
      </footer>
      <TaskDetails task={state.shownTask} onClose={() => state.setShownTask(undefined)} />
    </section>
  );
}

/**
 * The operations on many tasks at once, plus a manual refresh that stays usable while one of them
 * runs.
 */
function TaskTools({ state }: { state: LegacyTasksState }) {
  // The modal from App.useApp sees the surrounding providers, which antd's static Modal.confirm
  // does not.
  const { modal } = App.useApp();
  // `busy` locks both operations, while `busyKey` tells which one runs. 运行待处理 is also off while
  // its count is 0 or not yet known.
  const { busy, busyKey, counts, act } = state;
  const clear = () =>
    confirmWith(modal, {
      title: "清理任务历史",
      content: "清理已完成、失败和已取消的任务记录，运行中的任务会保留。",
      okText: "清理",
      cancelText: "取消",
      okButtonProps: { danger: true },
      // The figure in the message comes from the answer: a deleted_count of 12 gives 已清理 12 条任务记录.
      // Clearing can shorten the list, hence page 1.
      onOk: () => act("clear", async () => `已清理 ${(await clearHistory()).deleted_count} 条任务记录`, { page: 1 }),
    });
  return (
    <div className="task-tools">
      <Button
        loading={busyKey === "pending"}
        disabled={busy || !counts?.待处理}
        onClick={() =>
          act("pending", async () => {
            // Awaited before the sentence is returned, so a rejected call ends in act's error
            // message and not in a report of success.
            await runPending({ limit: 20 });
            return "待处理任务已执行";
          })
        }
      >
        运行待处理
      </Button>
      <Button disabled={busy} onClick={clear}>清理历史</Button>
      <Button loading={state.loading} onClick={() => state.show({})}>刷新</Button>
    </div>
  );
}

/**
 * Chooses between placeholders, a notice and the cards. Tasks in hand win: neither a running nor a
 * failed reading hides them.
 */
function TaskList({ state }: { state: LegacyTasksState }) {
  const { tasks, loading, failed, query } = state;
  // `loading` starts as true in the hook, so the first render shows placeholders and not the
  // notice that there are no tasks.
  if (!tasks.length && loading) {
    return (
      <div className="task-cards" role="status" aria-label="正在加载任务">
        {[1, 2, 3, 4].map((card) => <div key={card} className="task-card is-placeholder" />)}
      </div>
    );
  }
  if (!tasks.length) {
    // With the filter 失败 the title reads 当前没有失败任务. The caption of `all` already ends in 任务, so it
    // is left out to avoid 当前没有全部任务任务.
    const caption = query.status === "all" ? "" : TASK_FILTERS.find(({ key }) => key === query.status)?.caption;
    return (
      <div className="state-view">
        <FileTextOutlined className="state-view-mark" />
        <strong>{failed ? "任务列表暂不可用" : `当前没有${caption}任务`}</strong>
        <p>{failed ? "点击刷新重新加载。" : "生成文案或图片后，可在这里查看进度与结果。"}</p>
      </div>
    );
  }
  // The task id as key lets a card keep its DOM when polling brings the list in another order.
  return <div className="task-cards">{tasks.map((task) => <TaskCard key={task.id} task={task} state={state} />)}</div>;
}
