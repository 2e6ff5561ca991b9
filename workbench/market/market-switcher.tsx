/*
 * Lets the member pick a market from a drop-down and reports the switch once it is stored. The
 * choice passes the leave guard, then switchMarket of the market context, and only its success
 * leads to onSwitched and the toast. The context's switching flag disables both menu and button
 * meanwhile.
 */
import { LoadingOutlined, UpOutlined } from "@ant-design/icons";
import { App, Dropdown } from "antd";
import { marketLabel, MARKETS } from "../shared/markets";
import { useLeaveGuard } from "../shared/page/unsaved-input";
import { useActiveMarket } from "./active-market";
import { MarketFlag } from "./market-flag";

/** `onSwitched` runs after the Core has stored the new market. */
export function MarketSwitcher({ onSwitched }: { onSwitched: () => void }) {
  const { message } = App.useApp();
  const { activeMarket, switchingMarket, switchMarket } = useActiveMarket();
  // Label and code together, such as 美国（US）, for the button's tooltip and its accessible name.
  const name = `${marketLabel(activeMarket)}（${activeMarket}）`;

  // The screen is built anew for the new market.
  const choose = useLeaveGuard(async (code: string) => {
    // Failures reach this point because the context throws them on; without the catch, a failed
    // save would be an unhandled rejection.
    try {
      await switchMarket(code);
    } catch {
      return; // The market context has already told the member.
    }
    // Runs before the toast, and takes no market: a caller that needs it has to get it elsewhere.
    onSwitched();
    message.success(`已切换至${marketLabel(code)}`);
  }, "切换");

  // Built at each render, so the 当前 mark moves along with the active market.
  const items = MARKETS.map((market) => ({
    key: market.value,
    label: (
      <span className="market-option">
        <MarketFlag market={market.value} />
        <span>
          <strong>{market.label}</strong>（{market.value}）
        </span>
        {market.value === activeMarket && <em>当前</em>}
      </span>
    ),
  }));

  // Picking the market that is already active is stopped in the menu's onClick, before the leave
  // guard could ask about unsaved input.
  return (
    <div className="active-market-control sidebar-market-control">
      <span className="market-caption">当前站点</span>
      <Dropdown
        trigger={["click"]}
        placement="topLeft"
        disabled={switchingMarket}
        menu={{ items, selectedKeys: [activeMarket], onClick: ({ key }) => key !== activeMarket && choose(key) }}
      >
        <button
          type="button"
          className="market-button"
          disabled={switchingMarket}
          aria-label={`切换站点，当前${name}`}
          title={`切换站点：${name}`}
        >
          <MarketFlag market={activeMarket} />
          <span className="market-copy">
            <strong>{marketLabel(activeMarket)}</strong>（{activeMarket}）
          </span>
          <span className="market-action">切换 {switchingMarket ? <LoadingOutlined /> : <UpOutlined />}</span>
        </button>
      </Dropdown>
    </div>
  );
}
