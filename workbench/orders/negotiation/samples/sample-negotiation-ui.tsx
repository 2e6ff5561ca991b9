/*
 * The page for importing sample negotiation snapshots and looking through the stored ones.
 * `useSampleNegotiations` holds the state and does the requests; the page turns clicks into calls
 * on it and draws what comes back. A picked file leads to a preview, which appears above the list
 * until it is confirmed or cancelled. Stored records and previewed ones are drawn by the same
 * card.
 */
import { Button, Input, Select } from "antd";
import { useRef } from "react";
import { formatDateTime } from "../../../shared/date-time";
import { PageHeader } from "../../../shared/page/page-header";
import { EmptyState, ErrorState, LoadingState } from "../../../shared/page/state-view";
import { TableTag } from "../../../shared/table/table-tag";
import { PageMessages } from "../../shared/page-messages";
import { SAMPLE_PAGE_SIZE, type SampleNegotiationPreview } from "./sample-negotiation-api";
import { SampleNegotiationCard } from "./sample-negotiation-card";
import { useSampleNegotiations } from "./use-sample-negotiations";

/** Snapshots of sample negotiations beside what each SKU cost; they are handled in the merchant's own pages. */
export function SampleNegotiationPage() {
  // `samples.search` is the text being typed, while `query.keyword` is what the list was asked
  // for. Typing therefore sends nothing until the form is submitted.
  const samples = useSampleNegotiations();
  const { stores, query, list, loading, busy, preview, setError, setNotice } = samples;
  // The file input is hidden, and the import button opens its picker through this ref. The button
  // needs a loaded store but not a chosen one, because the snapshot's supplier id can pick the
  // store.
  const fileInput = useRef<HTMLInputElement>(null);
  // An empty id stands for the option that asks for a store. Refresh and search stay disabled with
  // it, since the list is read for one store at a time.
  const hasStore = query.storeId !== "";

  // The order of the list's branches matters: loading hides older records, records come before the
  // failure state, and the failure state comes before the empty one, so a failed read isn't
  // reported as having no records. The next button stops once the pages so far cover the total:
  // with 41 records, page index 1 gives 40 and may go on, while index 2 gives 60 and may not. With
  // exactly 40, index 1 is the last page.
  return (
    <div className="negotiation-page">
      <PageHeader
        title="核样议价 · 读取核对"
        description="从商家后台读取核样单，逐个 SKU 核对历史采集价或手工成本。"
        actions={<TableTag color="blue">只读核对</TableTag>}
      />

      <section className="table-page-card sample-guide">
        <h3>在有核样单的电脑上完成读取</h3>
        <ol>
          <li>
            <Button size="small" disabled={busy} onClick={() => void samples.downloadReader()}>
              下载核样读取助手
            </Button>
            <span>解压后在浏览器扩展页加载文件夹，使用说明随包提供。</span>
          </li>
          <li>打开正确店铺的核样议价列表，点击读取助手，读取当前页并导出“核样单”JSON。</li>
          <li>回到本页，选择同一店铺并导入文件；多页单据需要逐页读取。</li>
        </ol>
        <p className="order-hint">这里展示读取时的快照。处理核样议价请到商家后台进行，处理后重新读取可更新本机记录。</p>
      </section>

      <section className="table-page-card">
        <div className="sample-toolbar">
          <label>
            <span>核对店铺</span>
            <Select
              aria-label="核对店铺"
              disabled={busy}
              value={query.storeId}
              options={[
                { value: "", label: "请选择店铺" },
                ...stores.map(({ id, store_name, market_code }) => ({ value: id, label: `${store_name} · ${market_code}` })),
              ]}
              onChange={samples.chooseStore}
            />
          </label>
          <Button type="primary" disabled={busy || stores.length === 0} onClick={() => fileInput.current?.click()}>
            导入核样单 JSON
          </Button>
          <input
            ref={fileInput}
            type="file"
            hidden
            accept=".json,application/json"
            aria-label="核样单文件"
            onChange={(event) => {
              // Kept in a variable because the input is emptied later, after the picked file has
              // been dealt with.
              const input = event.target;
              // Closing the picker without a choice can leave no file, and then nothing starts.
              const file = input.files?.[0];
              // Emptied, so that the same file can be picked again.
              if (file) void samples.pick(file).finally(() => (input.value = ""));
            }}
          />
          <Button disabled={busy || loading || !hasStore} onClick={samples.refresh}>
            刷新本机记录
          </Button>
          <form
            onSubmit={(event) => {
              // Without this the browser would submit the form itself and reload the page, losing
              // the hook's state.
              event.preventDefault();
              // Enter in the text field can submit as well, so the button's conditions are checked
              // again here.
              if (!busy && hasStore) samples.applySearch();
            }}
          >
            <Input
              aria-label="搜索核样单"
              placeholder="议价单号 / SKC / SPU / 货号"
              maxLength={160}
              value={samples.search}
              onChange={(event) => samples.setSearch(event.target.value)}
            />
            <Button htmlType="submit" disabled={busy || !hasStore}>
              查询
            </Button>
          </form>
        </div>
        <PageMessages
          error={samples.error}
          notice={samples.notice}
          onCloseError={() => setError("")}
          onCloseNotice={() => setNotice("")}
        />

        {preview && (
          <ImportPreview preview={preview} busy={busy} onCancel={samples.cancelImport} onConfirm={() => void samples.confirmImport()} />
        )}

        {loading ? (
          <LoadingState text="正在读取本机记录…" />
        ) : list.items.length > 0 ? (
          list.items.map((record) => <SampleNegotiationCard key={record.discuss_sn} record={record} />)
        ) : samples.isUnread ? (
          <ErrorState message="本机核样记录读取未完成。" onRetry={samples.refresh} />
        ) : (
          <EmptyState
            title="暂无核样单"
            text={hasStore ? "当前没有匹配的核样单，请先从商家后台读取并导入。" : "请选择店铺查看核样单。"}
          />
        )}

        <nav className="order-pagination" aria-label="核样单分页">
          <span>
            共 {list.total} 单 · 第 {query.page + 1} 页
          </span>
          <Button disabled={busy || loading || query.page === 0} onClick={() => samples.turnTo(query.page - 1)}>
            上一页
          </Button>
          <Button
            disabled={busy || loading || (query.page + 1) * SAMPLE_PAGE_SIZE >= list.total}
            onClick={() => samples.turnTo(query.page + 1)}
          >
            下一页
          </Button>
        </nav>
        <p className="order-hint">参考价来自保存的对应规格；币种不同不计算价差。价差未扣除运费、佣金和税费。</p>
      </section>
    </div>
  );
}

