/*
 * Draws the frame around the routed screen: a header, a collapsible sider with the menu, account,
 * extension download, market switcher and update check, and an error boundary that holds the
 * screen itself. The router's path drives much of it: a new one scrolls the page to the top and,
 * being part of the boundary's reset key, clears a caught failure. The active market is the key of
 * the outlet, so a switch builds the screen afresh, and the switcher's callback leaves screens
 * tied to one market. The guards for unsaved input and clipped pastes are mounted here and last as
 * long as the frame.
 */
import { CloudDownloadOutlined, LoadingOutlined } from "@ant-design/icons";
import { App, Layout } from "antd";
import { lazy, Suspense, useEffect, useLayoutEffect, useRef, useState } from "react";
import { Outlet, useLocation, useNavigate } from "react-router-dom";
import { SidebarAccountPanel } from "../account/sidebar-account-panel";
import { useActiveMarket } from "../market/active-market";
import { MarketSwitcher } from "../market/market-switcher";
import { hostBridge } from "../shared/bridge";
import { errorMessageOr } from "../shared/requests/error-message";
import { brandMark } from "../workbench-visuals";
import { downloadCollectorExtension } from "./extension-download";
import { useClippedPasteNotice } from "./clipped-paste";
import { useScreenGuard } from "./leave-guard";
import { ShellMenu } from "./shell-menu";
import { UiErrorBoundary } from "./ui-error-boundary";

/**
 * `lazy` wants a module with a default export, so the named one is wrapped as such. The update
 * check loads apart from the frame, with a disabled button in its place meanwhile.
 */
const SoftwareUpdateCheck = lazy(async () => ({
  default: (await import("../updates/software-update-check")).SoftwareUpdateCheck,
}));

export function AppShell() {
  const { version, appName } = useHostInfo();
  const { activeMarket } = useActiveMarket();
  const { pathname, search } = useLocation();
  // After a slow switch `leaveMarketScreens` may run from the closure of an older render, whose
  // `pathname` would be stale; the ref gives the path at the moment of the call.
  const currentPath = useRef(pathname);
  const navigate = useNavigate();
  useScreenGuard();
  useClippedPasteNotice();

  useEffect(() => {
    document.title = `${appName} V${version}`;
  }, [appName, version]);

  // Its answer, a promise in newer browsers, must not become the effect's.
  // oxlint-disable-next-line react/exhaustive-effect-dependencies -- Every screen begins at its top.
  useLayoutEffect(() => void window.scrollTo(0, 0), [pathname]);

  useEffect(() => {
    currentPath.current = pathname;
  }, [pathname]);

  // Screens that belong to one store or one product have no counterpart in another market. The switch may have taken its time.
  const leaveMarketScreens = () => {
    // `/shein-stores/9/products` goes back to the list, while `/shein-stores` itself lacks the
    // trailing slash and stays. `replace` overwrites the history entry, so the way back does not
    // return to the other market's screen.
    if (currentPath.current.startsWith("/shein-stores/")) void navigate("/shein-stores", { replace: true });
    else if (currentPath.current === "/generator") void navigate("/products", { replace: true });
  };

  return (
    <Layout className="app-layout">
      <Layout.Header className="app-header">
        <div className="halcy-header-brand">
          {brandMark()}
          <span className="halcy-header-title">
            <b>Corvel ERP</b>
            <small>QUENTA WORKBENCH</small>
          </span>
        </div>
        <i className="halcy-header-divider" aria-hidden="true" />
        <span className="halcy-header-caption">采集 · 创作 · 发布</span>
      </Layout.Header>
      <Layout hasSider>
        <Layout.Sider
          className="app-sider"
          theme="dark"
          width={236}
          collapsedWidth={72}
          collapsible
          defaultCollapsed
          breakpoint="xl"
        >
          <ShellMenu />
          <div className="sidebar-foot">
            <SidebarAccountPanel />
            <ExtensionDownload />
            <MarketSwitcher onSwitched={leaveMarketScreens} />
            <div className="sidebar-release">
              <span className="app-version" title={`V${version}`}>当前版本 V{version}</span>
              <Suspense
                fallback={
                  <button type="button" className="sidebar-update-button" disabled>
                    检查更新
                  </button>
                }
              >
                <SoftwareUpdateCheck version={version} />
              </Suspense>
            </div>
          </div>
        </Layout.Sider>
        <Layout.Content className="app-content">
          <UiErrorBoundary
            resetKey={`${activeMarket}:${pathname}${search}`}
            resetLabel="返回采集商品库"
            onReset={() => void navigate("/products", { replace: true })}
          >
            <Outlet key={activeMarket} />
          </UiErrorBoundary>
        </Layout.Content>
      </Layout>
    </Layout>
  );
}

function useHostInfo() {
  // Shown until the host answers, and kept when there is no host or its answer fails.
  const [info, setInfo] = useState({ version: "2.00", appName: "Corvel ERP" });
  useEffect(() => {
    let mounted = true;
    hostBridge()
      ?.getAppInfo()
      .then(
        ({ version, tenant }) => mounted && setInfo({ version, appName: tenant.appName }),
        (error: unknown) => console.error("The application's version could not be read", error),
      );
    // An answer that arrives after unmounting is dropped.
    return () => {
      mounted = false;
    };
  }, []);
  return info;
}

function ExtensionDownload() {
  const { message } = App.useApp();
  const [busy, setBusy] = useState(false);

  const download = async () => {
    setBusy(true);
    try {
      const done = await downloadCollectorExtension();
      // A cancelled save dialog gives `undefined`, and then nothing is said.
      if (done) message.success(done);
    } catch (error) {
      console.error("The collector extension could not be downloaded", error);
      message.error(errorMessageOr(error, "采集插件下载失败"));
    } finally {
      // Runs after success, cancellation and failure alike; otherwise the button would stay
      // disabled.
      setBusy(false);
    }
  };

  return (
    <div className="sidebar-download-area">
      <button
        type="button"
        className="sidebar-download-button"
        title="下载采集插件"
        disabled={busy}
        onClick={() => void download()}
      >
        {busy ? <LoadingOutlined /> : <CloudDownloadOutlined />}
        <span>
          <b>{busy ? "正在准备下载" : "下载采集插件"}</b>
          <small>Chrome / Edge 扩展</small>
        </span>
      </button>
    </div>
  );
}
