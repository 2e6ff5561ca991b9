/*
 * Shows and edits the settings a full-managed store needs for one draft, and saves them. The view
 * is loaded when the panel mounts, then edited locally beside the untouched copy it was opened
 * from. Reading the store's rules and saving both go through `act`, whose answer replaces both
 * copies and withdraws the acknowledgement. The form stays locked until the view has a
 * `rules_digest`, and the save button also waits for the acknowledgement, which each edit clears.
 * The order is therefore: read the rules, edit, acknowledge, save.
 */
import { App, Button, Checkbox } from "antd";
import { useEffect, useState } from "react";
import type { FullManagedPublishView } from "../../../contracts/core/full-managed-publish";
import type { PublishDraft } from "../../../contracts/core/publication";
import { getFullManagedSettings, isSameSettings, readFullManagedRules, saveFullManagedSettings } from "./full-managed-publish-api";
import { dateTimeProblem } from "../../shared/fields/date-text";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { numberProblem } from "../../shared/fields/number-limits";
import { ErrorBox } from "../../shared/page/error-box";
import { useCloseGuard } from "../../shared/page/use-close-guard";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { FullManagedFields } from "./full-managed-fields";
import { TYPED_VALUE } from "./sku-attribute-editor";
import "./full-managed-publish-settings.css";

interface Props {
  draft: PublishDraft;
  draftId?: string;
  /** Wins over the draft's own. */
  businessMode?: string;
  /** Follows each successful reading of the rules and each save. */
  onSaved?: (view: FullManagedPublishView) => void;
  /**
   * Gets `NOT_EDITING` when the panel goes away. Keep its identity stable between renders, as a
   * new function makes the panel report anew.
   */
  onEditing?: (state: EditingState) => void;
}

export interface EditingState {
  /** Something is filled in that has not been saved. */
  unsaved: boolean;
  busy: boolean;
}

export const NOT_EDITING: EditingState = { unsaved: false, busy: false };

/** What a full-managed store wants to know beside the common form. */
export function FullManagedPublishSettings({ draft, draftId = draft.id, businessMode = draft.business_mode, ...callbacks }: Props) {
  // Leaves before the panel mounts, so no settings are requested for other modes.
  if (businessMode !== "FULL_MANAGED" || !draftId) return null;
  // The key mounts a new panel for another draft, so input, errors and acknowledgement don't carry
  // over.
  return <SettingsPanel key={draftId} draftId={draftId} {...callbacks} />;
}

