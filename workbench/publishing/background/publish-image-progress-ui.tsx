/*
 * Shows the upload progress of a draft's images, recounted from its form on each render, with no
 * state of its own. The summary supplies the figures and the list of images, and the pipeline step
 * only decides whether an upload is said to be under way. A form that cannot be read and a form
 * without images each get a short status line instead of the progress section.
 */
import type { PipelineStep, PublishDraft } from "../../../contracts/core/publication";
import { CountedProgress } from "./counted-progress";
import { summarizePublishImages, type PublishImageState } from "./publish-image-progress-data";
import "./publish-image-progress.css";

const STATE_TEXTS: Readonly<Record<PublishImageState, string>> = {
  ready: "已就绪",
  failed: "失败，等待重试",
  pending: "待处理",
};

/** How many of a draft's images have reached SHEIN. */
export function PublishImageProgress({ draft, step }: { draft: PublishDraft; step: PipelineStep }) {
  const summary = summarizePublishImages(draft.form);
  // Must come before the destructuring, since the summary is undefined for an unreadable form.
  if (!summary) return <div role="status">图片进度暂不可用，请刷新</div>;
  const { total, ready, failed, remaining, percent, items } = summary;
  // Zero images leave percent absent, so this return also keeps "undefined%" out of the header
  // below.
  if (!total) return <div role="status">等待生成上传图片清单</div>;
  return (
    <section className="publish-image-progress" aria-label="图片上传进度">
      <header>
        <strong>
          图片就绪 {ready} / {total} 张
        </strong>
        <span>{percent}%</span>
      </header>
      <CountedProgress label="已就绪图片" value={ready} total={total} />
      <div>
        剩余 {remaining} 张{failed > 0 && ` · 失败 ${failed} 张`}
        {step.status === "运行中" && remaining > 0 && " · 正在上传或转存"}
      </div>
      <small>按实际回执更新，已上传和复用的图片均计入已就绪。</small>
      <details>
        <summary>查看每张图片状态</summary>
        <ol>
          {items.map(({ ordinal, label, state }) => (
            <li key={ordinal} className={state}>
              第 {ordinal} 张{label && ` · ${label}`}：{STATE_TEXTS[state]}
            </li>
          ))}
        </ol>
      </details>
    </section>
  );
}
