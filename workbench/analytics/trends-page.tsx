/*
 * Shows the trend keywords and lets the user search, add, import, discover, delete and turn them
 * into product drafts. The list, the search text and the providers live in useTrends; this
 * component adds the operations and reloads the list after each one that succeeds. Import,
 * discovery and draft creation each run in a guard of their own, whose busy flag drives the
 * matching buttons. Failures end in report, so the handlers settle either way.
 */
import { App, Button, Input, Select, Upload } from "antd";
import { useState } from "react";
import { useNavigate } from "react-router-dom";
import type { TrendKeyword, TrendKeywordInput } from "../../contracts/core/trends";
import { discoverTrends } from "../core-api/extensions";
import { addTrendKeywords, createTrendProductDraft, deleteTrendKeyword } from "./trends/trends-api";
import { useAdaptiveTableScroll } from "../shared/table/adaptive-table-scroll";
import { confirmWith } from "../shared/page/confirm-with";
import { DataTable } from "../shared/page/data-table";
import { PageHeader } from "../shared/page/page-header";
import { EmptyState } from "../shared/page/state-view";
import { TablePageCard, TablePageToolbar } from "../shared/page/table-page";
import { useGuardedOperation } from "../shared/requests/use-guarded-operation";
import { tablePagination } from "../shared/table/table";
import { csvText, parseTrendCsv, splitTrendList } from "./trend-csv";
import { HAS_PRODUCT, trendColumns } from "./trends/trend-columns";
import { TrendDialog } from "./trends/trend-dialog";
import { useTrends } from "./trends/use-trends";

const TARGET_MARKETS = ["US", "EU", "UK"].map((value) => ({ value, label: `目标市场 ${value}` }));
const DISCOVERED_AT_ONCE = 8;

