/*
 * Keeps the active market for everything below the provider and is the way to change it. Children
 * are drawn only after the first reading has ended. A switch is saved in the Core first and shown
 * afterwards, while a market brought by a cloud sync is read again and passed through the leave
 * guard. Saving and reading must not cross, so a switch cancels a reading that is under way.
 */
import { App, Spin } from "antd";
import { createContext, useCallback, useContext, useEffect, useMemo, useRef, useState, type ReactNode } from "react";
import { connectionChanges } from "../shared/requests/signals";
import { useSignal } from "../shared/requests/use-signal";
import { isAbortedRequest, isOutcomeUnknown } from "../core-api/client";
import { getActiveMarketSetting, setActiveMarketSetting } from "../core-api/settings";
import { errorMessageOr } from "../shared/requests/error-message";
import { useLatestRequestController } from "../shared/requests/latest-request";
import { useLeaveGuard } from "../shared/page/unsaved-input";

interface ActiveMarket {
  activeMarket: string;
  switchingMarket: boolean;
  /** Completes when the Core has stored the market; fails with the save's failure. */
  switchMarket(code: string): Promise<void>;
}

/**
 * The undefined default lets useActiveMarket tell a missing provider from a real value.
 */
const ActiveMarketContext = createContext<ActiveMarket | undefined>(undefined);

export function useActiveMarket(): ActiveMarket {
  const context = useContext(ActiveMarketContext);
  if (!context) throw new Error("useActiveMarket must be used inside MarketProvider");
  return context;
}

/** Answers the market that the Core holds then. */
async function storeMarket(code: string): Promise<string> {
  try {
    return (await setActiveMarketSetting({ market_code: code })).market_code;
  } catch (error) {
    // Only an unknown outcome is worth asking about; after a plain refusal the error goes straight
    // on. A failed question counts as no answer.
    const stored = isOutcomeUnknown(error) && (await getActiveMarketSetting().catch(() => undefined));
    // If GB was asked for and the Core still holds US, the save's own error is thrown, not one
    // from the second request.
    if (!stored || stored.market_code !== code) throw error;
    return code;
  }
}

export function MarketProvider({ children }: { children: ReactNode }) {
  const { message } = App.useApp();
  // US stands until the first reading answers, and remains when that reading fails.
  const [activeMarket, setActiveMarket] = useState("US");
  const [loaded, setLoaded] = useState(false);
  const [switchingMarket, setSwitchingMarket] = useState(false);
  // A ref, because two calls before the next render would both see the old state; the ref stops
  // the second at once.
  const saving = useRef(false);
  const requests = useLatestRequestController();

  useEffect(() => {
    // Keeps a late answer from touching a provider that has been unmounted.
    let mounted = true;
    getActiveMarketSetting()
      .then(
        (setting) => mounted && setActiveMarket(setting.market_code),
        (error: unknown) => {
          if (!mounted) return;
          console.error("The active market could not be read", error);
          message.error("当前站点加载失败，已暂用美国站");
        },
      )
      .finally(() => mounted && setLoaded(true));
    return () => {
      mounted = false;
    };
  }, [message]);

  const switchMarket = useCallback(
    async (code: string) => {
      if (code === activeMarket || saving.current) return;
      saving.current = true;
      // Drops a cloud reading still under way, whose older answer could otherwise replace the
      // market now being saved.
      requests.cancel();
      setSwitchingMarket(true);
      try {
        // Takes the code that storeMarket answers, and takes it only after the save, so a failure
        // leaves the former market in place.
        setActiveMarket(await storeMarket(code));
      } catch (error) {
        console.error("The active market could not be saved", error);
        message.error(errorMessageOr(error, "站点切换失败"));
        // Thrown on after the toast, so that the caller can skip its own success steps.
        throw error;
      } finally {
        saving.current = false;
        setSwitchingMarket(false);
      }
    },
    [activeMarket, message, requests],
  );

  // The screen is built anew for it.
  const takeOver = useLeaveGuard(setActiveMarket, "切换站点");
  useSignal(connectionChanges, (origin) => {
    // Other origins are ignored, since a cloud sync is what may have changed the stored market
    // from outside.
    if (origin !== "cloud") return;
    const request = requests.begin();
    // The answer counts only if no later request replaced it and the market really differs; the
    // same market must not ask the member to leave the screen. Aborted readings are expected and
    // not logged.
    getActiveMarketSetting(request.signal).then(
      ({ market_code: code }) => request.isCurrent() && code !== activeMarket && takeOver(code),
      (error: unknown) => !isAbortedRequest(error) && console.error("The market could not be read after a cloud sync", error),
    );
  });

  // Memoised so that consumers are redrawn when one of the three values changes, not at every
  // render of the provider.
  const context = useMemo(
    () => ({ activeMarket, switchingMarket, switchMarket }),
    [activeMarket, switchingMarket, switchMarket],
  );

  // Holds the children back, so that they don't start with the provisional US and change market a
  // moment later.
  if (!loaded) {
    return (
      <div className="state-view">
        <Spin />
      </div>
    );
  }
  return <ActiveMarketContext value={context}>{children}</ActiveMarketContext>;
}
