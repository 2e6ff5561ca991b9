/*
 * Describes the workbench's screens as data: where each one lives, how its module is fetched and,
 * for some, how the side menu shows it. Since `import()` stands inside a function, reading the
 * table loads no screen; that happens when `load` is called. Redirects and the home address are
 * kept apart from the screens and, unlike their paths, lead to addresses with a leading "/".
 */
import {
  AppstoreOutlined,
  FileDoneOutlined,
  PictureOutlined,
  RobotOutlined,
  SettingOutlined,
  ShopOutlined,
  ShoppingOutlined,
} from "@ant-design/icons";
import type { ComponentType } from "react";

interface Screen {
  /** Below the layout route, without a leading "/". */
  path: string;
  /** The screen's module; it is fetched when its route is first entered. */
  load: () => Promise<{ default: ComponentType }>;
  /**
   * Without it the screen has a route but no entry in the side menu, as with "products/manual".
   */
  menu?: { caption: string; icon: ComponentType };
}

/** Every screen of the workbench, in the order of the side menu. To add one: its module with a default export, and its row here. */
export const SCREENS: readonly Screen[] = [
  {
    path: "dashboard",
    // This module isn't itself the screen: its `loadDashboard` must resolve to the object with the
    // `default` component that the other rows get straight from `import()`.
    load: async () => (await import("./analytics/analytics-dashboard-loader")).loadDashboard(),
    menu: { caption: "数据大屏", icon: AppstoreOutlined },
  },
  {
    path: "orders",
    load: () => import("./orders/order-management"),
    menu: { caption: "订单管理", icon: ShopOutlined },
  },
  {
    path: "price-negotiations",
    load: () => import("./orders/negotiation/price-negotiation-workspace"),
    menu: { caption: "商品核价", icon: FileDoneOutlined },
  },
  {
    path: "products",
    load: () => import("./products/products-page"),
    menu: { caption: "商品库", icon: ShoppingOutlined },
  },
  {
    path: "products/manual",
    load: () => import("./products/manual/manual-products-page"),
  },
  {
    path: "generator",
    load: () => import("./packs/generator-page"),
  },
  {
    path: "heat-maps",
    load: () => import("./analytics/heat-maps-page"),
    menu: { caption: "防铺货核价图管理", icon: PictureOutlined },
  },
  {
    path: "shein-stores",
    load: () => import("./stores/store-page"),
    menu: { caption: "希音店铺后台管理", icon: ShopOutlined },
  },
  {
    path: "shein-stores/:credentialId/products",
    // `:credentialId` is a route parameter, so "shein-stores/42/products" leads here with "42",
    // while "shein-stores" alone belongs to the row above.
    load: () => import("./stores/products/store-products-page"),
  },
  {
    path: "publish",
    load: () => import("./records/shein-publish-page"),
    menu: { caption: "发布商品记录", icon: FileDoneOutlined },
  },
  {
    path: "tasks",
    load: () => import("./products/tasks/tasks-page"),
    menu: { caption: "AI任务中心", icon: RobotOutlined },
  },
  {
    path: "settings",
    load: () => import("./ai/settings-page"),
    menu: { caption: "设置", icon: SettingOutlined },
  },
  {
    path: "prompts",
    load: () => import("./ai/prompts-page"),
  },
  {
    path: "trends",
    load: () => import("./analytics/trends-page"),
  },
  {
    path: "exports",
    load: () => import("./exports/exports-page"),
  },
];

/** Old addresses, and where they lead. */
export const REDIRECTS: Readonly<Record<string, string>> = {
  imports: "/products",
  pricing: "/settings",
  "shein-stores/:credentialId/seller-analytics": "/shein-stores",
};

/**
 * Must stay in step with a `path` in `SCREENS`, here "orders".
 */
export const HOME = "/orders";
