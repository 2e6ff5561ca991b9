import { CloseOutlined, SearchOutlined } from "@ant-design/icons";
import { App as KitApp, ConfigProvider } from "antd";
import zhCN from "antd/locale/zh_CN";
import dayjs from "dayjs";
import "dayjs/locale/zh-cn";
import timezone from "dayjs/plugin/timezone";
import utc from "dayjs/plugin/utc";
import { Suspense } from "react";
import { matchPath, Navigate, Route, RouterProvider, Routes } from "react-router-dom";
import { AccountProvider } from "./account/account-session";
import { MarketProvider } from "./market/active-market";
import { SCREENS, HOME, REDIRECTS } from "./routes";
import { AppShell } from "./shell/app-shell";
import { loadedScreen } from "./shell/screen-loader";
import { useScreenRouter } from "./shell/screen-router";
import { UiErrorBoundary } from "./shell/ui-error-boundary";
import { APP_THEME } from "./theme";
import { startupView } from "./workbench-visuals";
import "./styles/shell.css";
import "./styles/table-page.css";
import "./styles/pack-size-reuse.css";

dayjs.locale("zh-cn");
// "今天" and "此刻" in date fields mean those of Beijing, wherever the computer stands.
dayjs.extend(utc);
dayjs.extend(timezone);
dayjs.tz.setDefault("Asia/Shanghai");

/** Long enough to read why something was refused. */
const MESSAGE_SECONDS = 6;

const screens = SCREENS.map(({ path, load }) => ({ path, ...loadedScreen(load) }));

/** Enters the first screen at once, without the shell appearing empty before, and loads it while the local service still starts. */
function enterFirstScreen(): Promise<void> | undefined {
  if (/^(#\/?)?$/.test(window.location.hash)) window.history.replaceState(null, "", `#${HOME}`);
  const address = /^#([^?]+)/.exec(window.location.hash)?.[1] ?? HOME;
  return screens.find(({ path }) => matchPath(`/${path}`, address))?.prefetch();
}

/** Settles when the first screen has been loaded, or cannot be. */
export const firstScreen = enterFirstScreen();

export function App() {
  const router = useScreenRouter(<Workbench />);
  return (
    // Without the blank that the kit puts into two-character buttons: captions are matched and read as written.
    <ConfigProvider
      theme={APP_THEME}
      locale={zhCN}
      wave={{ disabled: true }}
      button={{ autoInsertSpace: false }}
      inputSearch={{ searchIcon: <SearchOutlined aria-label="搜索" /> }}
      image={{ preview: { closeIcon: <CloseOutlined aria-label="关闭" /> } }}
      modal={{ centered: true }}
      form={{ scrollToFirstError: { focus: true, block: "center" } }}
    >
      <KitApp component={false} message={{ duration: MESSAGE_SECONDS }}>
        <RouterProvider router={router} />
      </KitApp>
    </ConfigProvider>
  );
}

function Workbench() {
  return (
    <UiErrorBoundary resetLabel="重新加载应用" onReset={() => window.location.reload()}>
      <AccountProvider>
        <Suspense fallback={startupView({ activeStep: 1, message: "正在加载工作台资源…" })}>
          <Routes>
            <Route
              path="/"
              element={
                <MarketProvider>
                  <AppShell />
                </MarketProvider>
              }
            >
              <Route index element={<Navigate to={HOME} replace />} />
              {screens.map(({ path, Screen }) => (
                <Route key={path} path={path} element={<Screen />} />
              ))}
              {Object.entries(REDIRECTS).map(([path, target]) => (
                <Route key={path} path={path} element={<Navigate to={target} replace />} />
              ))}
              <Route path="*" element={<Navigate to={HOME} replace />} />
            </Route>
          </Routes>
        </Suspense>
      </AccountProvider>
    </UiErrorBoundary>
  );
}
