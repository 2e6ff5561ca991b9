/*
 * Shows the prompt templates as cards that can be filtered, edited, previewed, copied, deleted or
 * made the default. usePromptTemplates owns the list: the card actions that alter a template run
 * through its change, which reads the whole list again after success, while the edit dialog saves
 * by itself and then asks for a reload. Filtering works on the loaded list without a new request.
 * Readings and previews each have a controller, by which outdated answers are dropped.
 */
import { App, Button, Input, Modal, Space, Spin, Switch } from "antd";
import { useCallback, useEffect, useRef, useState } from "react";
import type { ComposedPrompt, PromptTemplate } from "../../contracts/core/prompts";
import { composePrompt, createPrompt, deletePrompt, listPrompts, updatePrompt } from "../core-api/prompts";
import { bringIntoView } from "../shared/document/bring-into-view";
import { useLatestRequestController } from "../shared/requests/latest-request";
import { confirmWith } from "../shared/page/confirm-with";
import { PageHeader } from "../shared/page/page-header";
import { StaleListAlert } from "../shared/page/stale-list-alert";
import { EmptyState, ErrorState, LoadingState } from "../shared/page/state-view";
import { useLostAnswers } from "../shared/requests/use-lost-answers";
import { useReportFailure } from "../shared/requests/use-report-failure";
import { PromptTemplateCard } from "./prompts/template-card";
import { PromptTemplateDialog } from "./prompts/template-dialog";
import { buildTemplateCopy, previewComposition, shownTemplates, type TemplateFilter } from "./prompts/template-rules";
import "./prompts/prompts.css";

/**
 * The literal types kept by "as const" let each kind be passed to setFilter without a cast.
 */
const KINDS = [
  ["all", "全部模板"],
  ["text", "文案模板"],
  ["image", "图片模板"],
] as const;

function usePromptTemplates() {
  const { message } = App.useApp();
  const report = useReportFailure();
  const [templates, setTemplates] = useState<PromptTemplate[]>([]);
  const [loading, setLoading] = useState(true);
  const [failure, setFailure] = useState("");
  const readings = useLatestRequestController();
  // A ref rather than state, so a second click sees the entry at once, without waiting for a
  // render.
  const running = useRef(new Set<string>());

  const read = useCallback(() => {
    const { isCurrent } = readings.begin();
    // Both outcomes are handled here, so a failed request does not reject the returned promise and
    // callers need not catch it.
    return listPrompts().then(
      (found) => {
        // An outdated answer leaves loading alone as well, because the newer reading will end it.
        if (!isCurrent()) return;
        setTemplates(found);
        setFailure("");
        setLoading(false);
      },
      (error: unknown) => {
        if (!isCurrent()) return;
        // The templates of the last successful reading are kept. The page shows them below a
        // notice and falls back to the full error state only when there are none.
        setFailure(report("提示词模板加载失败", error));
        setLoading(false);
      },
    );
  }, [readings, report]);
  useEffect(() => void read(), [read]);
  useLostAnswers(read);

  /** Once at a time under the same name. A new reading follows, since one change may alter other templates as well. */
  async function change(name: string, operation: () => Promise<unknown>, done: string, failed: string): Promise<void> {
    // The name holds the action and the id: a running "copy 7" blocks another copy of template 7,
    // but not "delete 7". A blocked call ends silently.
    if (running.current.has(name)) return;
    running.current.add(name);
    try {
      await operation();
      void message.success(done);
      // reload is assigned further down, which works because change is called only after the hook
      // has run through. It is not awaited, so the name is free again while the list is still
      // being read.
      reload();
    } catch (error) {
      report(failed, error);
    }
    // Failures get here too, since the catch does not rethrow. Otherwise one failed change would
    // block its name for as long as the page is mounted.
    running.current.delete(name);
  }

  const reload = () => {
    setLoading(true);
    void read();
  };
  return { templates, loading, failure, reload, change };
}

