/*
 * Lets the user tick storage categories, asks again if an advanced one is among them, and shows
 * what the clean-up released. A scan fills the categories and the default ticks; the ticked keys
 * then drive the estimate, the confirmation and the request. After a clean-up the parent is
 * brought up to date first, and then a new scan sets the ticks afresh. The result is held apart
 * from the categories, so it stays on show after that scan.
 */
import { Alert, App, Checkbox, Collapse, Spin, Tag } from "antd";
import { useCallback, useEffect, useRef, useState } from "react";
import type { CleanupCategory, CleanupResult } from "../../../contracts/core/settings";
import { cleanupStorage, getCleanupPreview } from "../../core-api/settings";
import { formatBytes } from "../../shared/format-bytes";
import { confirmWith } from "../../shared/page/confirm-with";
import { LockedModal } from "../../shared/page/locked-modal";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { countUnfinished, defaultCleanupKeys, toggleCleanupKey, unfinishedText } from "./cleanup-selection";

interface Props {
  onClose: () => void;
  /**
   * Awaited between the clean-up and the new scan, so the operation lasts until it has settled; a
   * rejection skips the scan.
   */
  onCleaned: () => Promise<void>;
}

export function StorageCleanupDialog({ onClose, onCleaned }: Props) {
  const { message, modal } = App.useApp();
  const [categories, setCategories] = useState<CleanupCategory[]>([]);
  const [keys, setKeys] = useState<string[]>([]);
  // Starts as true because the first scan runs on mount: the spinner and the disabled OK button
  // are there from the first render.
  const [scanning, setScanning] = useState(true);
  const [result, setResult] = useState<CleanupResult>();
  const { busy, run } = useGuardedOperation();

  // Replaces the categories and resets the ticks to the defaults. A failed read is reported here
  // and the promise still resolves, so callers need no handling of their own. It ends the spinner
  // but does not start it: the initial state does that on mount, and clean does it before a later
  // scan.
  const scan = useCallback(
    () =>
      getCleanupPreview()
        .then(
          (preview) => {
            setCategories(preview.categories);
            setKeys(defaultCleanupKeys(preview.categories));
          },
          (error: unknown) => void message.error(errorMessageOr(error, "缓存清理信息加载失败")),
        )
        .finally(() => setScanning(false)),
    [message],
  );

  // The void matters: an effect may return only a clean-up function, and the arrow would otherwise
  // return the promise.
  useEffect(() => void scan(), [scan]);
  // The ticks stay.
  useLostAnswers(() => getCleanupPreview().then((preview) => setCategories(preview.categories), () => undefined));

  // The result stands below lists that may fill the dialog.
  const notice = useRef<HTMLDivElement>(null);
  // An effect runs after the notice has been rendered, so its element has its full height by now.
  // With "nearest" the dialog scrolls no further than needed, and not at all if the notice is
  // already in view.
  useEffect(() => {
    if (result) notice.current?.scrollIntoView({ block: "nearest" });
  }, [result]);

  // Uses the ticks of the render it was made in. The confirmation calls this same function, so
  // what is cleaned is what was listed there.
  const clean = () =>
    run(async () => {
      try {
        const answer = await cleanupStorage(keys);
        setResult(answer);
        // A request that succeeds may still leave categories unfinished; then a warning takes the
        // place of the success message with the released size.
        const unfinished = countUnfinished(answer);
        if (unfinished > 0) void message.warning(unfinishedText(unfinished));
        else void message.success(`缓存清理完成，释放 ${formatBytes(answer.released_bytes)}`);
        await onCleaned();
        setScanning(true);
        // scan deals with its own read error, so a failed scan is not reported as a failed
        // clean-up.
        await scan();
      } catch (error) {
        void message.error(errorMessageOr(error, "缓存清理失败"));
      }
    });

  // Worked out anew on each render, so the estimate and the confirmation follow a fresh reading of
  // the categories while the ticks stay.
  const chosen = categories.filter(({ key }) => keys.includes(key));

  // Safe categories are cleaned at once; a single advanced one is enough to ask first, and only
  // the advanced ones are named in the question.
  function confirmAndClean(): void {
    const advanced = chosen.filter(({ group }) => group === "advanced").map(({ label }) => label);
    if (keys.length === 0) void message.warning("请至少选择一个清理项");
    else if (advanced.length === 0) void clean();
    else {
      confirmWith(modal, {
        title: "确认执行高级清理？",
        content: `将清理：${advanced.join("、")}。这些内容可能无法恢复。`,
        okText: "确认清理",
        okButtonProps: { danger: true },
        cancelText: "取消",
        onOk: () => clean(),
      });
    }
  }

  // Both groups share one array of keys, so ticking a category in one list can also remove a
  // conflicting one from the other. Without a title the property is left out altogether.
  const list = (group: CleanupCategory["group"], title?: string) => (
    <CleanupCategoryList
      {...(title && { title })}
      categories={categories.filter((category) => category.group === group)}
      keys={keys}
      disabled={busy}
      onToggle={(category, checked) => setKeys(toggleCleanupKey(keys, category, checked))}
    />
  );

  // The estimate adds up the ticked categories only: 1000 and 500 bytes give 1500, and no ticks
  // give 0 because the sum starts there.
  return (
    <LockedModal
      open
      title="清理缓存"
      width={760}
      okText="开始清理"
      cancelText="取消"
      busy={busy}
      okButtonProps={{ disabled: scanning || keys.length === 0 }}
      onOk={confirmAndClean}
      onCancel={onClose}
    >
      <Spin spinning={scanning} description="正在扫描可清理内容">
        <div className="storage-cleanup">
          <Alert
            type="info"
            showIcon
            title={`预计释放 ${formatBytes(chosen.reduce((sum, category) => sum + category.reclaimable_bytes, 0))}`}
            description="默认仅清理可自动重建的内容；不会删除商品、采集素材包、热图、本地数据库或浏览器登录态。"
          />
          {list("safe", "安全清理")}
          <Collapse
            size="small"
            items={[
              {
                key: "advanced",
                label: "高级清理",
                children: (
                  <>
                    <Alert type="warning" showIcon title="高级清理可能删除排查资料、历史备份或登录状态" />
                    {list("advanced")}
                  </>
                ),
              },
            ]}
          />
          <div ref={notice}>{result && <CleanupResultNotice result={result} categories={categories} />}</div>
        </div>
      </Spin>
    </LockedModal>
  );
}

