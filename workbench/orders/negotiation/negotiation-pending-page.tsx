/*
 * Joins the list of pending orders with everything that can be done to them: syncing stores,
 * viewing one order, accepting, requoting and rejecting. Hooks own the list, the detail, the sync
 * queue and the writes; the page connects them and derives what may be selected or clicked. An
 * action freezes the chosen rows, becomes plans either directly or through the assistant, and is
 * sent when the plans are confirmed. Outcomes then flow back into the list and the detail. Writes
 * and syncing share one guarded operation and the page's error and notice.
 */
import { Button } from "antd";
import { useCallback, useEffect, useState } from "react";
import type { NegotiationItem, NegotiationRow, NegotiationStore } from "../../../contracts/core/price-negotiation";
import { PageHeader } from "../../shared/page/page-header";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { listNegotiationStores, type NegotiationFilters, type ReconcileReply } from "./rules/negotiation-api";
import { NegotiationDetailDialog } from "./negotiation-detail-dialog";
import { NegotiationFilterForm } from "./negotiation-filters";
import { NegotiationPlanDialog } from "./submit/negotiation-plan-dialog";
import { NegotiationRecords, SkippedNegotiations } from "./submit/negotiation-records";
import { openRows, unresolvedStores } from "./rules/open-negotiations";
import { MOST_SYNC_STORES, queueState, type SyncStore } from "./sync/negotiation-sync";
import { SyncPanel, SyncStorePicker } from "./sync/negotiation-sync-ui";
import { NegotiationTable } from "./negotiation-table";
import { failure } from "./rules/negotiation-texts";
import { NegotiationToolbar } from "./negotiation-toolbar";
import { PageMessages, type Notice } from "../shared/page-messages";
import { QuoteAssistant } from "./assistant/price-negotiation-assistant";
import { freezeRows, lowAssessment, skippedRow } from "./rules/price-negotiation-assistant-model";
import { canBatchAccept, canOperate, freezeAcceptSelection, MAX_ACCEPT_BATCH, rowKey } from "./rules/price-negotiation-model";
import { useNegotiationDetail } from "./use-negotiation-detail";
import { useNegotiationList } from "./use-negotiation-list";
import { useNegotiationSync } from "./sync/use-negotiation-sync";
import { useNegotiationWrites } from "./submit/use-negotiation-writes";
import type { AssistantMode } from "./assistant/use-quote-assistant";