export default function PromptsPage({ embedded = false }: { embedded?: boolean }) {
  const { modal } = App.useApp();
  const report = useReportFailure();
  const { templates, loading, failure, reload, change } = usePromptTemplates();
  const [filter, setFilter] = useState<TemplateFilter>({ kind: "all", search: "", onlyDefaults: true });
  const [edited, setEdited] = useState<PromptTemplate>();
  const [preview, setPreview] = useState<ComposedPrompt>();
  const [copying, setCopying] = useState("");
  /** The new copy, until it has come into view. */
  const [copied, setCopied] = useState("");
  // Serves as the ref of the new card: React calls it with the element once that card is mounted,
  // and with null when the ref is taken away. The function must stay the same between renders,
  // since React would call a new one again each time.
  const showCopy = useCallback((card: HTMLElement | null) => {
    bringIntoView(card);
    setCopied("");
  }, []);
  const shown = shownTemplates(templates, filter);

  // If a second preview is asked for before the first is answered, the first one's result and its
  // error are both ignored.
  const previews = useLatestRequestController();

  const showPreview = (template: PromptTemplate) => {
    const { isCurrent } = previews.begin();
    composePrompt(previewComposition(template.id)).then(
      (composed) => isCurrent() && setPreview(composed),
      (error: unknown) => isCurrent() && report("提示词预览失败", error),
    );
  };

  const makeDefault = (template: PromptTemplate) =>
    change(`default ${template.id}`, () => updatePrompt(template.id, { is_default: true }), "默认模板已更新", "默认模板设置失败");

  async function copy(template: PromptTemplate): Promise<void> {
    setCopying(template.id);
    const create = async () => {
      // The kind and the search text can stay, because the copy keeps the type and its name begins
      // with that of the original.
      setFilter((current) => ({ ...current, onlyDefaults: false })); // It would hide the copy.
      // The id is set before change reloads the list, so the ref is already waiting when the new
      // card is first rendered.
      setCopied((await createPrompt(buildTemplateCopy(template))).id);
    };
    await change(`copy ${template.id}`, create, "已创建自定义提示词副本", "创建副本失败");
    // change resolves after a failure as well, so the button stops loading either way.
    setCopying("");
  }

  const remove = (template: PromptTemplate) =>
    confirmWith(modal, {
      title: "删除提示词模板",
      subject: template.name,
      content: "删除后已生成的采集素材包会保留文案和最终 Prompt，但不再关联该模板。",
      okText: "删除",
      okButtonProps: { danger: true },
      cancelText: "取消",
      // The promise handed to confirmWith also resolves when the deletion fails, because change
      // reports the failure instead of throwing it.
      onOk: () => change(`delete ${template.id}`, () => deletePrompt(template.id), "模板已删除", "模板删除失败"),
    });

  // Loading and error states take the whole area only while no templates are held; later readings
  // just put a spinner over the cards. The empty state covers both a filter without a match and a
  // list that is itself empty.
  return (
    <>
      {embedded ? (
        <header className="prompt-settings-header">
          <h4>提示词设置</h4>
        </header>
      ) : (
        <PageHeader title="提示词模板" />
      )}
      <div className="prompt-toolbar">
        <Input.Search
          allowClear
          placeholder="搜索提示词名称"
          value={filter.search}
          onChange={(event) => setFilter({ ...filter, search: event.target.value })}
        />
        <Space.Compact>
          {KINDS.map(([kind, caption]) => (
            <Button
              key={kind}
              type={filter.kind === kind ? "primary" : "default"}
              aria-pressed={filter.kind === kind}
              onClick={() => setFilter({ ...filter, kind })}
            >
              {caption}
            </Button>
          ))}
        </Space.Compact>
        <label className="prompt-only-defaults">
          <span>仅展示默认提示词</span>
          <Switch checked={filter.onlyDefaults} onChange={(onlyDefaults) => setFilter({ ...filter, onlyDefaults })} />
        </label>
      </div>
      <Spin spinning={loading && templates.length > 0}>
        {failure && templates.length > 0 && <StaleListAlert failure={failure} onRetry={reload} />}
        {loading && templates.length === 0 ? (
          <LoadingState text="正在读取提示词模板…" />
        ) : failure && templates.length === 0 ? (
          <ErrorState message={failure} onRetry={reload} />
        ) : shown.length === 0 ? (
          <EmptyState title="没有匹配的提示词，请更换筛选条件。" />
        ) : (
          <div className="prompt-cards">
            {shown.map((template) => (
              <PromptTemplateCard
                key={template.id}
                template={template}
                ref={copied === template.id ? showCopy : undefined}
                copying={copying === template.id}
                onEdit={() => setEdited(template)}
                onPreview={() => showPreview(template)}
                onMakeDefault={() => makeDefault(template)}
                onCopy={() => copy(template)}
                onDelete={() => remove(template)}
              />
            ))}
          </div>
        )}
      </Spin>
      {edited && (
        <PromptTemplateDialog
          template={edited}
          onClose={() => setEdited(undefined)}
          onSaved={() => {
            setEdited(undefined);
            reload();
          }}
        />
      )}
      {preview && <PreviewDialog preview={preview} onClose={() => setPreview(undefined)} />}
    </>
  );
}

/**
 * The texts come from a composition in which each variable stands for itself, so a placeholder
 * such as {sku} can appear here as it is.
 */
function PreviewDialog({ preview, onClose }: { preview: ComposedPrompt; onClose: () => void }) {
  return (
    <Modal open title="合并后的最终 Prompt" width={680} onCancel={onClose} footer={<Button onClick={onClose}>关闭</Button>}>
      <div className="prompt-preview">
        <label>
          <span>最终提示词</span>
          <Input.TextArea readOnly rows={10} value={preview.final_prompt} />
        </label>
        <label>
          <span>排除内容</span>
          <Input.TextArea readOnly rows={4} value={preview.negative_prompt} />
        </label>
      </div>
    </Modal>
  );
}
