import type { ThemeConfig } from "antd";

/** The kit's half of the theme. Colours here and in styles/tokens.css are the same set. */
export const APP_THEME: ThemeConfig = {
  // The build writes the kit's styles for this theme.
  zeroRuntime: true,
  cssVar: { key: "kit" },
  token: {
    colorPrimary: "#1677ff",
    colorInfo: "#1677ff",
    colorLink: "#0b5fd8",
    colorSuccess: "#16a34a",
    colorSuccessBg: "#e9f8ef",
    colorWarning: "#d97706",
    colorError: "#d32020",
    colorText: "#16213a",
    colorTextSecondary: "#4d5b74",
    colorTextTertiary: "#5f6c85",
    colorTextPlaceholder: "#7c89a0",
    colorBorder: "#d5dce8",
    colorBorderSecondary: "#e6ebf3",
    colorBgLayout: "#f5f7fb",
    colorBgSpotlight: "#1b2740",
    borderRadius: 8,
    borderRadiusLG: 8,
    controlHeight: 34,
    fontFamily:
      'Inter, system-ui, -apple-system, BlinkMacSystemFont, "Segoe UI", "PingFang SC", "Microsoft YaHei", sans-serif',
  },
  components: {
    Layout: { bodyBg: "#f5f7fb", headerBg: "#ffffff", siderBg: "#0f172a", triggerBg: "#0f172a", triggerHeight: 40 },
    Menu: {
      darkItemBg: "transparent",
      darkItemColor: "#b4c0d4",
      darkItemHoverBg: "rgba(148, 163, 184, 0.12)",
      darkItemSelectedBg: "#1677ff",
      itemHeight: 38,
      itemMarginBlock: 3,
      itemMarginInline: 10,
      itemBorderRadius: 8,
      iconMarginInlineEnd: 12,
    },
    Table: {
      headerBg: "#f7f9fc",
      headerColor: "#4d5b74",
      headerSplitColor: "transparent",
      rowHoverBg: "#f5f9ff",
      rowSelectedBg: "#eef5ff",
      rowSelectedHoverBg: "#e4efff",
      cellPaddingBlockMD: 10,
      cellPaddingInlineMD: 12,
    },
    Card: { borderRadiusLG: 8 },
    Pagination: { itemActiveColor: "#0b5fd8" },
    Tabs: { itemSelectedColor: "#0b5fd8", itemHoverColor: "#0b5fd8" },
    Button: { defaultHoverColor: "#0b5fd8", primaryShadow: "none", defaultShadow: "none", dangerShadow: "none" },
  },
};
