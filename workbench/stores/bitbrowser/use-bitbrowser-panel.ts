/*
 * Holds the state behind the panel's cards and the operations they start. Requests run inside
 * perform, which uses the shared guard, resets the messages, and gives the work a step function
 * that stops it once its answer is no longer wanted. Edits of the connection drop what was learned
 * through the old one, and saving is needed before profiles can be used again. Changes to bindings
 * are announced on the window, so that lists elsewhere reload, while this panel reloads its own
 * copy.
 */
import { useCallback, useEffect, useEffectEvent, useState } from "react";
import type { BusinessMode } from "../../../contracts/bridge";
import { plainCode } from "../../../contracts/checks/plain-code";
import { isOutcomeUnknown } from "../../core-api/client";
import { BUSINESS_MODE_LABELS } from "../../shared/business-mode";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { BITBROWSER_BINDINGS_CHANGED_EVENT } from "../store-events";
import * as client from "./bitbrowser-client";
import {
  safeError,
  type BitBrowserBinding,
  type BitBrowserConfig,
  type BitBrowserOpenResult,
  type BitBrowserProfilePage,
  type BitBrowserStore,
  type FollowedAuthorization,
  type OpenPurpose,
} from "./bitbrowser-records";
import { useFollowing } from "./use-following";

export interface PanelStore extends BitBrowserStore {
  name: string;
  mode: BusinessMode | "";
}

interface PanelState {
  /**
   * Absent until the first reading has succeeded; saving and using profiles stay barred until
   * then.
   */
  settings?: BitBrowserConfig;
  address: string;
  key: string;
  clearKey: boolean;
  /** Result of the last connection test. */
  health: boolean | undefined;
  page: BitBrowserProfilePage | undefined;
  /** The profiles shown may no longer be those of BitBrowser. */
  isPageStale: boolean;
  /**
   * The id of the chosen profile, empty when none is chosen.
   */
  selected: string;
  opened: (BitBrowserOpenResult & { purpose: OpenPurpose }) | undefined;
  bindings: readonly BitBrowserBinding[];
  /**
   * The bindings shown are from an earlier reading and may no longer hold.
   */
  areBindingsStale: boolean;
  /**
   * The seller's choice for the whole account. With a store, startAuthorization uses the store's
   * own mode instead.
   */
  mode: BusinessMode | "";
  error: string;
  /** Of the last automatic reading, which leaves the messages of the seller's own actions alone. */
  followError: string;
  notice: string;
  /** The notice tells of something that did not come about. */
  isNoticeBad: boolean;
  /** What is under way changes something: its answer must be seen. */
  isWriting: boolean;
  operation: FollowedAuthorization | undefined;
  hasPollStopped: boolean;
}

/**
 * What was learned through one connection. It is spread into every change of the connection, so
 * that no profile of the old one stays usable.
 */
const NO_ENVIRONMENT = { health: undefined, page: undefined, isPageStale: false, selected: "", opened: undefined } satisfies Partial<PanelState>;

const WRITING = { isWriting: true };

const announce = () => window.dispatchEvent(new Event(BITBROWSER_BINDINGS_CHANGED_EVENT));

/** An answer that nobody waits for any more. */
const SUPERSEDED = new Error("Superseded");

/** Waits for an answer and goes on only while the panel still wants it. */
type Step = <Answer>(answer: Promise<Answer>) => Promise<Answer>;

export type BitBrowserPanelModel = ReturnType<typeof useBitBrowserPanel>;