interface ListProps {
  title?: string;
  categories: readonly CleanupCategory[];
  /**
   * Holds the ticks of both groups; each list looks up just its own categories.
   */
  keys: readonly string[];
  disabled: boolean;
  onToggle: (category: CleanupCategory, checked: boolean) => void;
}

/**
 * Keeps no state: a click hands the category and the new value to the parent, which decides on the
 * keys. A blocked category stays listed with its reason but cannot be toggled, and an item count
 * of 0 shows no tag.
 */
function CleanupCategoryList({ title, categories, keys, disabled, onToggle }: ListProps) {
  return (
    <div className="storage-cleanup-section">
      {title && <strong>{title}</strong>}
      <div className="storage-cleanup-list">
        {categories.map((category) => (
          <div key={category.key} className="storage-cleanup-item">
            <Checkbox
              checked={keys.includes(category.key)}
              disabled={disabled || Boolean(category.blocked_reason)}
              onChange={(event) => onToggle(category, event.target.checked)}
            >
              <strong>{category.label}</strong>
              <Tag>{formatBytes(category.reclaimable_bytes)}</Tag>
              {category.item_count > 0 && <Tag>{category.item_count} 项</Tag>}
            </Checkbox>
            <div className="storage-cleanup-help">
              {category.description}
              {category.warning && <em className="is-warning">{category.warning}</em>}
              {category.blocked_reason && <em className="is-blocked">暂不可清理：{category.blocked_reason}</em>}
            </div>
          </div>
        ))}
      </div>
    </div>
  );
}

function CleanupResultNotice({ result, categories }: { result: CleanupResult; categories: readonly CleanupCategory[] }) {
  // The scan after a clean-up may no longer list a category that was cleaned; its line then shows
  // the bare key instead of a label.
  const labelOf = (key: string) => categories.find((category) => category.key === key)?.label ?? key;
  return (
    <Alert
      type={countUnfinished(result) > 0 ? "warning" : "success"}
      showIcon
      title={`本次释放 ${formatBytes(result.released_bytes)}`}
      description={result.results.map(({ key, message, released_bytes }) => (
        <div key={key}>
          {`${labelOf(key)}：${message}${released_bytes > 0 ? `，释放 ${formatBytes(released_bytes)}` : ""}`}
        </div>
      ))}
    />
  );
}