function SettingsPanel({ draftId, onSaved, onEditing }: Pick<Props, "onSaved" | "onEditing"> & { draftId: string }) {
  const { message } = App.useApp();
  const { busy, run } = useGuardedOperation();
  const requests = useLatestRequestController();
  /** `opened` is as the Core gave it: what the seller has left alone never refuses his save. */
  const [{ opened, view }, setShown] = useState<{ opened?: FullManagedPublishView; view?: FullManagedPublishView }>({});
  const [acknowledged, setAcknowledged] = useState(false);
  const [error, setError] = useState("");
  const [unsaved, setUnsaved] = useState(false);
  // The cleanup also runs between two states, so the parent gets `NOT_EDITING` just before the new
  // one.
  useEffect(() => {
    onEditing?.({ unsaved, busy });
    return () => onEditing?.(NOT_EDITING);
  }, [onEditing, unsaved, busy]);

  // An answer that is no longer current is dropped, whether it succeeded or failed, so it can't
  // overwrite later content.
  useEffect(() => {
    const { signal, isCurrent } = requests.begin();
    getFullManagedSettings(draftId, signal).then(
      (loaded) => isCurrent() && setShown({ opened: loaded, view: loaded }),
      (failure: unknown) => isCurrent() && setError(errorMessageOr(failure, "无法读取全托管设置")),
    );
  }, [draftId, requests]);

  // What is filled in stays, unless it is stored already.
  useLostAnswers(() => {
    const { signal, isCurrent } = requests.begin();
    const show = (loaded: FullManagedPublishView) => {
      // Unsaved input is kept if the stored settings differ. If they match, say after a save whose
      // answer got lost, the loaded view takes over and `unsaved` is cleared.
      if (!isCurrent() || (unsaved && view && !isSameSettings(loaded, view))) return;
      setShown({ opened: loaded, view: loaded });
      setUnsaved(false);
    };
    // A failed re-reading is ignored, leaving the form as it was.
    return getFullManagedSettings(draftId, signal).then(show, () => undefined);
  });

  // Shared by reading the rules and saving. On failure the view, `unsaved` and the acknowledgement
  // stay, so the seller can try again.
  const act = (action: () => Promise<FullManagedPublishView>) =>
    run(async (isCurrent) => {
      // A reading still under way could bring back older settings, so it is cancelled before the
      // action starts.
      requests.cancel("superseded");
      setError("");
      try {
        const answer = await action();
        if (!isCurrent()) return;
        setShown({ opened: answer, view: answer });
        setAcknowledged(false);
        setUnsaved(false);
        onSaved?.(answer);
      } catch (failure) {
        if (isCurrent()) setError(errorMessageOr(failure, "全托管资料处理失败"));
      }
    });
  // Merges into the latest view, so two edits before a render both count, and leaves `opened`
  // alone for the checks in `save`.
  const edit = (change: Partial<FullManagedPublishView>) => {
    setShown((earlier) => ({ ...earlier, ...(earlier.view && { view: { ...earlier.view, ...change } }) }));
    setAcknowledged(false);
    setUnsaved(true);
  };
  const save = (edited: FullManagedPublishView) => {
    const unreadable = Object.entries(edited.sku_attributes ?? {}).find(([code, rows]) => {
      // Values the SKU was opened with pass unchecked: with `约3` stored, leaving it is accepted,
      // while a newly typed `约4` is checked. The comparison is per SKU, not per attribute.
      const known = opened?.sku_attributes?.[code]?.map((row) => row.attribute_extra_value) ?? [];
      return rows?.some(({ attribute_extra_value: typed }) => !known.includes(typed) && numberProblem(typed, TYPED_VALUE));
    });
    // Dates are compared by position, so `skcs` must keep the order in which it was opened.
    const undated = edited.skcs.find(
      ({ hope_on_sale_date: typed }, index) => typed !== opened?.skcs[index]?.hope_on_sale_date && dateTimeProblem(typed),
    );
    if (undated) setError(`${undated.supplier_code}：期望上架时间无法识别，${dateTimeProblem(undated.hope_on_sale_date)}`);
    else if (unreadable) setError(`${unreadable[0]}：手工值须为不小于 0 的数字，请在“逐 SKU 属性”中修正后再保存`);
    else void act(() => store(edited));
  };
  // Issues don't undo a save: the settings are stored and the seller is told how many points
  // remain. The message comes before `act` checks that its run is still current.
  const store = async (edited: FullManagedPublishView) => {
    const stored = await saveFullManagedSettings(draftId, edited);
    if (stored.issues?.length) message.warning(`全托管设置已保存，还有 ${stored.issues.length} 项待补齐`);
    else message.success("全托管设置已保存");
    return stored;
  };
  const readRules = () => act(() => readFullManagedRules(draftId));
  // The answer replaces the whole view, unsaved input included, so the guard is told whether there
  // is any.
  const askToReadRules = useCloseGuard({ busy, hasChanges: () => unsaved }, () => void readRules(), "读取");

  return (
    <section className="full-managed-settings" aria-label="全托管发布设置">
      <header>
        <div>
          <h4>全托管发布设置</h4>
          <p>供货价、样品和上架要求按此店铺的最新类目规则核对。</p>
        </div>
        <Button disabled={busy} onClick={askToReadRules}>
          {busy ? "处理中…" : "读取最新店铺规则"}
        </Button>
      </header>
      <ErrorBox message={error} />
      {view && (
        <>
          <p>
            {view.rules_digest
              ? `平台供货币种：${view.currency ?? ""} · 默认语种：${view.language ?? ""}`
              : "尚未读取当前店铺规则"}
          </p>
          <fieldset disabled={busy || !view.rules_digest}>
            <legend>颜色与上架要求</legend>
            <FullManagedFields view={view} disabled={busy || !view.rules_digest} onChange={edit} />
            <p>供货价在下方 SKU 价格中维护；样品规格来自已填写的销售属性，尺码测量值需要据实填写。</p>
            <Checkbox
              className="fm-publish-confirm"
              checked={acknowledged}
              disabled={busy || !view.rules_digest}
              onChange={({ target }) => setAcknowledged(target.checked)}
            >
              我已核对各 SKU 供货价、币种、样品及上架要求
            </Checkbox>
            <Button
              className="fm-publish-primary"
              type="primary"
              disabled={busy || !acknowledged}
              onClick={() => save(view)}
            >
              保存并校验全托管设置
            </Button>
          </fieldset>
          {view.issues?.length ? (
            <details className="fm-publish-issues" open>
              <summary>待补齐 {view.issues.length} 项</summary>
              <ul>
                {view.issues.map(({ message }, index) => (
                  <li key={index}>{message}</li>
                ))}
              </ul>
            </details>
          ) : null}
        </>
      )}
    </section>
  );
}