/** One operation at a time, for one store or for the whole account. The panel is mounted anew for another store. */
export function useBitBrowserPanel(store: PanelStore | undefined, onChanged: (() => void) | undefined) {
  const { busy, run } = useGuardedOperation();
  // The store is read into the state only here, so a different store needs a new mount.
  const [state, setState] = useState<PanelState>({
    ...NO_ENVIRONMENT,
    address: "",
    key: "",
    clearKey: false,
    bindings: [],
    areBindingsStale: false,
    mode: store?.mode ?? "",
    error: "",
    followError: "",
    notice: "",
    isNoticeBad: false,
    isWriting: false,
    operation: undefined,
    hasPollStopped: false,
  });
  // Merges into the latest state and not into that of the render, so updates from one operation do
  // not undo each other.
  const update = useCallback((changes: Partial<PanelState>) => setState((known) => ({ ...known, ...changes })), []);
  const { settings, selected, operation, page } = state;

  // Runs the work and turns its failure into a message, so the returned promise does not reject
  // because of it. An automatic reading writes to followError and leaves the error and notice of
  // the seller's own action standing.
  const perform = (work: (step: Step) => Promise<void>, { isAutomatic = false, isWriting = false } = {}) =>
    run(async (isCurrent) => {
      const step: Step = async (answer) => {
        const value = await answer;
        // Throwing leaves the work at once, so no update after this step is made from an outdated
        // answer. The catch below then stays silent.
        if (!isCurrent()) throw SUPERSEDED;
        return value;
      };
      // isWriting is set at the start and not reset at the end; the returned model combines it
      // with busy for that reason.
      update({ followError: "", isWriting, ...(!isAutomatic && { error: "", notice: "", isNoticeBad: false }) });
      try {
        await work(step);
      } catch (error) {
        if (!isCurrent()) return;
        // The typed key is passed along so that it is masked even where the text does not name it
        // as a key.
        update({ [isAutomatic ? "followError" : "error"]: safeError(error, state.key) });
        // A request with an unknown outcome may have changed something, so the bindings are read
        // again to show what really holds.
        if (isOutcomeUnknown(error)) await reloadBindings(step).catch(() => {}); // They say themselves that they are old.
      }
    });

  // Marks the bindings as stale on failure and still throws, so the surrounding operation reports
  // it.
  const reloadBindings = async (step: Step) => {
    try {
      update({ bindings: await step(client.listBitBrowserBindings()), areBindingsStale: false });
    } catch (error) {
      update({ areBindingsStale: true });
      throw error;
    }
  };

  // Takes the settings as the new clean state: the key fields are emptied, and profiles and the
  // followed operation go.
  const showSettings = (loaded: BitBrowserConfig) =>
    update({ ...NO_ENVIRONMENT, settings: loaded, address: loaded.base_url, key: "", clearKey: false, operation: undefined });

  const readConfig = () =>
    perform(async (step) => {
      showSettings(await step(client.readBitBrowserConfig()));
      await reloadBindings(step);
    });
  // The effect event lets the mounting effect run once with an empty dependency list, although
  // readConfig is made anew on each render.
  const readFirst = useEffectEvent(readConfig);
  useEffect(() => void readFirst(), []);

  // The request can succeed while the profile did not open, so the notice follows the opened flag
  // and not the mere arrival of an answer.
  const open = async (step: Step, profileId: string, purpose: OpenPurpose, loadCollector?: boolean) => {
    const opened = await step(client.openBitBrowserProfile(profileId, purpose, loadCollector));
    const told = opened.opened ? "环境已打开，请在该窗口检查登录和插件状态。" : "环境未打开，请核对比特状态。";
    update({ opened: { ...opened, purpose }, notice: opened.message || told, isNoticeBad: !opened.opened });
    await reloadBindings(step);
  };

  // Reads the state of an authorization once and stores it. The Core's answer does not carry the
  // business mode, so that is taken over from the followed operation. Success is announced even
  // when incomplete, but onChanged runs only for a complete one.
  const readInto = async (followed: FollowedAuthorization, step: Step) => {
    const answer = await step(client.readBitBrowserAuthorization(followed, store));
    update({ operation: { ...answer, message: answer.message ?? "", business_mode: followed.business_mode } });
    if (answer.status === "succeeded") {
      announce();
      if (answer.complete) onChanged?.();
      await reloadBindings(step);
    }
    return answer.status;
  };
  // Hands back the status for the automatic following. It stays undefined when the work throws,
  // even if only the reload of the bindings after a success failed.
  const readAuthorization = async (followed: FollowedAuthorization, isAutomatic = false) => {
    let status: FollowedAuthorization["status"] | undefined;
    await perform(async (step) => {
      status = await readInto(followed, step);
    }, { isAutomatic });
    return status;
  };
  useFollowing(operation, (followed) => readAuthorization(followed, true), () => update({ hasPollStopped: true }));

  // The address is compared without outer spaces, so a stray space after the saved address does
  // not count as a change. Before the settings are loaded nothing is dirty.
  const isDirty =
    settings !== undefined && (state.address.trim() !== settings.base_url || state.key !== "" || state.clearKey);
  // A pending authorization locks the panel between its readings too, so that its profile and
  // connection stay the same until it is settled.
  const isLocked = busy || operation?.status === "pending";
  const isReachable = !isLocked && !isDirty && Boolean(settings?.base_url);

  return {
    ...state,
    error: state.error || state.followError,
    store,
    busy,
    isWriting: busy && state.isWriting,
    isDirty,
    isLocked,
    /** Profiles can be listed and the connection tested. */
    isReachable,
    /** The chosen profile can be opened, verified and authorized in. */
    isUsable: !isLocked && settings !== undefined && !isDirty && !state.isPageStale && Boolean(page?.items.some(({ id }) => id === selected)),

    editAddress: (address: string) => update({ ...NO_ENVIRONMENT, address }),
    // A new key and the wish to clear the old one exclude each other. Typing unticks the box, and
    // ticking it empties the field.
    editKey: (key: string) => update({ ...NO_ENVIRONMENT, key, clearKey: key ? false : state.clearKey }),
    editClearKey: (clearKey: boolean) => update({ ...NO_ENVIRONMENT, clearKey, key: clearKey ? "" : state.key }),
    chooseMode: (mode: BusinessMode | "") => update({ mode }),
    // Keeps an operation that is pending or belongs to the chosen profile. A finished one of
    // another profile goes, as its result would be read as that of the new choice.
    chooseProfile: (id: string) =>
      update({
        selected: id,
        opened: undefined,
        notice: "",
        operation: operation?.status === "pending" || operation?.profile_id === id ? operation : undefined,
      }),

    readConfig,
    refreshBindings: () => perform(reloadBindings),
    saveConfig: () =>
      perform(async (step) => {
        const base_url = state.address.trim();
        if (!base_url) throw new Error("请填写比特系统设置中的本地 API 地址");
        // The key is sent only if one was typed. Leaving both key fields out is how a saved key is
        // kept.
        const saved = client.saveBitBrowserConfig({
          base_url,
          ...(state.key && { api_key: plainCode(state.key) }),
          ...(state.clearKey && { clear_api_key: true as const }),
        });
        showSettings(await step(saved));
        // Must follow showSettings. The bindings are only marked as old here, since they were
        // verified through the previous connection.
        update({ areBindingsStale: true, notice: "连接设置已保存，请检测连接并读取环境；已有绑定请重新核对。" });
        announce();
      }, WRITING),
    testHealth: () =>
      perform(async (step) => {
        try {
          const isConnected = await step(client.testBitBrowser());
          update({
            health: isConnected,
            isNoticeBad: !isConnected,
            ...(!isConnected && { isPageStale: true }),
            notice: isConnected
              ? "已连接比特 Local API；环境和店铺身份仍需分别核对。"
              : "比特 Local API 未连接，请核对地址、API 开关及鉴权设置。",
          });
        } catch (error) {
          // The flags are set here and the error is thrown on, because perform knows the message
          // but not what the failure means for the page.
          update({ health: false, isPageStale: true });
          throw error;
        }
      }),
    loadProfiles: (number: number) =>
      perform(async (step) => {
        try {
          const loaded = await step(client.listBitBrowserProfiles(number));
          // The Core counts pages from 0, so number 0 is announced as page 1.
          const notice = loaded.items.length ? `已读取第 ${number + 1} 页环境，请按环境 ID 核对后选择。` : "当前页没有可用环境。";
          update({ page: loaded, isPageStale: false, selected: "", opened: undefined, notice });
        } catch (error) {
          // The old page stays on view, marked as stale, until a reading succeeds.
          update({ isPageStale: true });
          throw error;
        }
      }),
    openProfile: (profileId: string, purpose: OpenPurpose, loadCollector?: boolean) =>
      perform((step) => open(step, profileId, purpose, loadCollector)),
    // Needs a store, since a binding joins one store to one profile; without a store it ends
    // quietly. An answer that still needs checking also counts as a change and is announced.
    verifyBinding: () =>
      perform(async (step) => {
        if (!store) return;
        const { binding, message } = await step(client.verifyBitBrowserBinding(store, selected));
        const told = binding.state === "verified" ? "比特环境与店铺身份已核对。" : "比特绑定仍待核对。";
        update({ operation: undefined, notice: message || told, isNoticeBad: binding.state !== "verified" });
        announce();
        onChanged?.();
        await reloadBindings(step);
      }, WRITING),
    removeBinding: (binding: BitBrowserBinding) =>
      perform(async (step) => {
        await step(client.removeBitBrowserBinding(binding.credential_id));
        // If the followed authorization led to this very binding, its card would still show
        // success, so it goes as well.
        const isFollowed = operation?.binding?.credential_id === binding.credential_id;
        update({ ...(isFollowed && { operation: undefined }), notice: "本机比特环境绑定已解除。" });
        announce();
        onChanged?.();
        await reloadBindings(step);
      }, WRITING),
    // Starts an authorization in the chosen profile. The mode is checked against the known labels
    // first, so an empty or unknown one throws before a request is sent.
    startAuthorization: () =>
      perform(async (step) => {
        const mode = store ? store.mode : state.mode;
        if (!mode || !Object.hasOwn(BUSINESS_MODE_LABELS, mode)) throw new Error("请选择店铺经营模式");
        const started = await step(client.startBitBrowserAuthorization(selected, mode, store?.id));
        // The mode is kept with the operation because later readings do not return it. Resetting
        // hasPollStopped removes the pause left by an earlier operation.
        update({
          operation: { ...started, business_mode: mode },
          hasPollStopped: false,
          notice: started.message || "请在选定的比特环境中完成 SHEIN 官方授权，再回到此处核对结果。",
        });
      }, WRITING),
    readAuthorization,
    // Opens the profile of a pending authorization again and reads its state right after. It does
    // so inside perform itself, because openProfile is barred by the lock that a pending operation
    // sets.
    reopenAuthorization: () =>
      perform(async (step) => {
        // Another profile or an unsaved connection would open a window that has nothing to do with
        // the operation.
        if (operation?.status !== "pending" || operation.profile_id !== selected || isDirty) {
          throw new Error("请保留原授权环境并核对当前操作后再重开");
        }
        await open(step, selected, "seller");
        await readInto(operation, step);
      }),
  };
}
