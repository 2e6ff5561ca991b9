/*
 * Puts the background tasks behind tabs and mounts only the chosen one. The image state is held
 * here, so it survives a change of tab, while LegacyTasks holds its own and starts afresh.
 */
import { Button } from "antd";
import { useState } from "react";
import { SensitiveTitleTasks } from "../../ai/title-sensitive-ui";
import { PageHeader } from "../../shared/page/page-header";
import { ImageTasks } from "./image-tasks";
import { LegacyTasks } from "./legacy-tasks";
import { useImageTasks } from "./use-image-tasks";
import "./tasks.css";

const TABS = [
  ["images", "图片任务"],
  ["legacy", "标题文案与历史任务"],
  ["titles", "标题与文案去敏感词"],
] as const;

/** The background work of the AI tools. */
export default function TasksPage() {
  // The type comes from TABS, so a new tab needs an entry there and a line below that renders it.
  const [tab, setTab] = useState<(typeof TABS)[number][0]>("images");
  // Called for each tab, as hooks must be; false stops the reading.
  const imageTasks = useImageTasks(tab === "images");
  return (
    <div className="tasks-page">
      <PageHeader title="AI 任务中心" description="按批次查看生成进度和人工验收结果。关闭此页面后，任务仍继续处理。" />
      <div className="task-tabs">
        {TABS.map(([key, caption]) => (
          <Button key={key} type={tab === key ? "primary" : "default"} aria-pressed={tab === key} onClick={() => setTab(key)}>{caption}</Button>
        ))}
      </div>
      {tab === "images" && <ImageTasks tasks={imageTasks} />}
      {tab === "legacy" && <LegacyTasks />}
      {tab === "titles" && <SensitiveTitleTasks />}
    </div>
  );
}