/** Negotiations of new products that wait for the seller, across all stores. */
export function PendingNegotiationPage() {
  const [error, setError] = useState("");
  const [notice, setNotice] = useState<Notice>("");
  const { stores, storesRead, readStores } = useEligibleStores(setError);
  // The same run goes to the writes and to the sync queue, so busy stands for either of them.
  const { busy, run } = useGuardedOperation();
  const list = useNegotiationList(setError);
  const detail = useNegotiationDetail();
  // Undefined means closed. The rows stay in state, so later reads of the list do not reach an
  // open assistant.
  const [assistant, setAssistant] = useState<{ rows: NegotiationRow[]; mode: AssistantMode }>();
  const [picker, setPicker] = useState<{ open: boolean; picked: string[] }>({ open: false, picked: [] });

  // An order can be in the list and in the open detail at once, and both have to show the same
  // state.
  const showOutcome = (discussSn: string, outcome: ReconcileReply) => {
    list.takeOutcome(discussSn, outcome);
    detail.takeOutcome(discussSn, outcome);
  };
  const writes = useNegotiationWrites({
    run,
    showError: setError,
    showNotice: setNotice,
    // Looks at the open detail before the list, and gives undefined when the order is in neither
    // or has no operation.
    shownAttempt: (order) => [detail.row, ...list.reply.items].find((row) => row && rowKey(row) === rowKey(order))?.operation?.attempt_id,
    // Up to this point the assistant is merely hidden behind the plans. Once they are sent there
    // is no going back to it.
    onSend: () => setAssistant(undefined),
    onSubmitted: (results) => {
      // The selection belonged to the batch just sent; kept, it could be submitted a second time.
      list.setSelected([]);
      for (const result of results) if (result.attempt_id) showOutcome(result.discuss_sn, result);
      // Without an open detail this is no row key, so no result matches it.
      const shown = detail.row && rowKey(detail.row);
      const confirmed = results.filter(({ state }) => state === "confirmed");
      // If two of three results are confirmed, the detail closes only when it shows one of those
      // two, and the list is read again once for both.
      if (confirmed.some((result) => rowKey(result) === shown)) detail.close();
      if (confirmed.length > 0) list.refresh();
    },
    onOutcome: (discussSn, outcome) => {
      showOutcome(discussSn, outcome);
      if (outcome.state === "confirmed") list.refresh();
    },
  });
  const queue = useNegotiationSync({ run, showError: setError, showNotice: setNotice, dropLoading: list.dropLoading });

  const { load, loading, reply, applied, edited, selected, setSelected } = list;
  // The void keeps the promise from being returned, since React would take a returned value for a
  // cleanup function.
  useEffect(() => void load(1, { credential_ids: [], keyword: "" }), [load]);

  useLostAnswers(list.refresh);

  const read = (filters: NegotiationFilters) => {
    // A failed read of the stores is tried again with the next query, without a reload of the
    // page.
    if (!storesRead) readStores();
    void load(1, filters);
  };

  // An open dialog, or plans that wait for an answer, lock the page like a running operation does,
  // so nothing can be started beneath them.
  const locked = busy || writes.plans.length > 0 || picker.open || assistant !== undefined;
  // Counts the records of this page as well as the list, so a store stays blocked even when the
  // order in doubt is not among the rows shown.
  const unresolved = unresolvedStores(reply.items, writes.records);
  const rows = openRows(reply.items, writes.records);
  // The selection is a list of keys, and keys without a row here are passed over. With three keys
  // of which one has left the rows, the toolbar counts two and acts on two.
  const selectedRows = rows.filter((row) => selected.includes(rowKey(row)));
  const selectable = rows.filter((row) => canOperate(row) && !unresolved.has(row.credential_id));
  const storeName = (id: string) => stores.find((store) => store.credential_id === id)?.store_name || id;

  // Keeps the first orders up to the batch limit and drops the rest without an error.
  const select = (chosen: readonly NegotiationRow[]) => setSelected(chosen.slice(0, MAX_ACCEPT_BATCH).map(rowKey));
  const selectLow = () => {
    // Uses the collected prices alone, as there are no manual bases outside the assistant. Orders
    // of unknown assessment are left to the seller. The cut comes before the notice, so the number
    // it tells is the number selected.
    const low = selectable.filter((row) => ["all_low", "mixed"].includes(lowAssessment(row).kind)).slice(0, MAX_ACCEPT_BATCH);
    select(low);
    setNotice(
      `已选择本页 ${low.length} 单有规格建议价低于原采集价的商品；来源不全或币种不一致的单据未自动选择。拒绝前会预览整单影响。`,
    );
  };

  /** The message of a selection that cannot be acted on is the page's error. */
  const attempt = (action: () => void) => {
    // Catches what is thrown while the action itself runs. Promises started inside it are not
    // awaited, so their failures do not arrive here.
    try {
      action();
    } catch (cause) {
      setError(failure(cause));
    }
  };
  const openAssistant = (chosen: readonly NegotiationRow[], mode: AssistantMode) =>
    attempt(() => {
      // Freezing comes first: if it throws, no assistant opens, and the messages are not cleared
      // before the new error is shown.
      setAssistant({ rows: freezeRows(chosen), mode });
      setError("");
      setNotice("");
    });
  const openDetail = (row: NegotiationRow) => {
    setError("");
    setNotice("");
    void detail.open(row);
  };
  const accept = (chosen: readonly NegotiationRow[]) =>
    attempt(() => {
      const ready = chosen.filter(canBatchAccept);
      // A batch is split only when some orders are ready and some are not. With three of five
      // ready, three go on and two are listed as skipped with a reason. With none or all five
      // ready, the five go on together and nothing is listed.
      const isSplit = ready.length > 0 && ready.length < chosen.length;
      const leftOut = isSplit ? chosen.filter((row) => !ready.includes(row)) : [];
      const skipped = leftOut.map((row) => skippedRow(row, "缺少完整的平台建议价或币种，请单独核对"));
      void writes.prepareItems(freezeAcceptSelection(isSplit ? ready : chosen), {}, skipped);
    });
  const reject = (row: NegotiationRow) =>
    attempt(() => {
      // The action has to follow the spread, or the one from the accept selection would win.
      const items = freezeAcceptSelection([row]).map((item): NegotiationItem => ({ ...item, action: "reject" }));
      void writes.prepareItems(items);
    });
  // Shared by the table and the detail, so both behave alike. Rejecting one order goes straight to
  // the plans, while the toolbar's rejection passes through the assistant.
  const rowActions = {
    onAccept: (row: NegotiationRow) => accept([row]),
    onRequote: (row: NegotiationRow) => openAssistant([row], "requote"),
    onReject: reject,
  };

  const openPicker = () => {
    if (locked) return;
    // Stores chosen in the filter win over earlier picks. With A and B in the filter and C picked
    // before, the picker opens with A and B; if B is no longer eligible, with A alone.
    const wanted = edited.credential_ids.length > 0 ? edited.credential_ids : picker.picked;
    setPicker({ open: true, picked: wanted.filter((id) => stores.some((store) => store.credential_id === id)) });
    setError("");
    setNotice("");
  };
  const startSelectedSync = () => {
    const scope = stores.filter((store) => picker.picked.includes(store.credential_id));
    // An empty or too large scope leaves the picker open with the picks in place, so they can be
    // corrected.
    if (scope.length === 0 || scope.length > MOST_SYNC_STORES) {
      setError("请选择 1 到 200 家当前具备操作资格的店铺");
      return;
    }
    // The list that follows shows exactly the stores that were read.
    const filters = list.take({ ...edited, credential_ids: scope.map((store) => store.credential_id) });
    // Puts the same stores into the form, so that it agrees with the list about to appear.
    list.setEdited({ ...edited, credential_ids: filters.credential_ids });
    setPicker({ ...picker, open: false });
    // The reload uses the filters fixed above, so edits made to the form during the sync do not
    // change what it shows.
    void queue.sync(scope, () => load(1, filters));
  };
  // Unlike a sync from the picker, this keeps the applied filters and reads their first page
  // again.
  const syncOne = (store: SyncStore) => void queue.sync([store], () => load(1, applied));

  // Live progress of the queue takes the place of the states that came with the list, which were
  // true when it was read.
  const known = queue.progress.length > 0 ? queue.progress : reply.stores.map((entry) => ({ ...entry, sync: queueState(entry.sync) }));
  const panel = known.flatMap((entry) => {
    const store = stores.find(({ credential_id }) => credential_id === entry.credential_id);
    // Stores that are not eligible are dropped from the panel, since their sync button would have
    // no store to act on.
    return store ? [{ ...entry, store_name: store.store_name }] : [];
  });
  // The table reports a failed read itself while it has rows, so the page does not say it twice.
  const isToldByTable = rows.length > 0 && error === list.readFailure;
  // Hiding leaves the detail open underneath: when the plans or the assistant are gone, it is back
  // with the same order.
  const isDetailShown = detail.isOpen && writes.plans.length === 0 && !assistant;
  // A reply without a page number counts as the first page. The next button ends where page times
  // page size reaches the total: at 20 a page and 40 orders, page 2 is the last.
  const page = reply.page || 1;

  return (
    <div className="negotiation-page">
      <PageHeader
        title="新品议价待确认"
        description="按原采集价批量重报价，同意建议价，或拒绝并放弃上新"
        actions={
          <>
            {queue.running && <Button onClick={queue.stop}>停止继续同步</Button>}
            <Button type="primary" disabled={loading || locked || stores.length === 0} onClick={openPicker}>
              {queue.running ? "同步中…" : "同步待确认"}
            </Button>
          </>
        }
      />

      <PageMessages
        error={isDetailShown || assistant || isToldByTable ? "" : error}
        notice={notice}
        onCloseError={() => setError("")}
        onCloseNotice={() => setNotice("")}
      />
      <section className="table-page-card negotiation-card">
        <p className="order-hint">
          半托管与全托管按已授权接口读取待确认新品议价。重报价前核对来源价格、实际供货成本和币种；同意会采用平台金额，拒绝会放弃整单上新。核样议价另行核对。
        </p>
        <NegotiationFilterForm
          stores={stores}
          edited={edited}
          onEdit={list.setEdited}
          onApply={() => read(list.take(edited))}
          onRefresh={openPicker}
          locked={locked}
          loading={loading}
        />
        {storesRead && stores.length === 0 && (
          <p className="order-warning">
            暂无可用店铺，请到 <a href="#/shein-stores">希音店铺后台管理</a> 核对店铺授权。不可用的店铺不在本页显示，其历史记录仍保留。
          </p>
        )}
        <SyncPanel entries={panel} locked={locked} onSync={syncOne} />
        {reply.errors.map(({ credential_id, store_name, message, error: text }, index) => (
          <p key={index} className="order-warning" role="alert">
            {store_name || stores.find((store) => store.credential_id === credential_id)?.store_name || "店铺"}：{message || text || "同步或读取未完成"}
          </p>
        ))}
        {unresolved.size > 0 && (
          <p className="order-warning">
            {[...unresolved].map(storeName).join("、")}：有议价单结果待核对，查明前该店其他议价单不能处理。请在该单“查看详情”或本次操作记录中核对。
          </p>
        )}

        <NegotiationToolbar
          selected={selectedRows.length}
          loading={loading}
          locked={locked}
          busy={busy}
          onSelectAll={() => select(selectable)}
          onSelectLow={selectLow}
          onClear={() => setSelected([])}
          onRequote={() => openAssistant(selectedRows, "requote")}
          onReject={() => openAssistant(selectedRows, "reject")}
          onAccept={() => accept(selectedRows)}
        />
        <NegotiationTable
          rows={rows}
          selected={selected}
          loading={loading}
          failure={rows.length === 0 && reply.total === null ? "读取未完成，请查看店铺同步状态。" : list.readFailure}
          onRetry={() => read(applied)}
          isDisabled={(row) => locked || loading || unresolved.has(row.credential_id)}
          onSelect={(row, isSelected) =>
            setSelected((keys) => {
              // Taking the key out first prevents a duplicate when it is ticked again.
              const others = keys.filter((key) => key !== rowKey(row));
              // The new key goes last, so at the batch limit it is the one cut off and the earlier
              // choices stay.
              return isSelected ? [...others, rowKey(row)].slice(0, MAX_ACCEPT_BATCH) : others;
            })
          }
          onDetail={openDetail}
          {...rowActions}
        />
        <nav className="order-pagination" aria-label="议价单分页">
          <span>
            共 {reply.total ?? "待核实"} 单 · 第 {page} 页
          </span>
          <Button disabled={loading || locked || page <= 1} onClick={() => void load(page - 1, applied)}>
            上一页
          </Button>
          <Button
            disabled={loading || locked || reply.total === null || page * reply.page_size >= reply.total}
            onClick={() => void load(page + 1, applied)}
          >
            下一页
          </Button>
        </nav>
        <p className="order-hint">
          采集商品使用采集时保存的规格价格，自主商品使用发布时保存的手工成本；核价价差＝建议供货价－参考单价；币种不同不直接相减。价差不包含运费、佣金和税费，不代表利润。
        </p>
      </section>

      <SkippedNegotiations skipped={writes.skipped} />
      <NegotiationRecords records={writes.records} storeName={storeName} locked={locked} onReconcile={(record) => void writes.reconcile(record)} />

      {assistant && (
        <QuoteAssistant
          key={JSON.stringify([assistant.mode, assistant.rows.map(rowKey)])}
          {...assistant}
          hidden={writes.plans.length > 0}
          onClose={() => setAssistant(undefined)}
          onPrepare={writes.prepareItems}
        />
      )}
      <SyncStorePicker
        {...picker}
        stores={stores}
        busy={busy}
        onPick={(picked) => setPicker({ ...picker, picked })}
        onClose={() => setPicker({ ...picker, open: false })}
        onStart={startSelectedSync}
      />
      <NegotiationDetailDialog
        detail={detail}
        hidden={!isDetailShown}
        pageError={error}
        locked={locked}
        isUnresolved={(credentialId) => unresolved.has(credentialId)}
        onReconcile={(record) => void writes.reconcile(record)}
        {...rowActions}
      />
      <NegotiationPlanDialog
        plans={writes.plans}
        skipped={writes.skipped}
        storeName={storeName}
        busy={busy}
        onBack={writes.dropPlans}
        onConfirm={() => void writes.execute()}
      />
    </div>
  );
}

/**
 * Reads the stores on mount and again on request. The flag turns true only on success, which lets
 * the page tell an empty answer from a read that failed.
 */
function useEligibleStores(showError: (text: string) => void) {
  const [stores, setStores] = useState<NegotiationStore[]>([]);
  const [storesRead, setStoresRead] = useState(false);
  // Keeps its identity as long as showError does. A callback made anew on each render would start
  // the effect below again each time; a state setter is stable.
  const readStores = useCallback(() => {
    listNegotiationStores().then(
      (eligible) => {
        // A failed repeat does not come this way, so the stores read earlier remain.
        setStores(eligible);
        setStoresRead(true);
      },
      (error: unknown) => showError(failure(error)),
    );
  }, [showError]);
  useEffect(readStores, [readStores]);
  return { stores, storesRead, readStores };
}
