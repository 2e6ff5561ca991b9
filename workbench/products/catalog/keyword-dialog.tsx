/*
 * Lets the seller type or pick a phrase, see its effect and apply it to the products the dialog
 * was opened for. The trimmed text feeds `useKeywordPreview`, and its answer decides whether the
 * phrase can be applied. Saving, deleting and applying all run through `act`, which holds one busy
 * state and one error for the dialog. After success each tells the cloud sync, and applying also
 * has the page refresh its list.
 */
import { App, Button, Input } from "antd";
import { useCallback, useEffect, useState } from "react";
import type { HotKeywordResult } from "../../../contracts/core/products";
import { announceCatalogChange, applyHotKeyword, deleteHotKeyword, listHotKeywords, saveHotKeyword } from "./catalog-api";
import { bringIntoView } from "../../shared/document/bring-into-view";
import { errorMessageOr } from "../../shared/requests/error-message";
import { LockedModal } from "../../shared/page/locked-modal";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { KeywordPreview } from "./keyword-preview";
import type { CatalogDialogProps } from "./tags-dialog";
import { useDialogAction } from "./use-dialog-action";
import { useKeywordPreview } from "./use-keyword-preview";

type Props = Pick<CatalogDialogProps, "productIds" | "onChanged" | "onClose">;

/** Puts a phrase in front of the titles that are prepared for publishing. */
export function KeywordDialog({ productIds, onChanged, onClose }: Props) {
  const { message } = App.useApp();
  const { busy, error, setError, act } = useDialogAction();
  const [text, setText] = useState("");
  const [phrases, setPhrases] = useState<string[]>([]);
  // Part of the preview's question: raising it asks again although phrase and products are the
  // same.
  const [applications, setApplications] = useState(0);
  const [result, setResult] = useState<HotKeywordResult>();
  // The field keeps the raw text, so a space can be typed between two words; everything sent or
  // compared uses the trimmed form.
  const keyword = text.trim();
  const previewed = useKeywordPreview(productIds, keyword, applications);

  // Keeps its identity between renders, otherwise the effect below would read the phrases after
  // every one.
  const readPhrases = useCallback(() => listHotKeywords().then(({ items }) => setPhrases(items)), []);
  useEffect(() => {
    readPhrases().catch((failure: unknown) => setError(errorMessageOr(failure, "数据读取失败")));
  }, [readPhrases, setError]);
  useLostAnswers(() => readPhrases().catch(() => {})); // The phrases as they were stay.

  // Serves both the field and the saved phrases. An outcome belongs to the phrase it was made
  // with, so another text removes it, and closing counts an unsaved phrase as a change again.
  const type = (value: string) => {
    setText(value);
    setResult(undefined);
  };
  const savePhrase = () =>
    act("保存热搜词失败", async () => {
      // The list is replaced only by a successful reply; after a failure the old one stays and
      // `act` shows the error.
      setPhrases((await saveHotKeyword(keyword)).items);
      message.success("常用热搜词已保存");
      await announceCatalogChange();
    });
  // The field is left alone. If it holds the deleted phrase, that phrase is no longer among the
  // saved ones and counts as an unsaved change, unless a result is showing.
  const deletePhrase = (phrase: string) =>
    act("删除热搜词失败", async () => {
      setPhrases((await deleteHotKeyword(phrase)).items);
      message.success("常用热搜词已删除");
      await announceCatalogChange();
    });
  const apply = () =>
    act("处理失败，请重试", async () => {
      // The earlier outcome goes first, so that a failing run does not leave it standing beside
      // the new error.
      setResult(undefined);
      // Whatever came of it, the titles are no longer those of the preview.
      const outcome = await applyHotKeyword(productIds, keyword).finally(() => setApplications((count) => count + 1));
      // Set before the list is refreshed, so the outcome, with its skipped products, stays visible
      // even when the refresh fails.
      setResult(outcome);
      // The count of titles over the limit can be absent from the reply and is then shown as 0.
      message.success(`已完成 ${outcome.changed_products} 个，超长或格式不符跳过 ${outcome.skipped_over_limit ?? 0} 个`);
      await announceCatalogChange();
      // Awaited inside the action, so the dialog stays busy until the page has finished its
      // refresh.
      await onChanged();
    });

  return (
    <LockedModal
      open
      className="catalog-management-modal"
      title="批量修改准备发布标题"
      width={700}
      busy={busy}
      hasChanges={() => keyword !== "" && !result && !phrases.includes(keyword)}
      okText="修改准备发布标题"
      okButtonProps={{ disabled: busy || !previewed.preview?.ready }}
      cancelText="关闭"
      onOk={apply}
      onCancel={onClose}
      styles={{ body: { maxHeight: "calc(100vh - 210px)", overflow: "auto" } }}
      footer={(_, { OkBtn, CancelBtn }) => (
        <>
          <CancelBtn />
          <Button disabled={busy || !keyword} onClick={savePhrase}>
            保存当前短语
          </Button>
          <OkBtn />
        </>
      )}
    >
      <p>
        只修改本地准备发布资料包和当前站点发布文案标题；原采集商品标题保持不变。尚未选定发布店铺和类目，暂按 150
        字符保守预检（含空格和标点）；发布时以 SHEIN 返回的实际规则为准。超限商品单独跳过，不截断标题。
      </p>
      <label className="catalog-management-field">
        <span>热搜词或短语</span>
        <Input
          autoFocus
          maxLength={80}
          value={text}
          disabled={busy}
          placeholder="输入或从下方选择已保存的短语"
          onChange={(event) => type(event.target.value)}
        />
      </label>
      <section className="catalog-hot-keyword-library">
        <header>
          <strong>常用热搜词/短语</strong>
          <small>点击快速填入</small>
        </header>
        {phrases.map((phrase) => (
          <article key={phrase} className="catalog-hot-keyword">
            <button type="button" disabled={busy} onClick={() => type(phrase)}>
              {phrase}
            </button>
            <button type="button" disabled={busy} aria-label={`删除常用短语 ${phrase}`} onClick={() => deletePhrase(phrase)}>
              ×
            </button>
          </article>
        ))}
        {!phrases.length && <p className="muted-text">尚未保存常用短语。输入后点击“保存当前短语”。</p>}
      </section>
      <KeywordPreview {...previewed} />
      <p className="muted-text">已发布到 SHEIN 的商品标题不会自动改变。</p>
      {result && (
        // The preview above it grows once more when it has been asked anew.
        <section ref={previewed.previewing ? null : bringIntoView} role="status" className="catalog-prefix-result">
          <strong>处理完成</strong>
          <p>
            {`成功 ${result.changed_products} 个；已有前缀跳过 ${result.skipped_already_prefixed} 个；超长、格式不符或无资料包跳过 ${result.skipped_over_limit ?? 0} 个。`}
          </p>
          <ul>
            {result.skipped_items.map((item) => (
              <li key={item.product_id}>{`${item.title}：${item.reason}`}</li>
            ))}
          </ul>
        </section>
      )}
      {error && (
        <p key={error} ref={bringIntoView} role="alert" className="catalog-management-error">
          {error}
        </p>
      )}
    </LockedModal>
  );
}