/** Search terms worth building products for. Failures are told in the page's own words; the Core's go to the console. */
export default function TrendsPage() {
  // Taken from the kit's context and not from its static functions, so that messages and dialogs
  // follow the theme, language and duration set around the app.
  const { message, modal } = App.useApp();
  const navigate = useNavigate();
  const { cardRef, scrollY } = useAdaptiveTableScroll();
  const { keywords, loading, failure, search, changeSearch, load, providers, provider, setProvider, report } = useTrends();
  const [market, setMarket] = useState("US");
  const discovery = useGuardedOperation();
  const csvImport = useGuardedOperation();
  const drafts = useGuardedOperation();
  const [adding, setAdding] = useState(false);

  // Settles after a failure too, as the dialog expects of onSave. The dialog is then left open,
  // with what was typed.
  const add = async (keyword: TrendKeywordInput) => {
    try {
      await addTrendKeywords([keyword]);
    } catch (error) {
      return void report("关键词新增失败", error);
    }
    message.success("关键词已新增");
    setAdding(false);
    // Loads without a filter, so that the new keyword is not hidden by a text that still stands in
    // the search box.
    void load("");
  };

  const importCsv = (file: File) =>
    csvImport.run(async () => {
      // Reading the file belongs inside as well: arrayBuffer rejects when the file can no longer
      // be read.
      try {
        const text = csvText(await file.arrayBuffer());
        // Compared with undefined because an empty file gives an empty text, which is readable and
        // belongs to the warning below.
        if (text === undefined) return void message.error("无法读取该文件：请选择以 UTF-8 编码保存的 CSV 文件", 8);
        const rows = parseTrendCsv(text);
        if (!rows.length) return void message.warning("CSV 中没有可导入的关键词");
        // Counts what was sent, not the rows of the file: with 10 rows of which 3 stand in the
        // list with the same content, it says 7.
        message.success(`已导入 ${await addTrendKeywords(rows)} 个关键词`);
        await load("");
      } catch (error) {
        // Rows are sent one by one, so those before the failing one have already been added.
        // Importing the file again leaves out what the list holds by then.
        report("CSV 导入失败", error);
      }
    });

  const discover = () =>
    discovery.run(async () => {
      try {
        // The search box doubles as the list of seeds: "linen, mug" goes out as two keywords, an
        // empty box as an empty list.
        const { discovered_count: count } = await discoverTrends({
          provider_name: provider,
          seed_keywords: splitTrendList(search),
          target_market: market,
          limit: DISCOVERED_AT_ONCE,
        });
        message.success(`已发现 ${count} 个趋势关键词`);
        // Uses what the search box says at this moment, which may differ from the seeds that were
        // sent.
        await load();
      } catch (error) {
        report("趋势发现失败", error);
      }
    });

  const createDraft = ({ id }: TrendKeyword) =>
    drafts.run(async (isCurrent) => {
      try {
        const draft = await createTrendProductDraft(id);
        message.success("商品草稿已创建");
        await load();
        // Asked after both awaits, as the user may have moved on meanwhile. The draft exists
        // either way; only the change of page is left out.
        if (isCurrent()) void navigate(`/products?product_id=${encodeURIComponent(draft.id)}`);
      } catch (error) {
        report("商品草稿创建失败", error);
      }
    });

  const confirmDelete = ({ id, keyword, status }: TrendKeyword) =>
    confirmWith(modal, {
      title: "删除趋势关键词",
      subject: keyword,
      content: status === HAS_PRODUCT ? "该关键词已创建过商品，删除后商品会保留，但不再关联该趋势词。" : "删除后无法恢复该趋势关键词。",
      okText: "删除",
      okButtonProps: { danger: true },
      cancelText: "取消",
      // Catches its own failures, so the confirmation sees a settled action even when the keyword
      // could not be deleted.
      onOk: async () => {
        try {
          await deleteTrendKeyword(id);
          message.success("关键词已删除");
          await load();
        } catch (error) {
          report("关键词删除失败", error);
        }
      },
    });

  return (
    <>
      <PageHeader title="趋势发现" />
      <TablePageCard cardRef={cardRef}>
        <TablePageToolbar
          actions={
            <>
              <Upload
                accept=".csv,text/csv"
                showUploadList={false}
                beforeUpload={(file) => {
                  void importCsv(file);
                  // Keeps the kit from uploading the file itself; it is read in the browser and
                  // its rows are sent as keywords.
                  return false;
                }}
              >
                <Button loading={csvImport.busy}>CSV 导入</Button>
              </Upload>
              <Button loading={discovery.busy} onClick={() => void discover()}>发现趋势</Button>
              <Button type="primary" onClick={() => setAdding(true)}>新增关键词</Button>
            </>
          }
        >
          <Input.Search
            allowClear
            style={{ width: 240 }}
            placeholder="搜索关键词"
            value={search}
            onChange={(event) => changeSearch(event.target.value)}
            onSearch={(text) => void load(text)}
          />
          <Select
            aria-label="趋势来源"
            style={{ width: 180 }}
            // Until the sources have arrived, and without any, only the bare name of one is known.
            value={providers.length ? provider : null}
            placeholder="默认来源"
            options={providers.map(({ name, display_name }) => ({ value: name, label: display_name }))}
            onChange={setProvider}
          />
          <Select aria-label="目标市场" style={{ width: 136 }} value={market} options={TARGET_MARKETS} onChange={setMarket} />
        </TablePageToolbar>
        <DataTable<TrendKeyword>
          rowKey="id"
          columns={trendColumns({
            onView: ({ id }) => void navigate(`/products?trend_id=${encodeURIComponent(id)}`),
            creating: drafts.busy,
            onCreateDraft: (keyword) => void createDraft(keyword),
            onDelete: confirmDelete,
          })}
          dataSource={keywords}
          loading={loading}
          scroll={{ x: 1360, y: scrollY }}
          error={failure}
          onRetry={() => void load()}
          empty={<EmptyState title="暂无趋势关键词" text="新增、导入，或从趋势来源发现关键词。" />}
          pagination={tablePagination()}
        />
      </TablePageCard>
      {adding && <TrendDialog onSave={add} onClose={() => setAdding(false)} />}
    </>
  );
}