/**
 * The preview keeps no state of its own: both buttons report to the page, which passes them to the
 * hook that holds the pending import.
 */
interface PreviewProps {
  preview: SampleNegotiationPreview;
  busy: boolean;
  onCancel: () => void;
  onConfirm: () => void;
}

/**
 * Shows the records the confirmation would import, drawn as the list draws them, with the totals
 * and any issues above. Issues are shown as warnings and don't disable the confirm button; `busy`
 * does. Each issue's text is its key, so the texts need to differ from one another.
 */
function ImportPreview({ preview, busy, onCancel, onConfirm }: PreviewProps) {
  return (
    <section className="sample-preview">
      <h3>确认导入本机</h3>
      <strong>
        {preview.store.store_name} · {preview.total} 单 / {preview.sku_count} 个 SKU · 已匹配 {preview.source_matched} 个来源单价
      </strong>
      <p>后台读取时间：{formatDateTime(preview.captured_at)}。请核对店铺、单号和价格。</p>
      {(preview.issues ?? []).map((issue) => (
        <p key={issue} className="order-warning">
          {issue}
        </p>
      ))}
      {preview.items.map((record) => (
        <SampleNegotiationCard key={record.discuss_sn} record={record} />
      ))}
      <div className="sample-preview-actions">
        <Button disabled={busy} onClick={onCancel}>
          取消导入
        </Button>
        <Button type="primary" disabled={busy} onClick={onConfirm}>
          {busy ? "导入中…" : "确认导入本机"}
        </Button>
      </div>
    </section>
  );
}
