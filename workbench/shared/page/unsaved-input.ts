import { App } from "antd";
import { useCallback, useEffect } from "react";
import { FOCUS_CANCEL } from "./dialog-keys";

interface InputState {
  /** It is being saved: whoever leaves goes on once that has succeeded, and is asked only when it fails or takes long. */
  busy?: boolean | undefined;
  /** Kept when its screen is left, so that only the end of the page would lose it. */
  outlivesScreen?: boolean;
}

interface Input extends InputState {
  hasChanges: () => boolean;
}

const inputs = new Set<Input>();

/** How long a save may take before whoever wants to leave is asked all the same. */
const SAVE_PATIENCE_MS = 5000;
const LOOK_AGAIN_MS = 100;

/**
 * For a form that stands in a screen itself: whoever leaves the screen, in whatever way, is asked first. Dialogs and
 * drawers do so with their `hasChanges`. Nothing else listens to `beforeunload`; what must be cleaned up goes by `pagehide`.
 */
export function useUnsavedInput(hasChanges: () => boolean, state?: InputState): void {
  useEffect(() => {
    const input = { hasChanges, ...state };
    inputs.add(input);
    return () => void inputs.delete(input);
  });
}

const inputsAtRisk = (endsPage = false) => [...inputs].filter((input) => (endsPage || !input.outlivesScreen) && input.hasChanges());
export const hasUnsavedInput = (endsPage?: boolean) => inputsAtRisk(endsPage).length > 0;

const LOSS = { title: "放弃未保存的修改？", content: "刚才填写的内容不会保留。" };
const OPEN_SAVE = { title: "不等保存完成？", content: "保存还没有完成，现在放弃就看不到结果。" };

/** Only one such question stands at a time: the newest. */
let takeBackQuestion = () => {};

/** The question before typed input is given up; `deed` names what gives it up. */
export function useLossQuestion() {
  const { modal } = App.useApp();
  return useCallback(
    (deed: string, giveUp: () => unknown, keep?: () => void, text = LOSS) => {
      takeBackQuestion();
      takeBackQuestion = modal.confirm({
        ...text,
        okText: `放弃并${deed}`,
        okButtonProps: { danger: true },
        cancelText: "接着填写",
        focusable: FOCUS_CANCEL,
        onOk: () => void giveUp(),
        onCancel: () => keep?.(),
      }).destroy;
      return takeBackQuestion;
    },
    [modal],
  );
}

interface Leaving {
  /** What takes the input away, for the question. */
  deed: string;
  leave: () => unknown;
  stay?: () => void;
  /** A reload or a restart: the whole page goes, not just a screen. */
  endsPage?: boolean;
}

/** Only the newest wish to leave counts. */
let takeBackLeaving = () => {};

/** Leaves once nothing would be lost by it, or the seller gives it up. Returns what takes the wish back. */
export function useLeaving() {
  const ask = useLossQuestion();
  return useCallback(
    ({ deed, leave, stay, endsPage }: Leaving) => {
      takeBackLeaving();
      const latest = Date.now() + SAVE_PATIENCE_MS;
      let takeBackOwnQuestion: (() => void) | undefined;
      const end = (then?: () => unknown) => {
        clearInterval(timer);
        takeBackOwnQuestion?.();
        then?.();
      };
      const look = () => {
        const atRisk = inputsAtRisk(endsPage);
        const isBeingSaved = atRisk.every(({ busy }) => busy);
        if (atRisk.length === 0) end(leave);
        else if (!takeBackOwnQuestion && (!isBeingSaved || Date.now() > latest)) {
          takeBackOwnQuestion = ask(deed, () => end(leave), () => end(stay), isBeingSaved ? OPEN_SAVE : LOSS);
        }
      };
      const timer = setInterval(look, LOOK_AGAIN_MS);
      takeBackLeaving = () => end();
      look();
      return takeBackLeaving;
    },
    [ask],
  );
}

/** For what takes the forms of the screen away without leaving its route. The router asks by itself. */
export function useLeaveGuard<Target>(leave: (target: Target) => unknown, deed: string) {
  const startLeaving = useLeaving();
  return (target: Target) => void startLeaving({ deed, leave: () => leave(target) });
}

/** The shell's, while it stands; without it there are no forms. */
let askShell = ({ leave }: Leaving): unknown => leave();
export const setShellLeaving = (start: typeof askShell): void => void (askShell = start);

/** For an action that ends with a restart, also outside the page's components. */
export const leavePage = (deed: string, leave: () => unknown): void => void askShell({ deed, leave, endsPage: true });
