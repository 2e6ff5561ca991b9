/*
 * Draws the member's section of the side bar: name, data ID, first-use guide, and the buttons for
 * refresh and logout. Session and loading state come from the account context; only the flag of a
 * running logout is held here. The logout button hands its action to leavePage instead of calling
 * it directly.
 */
import { LogoutOutlined, ReloadOutlined, UserOutlined } from "@ant-design/icons";
import { App, Button } from "antd";
import { lazy, Suspense, useState } from "react";
import { leavePage } from "../shared/page/unsaved-input";
import { useAccount } from "./account-session";

/**
 * React's lazy expects a module with a default export, so the named component is wrapped as one.
 */
const FirstUseGuide = lazy(async () => ({ default: (await import("../guide/first-use-guide")).FirstUseGuide }));

/** An e-mail address is never shown as the member's name. */
export function memberName(displayName: string): string {
  // Both an empty name and one such as "a@b" become the general word for a user.
  return displayName && !displayName.includes("@") ? displayName : "用户";
}

export function SidebarAccountPanel() {
  const { message } = App.useApp();
  const { session, loading, refresh, logout } = useAccount();
  const [leaving, setLeaving] = useState(false);
  // The logout's error ends here as a message, so callers of this function get no rejection. The
  // flag is cleared in either case, since the panel may stay on the page after a failure.
  const leave = async () => {
    setLeaving(true);
    try {
      await logout();
      message.success("已退出登录");
    } catch (error) {
      console.error("The member could not be signed out", error);
      message.error("退出登录失败");
    } finally {
      setLeaving(false);
    }
  };

  const user = session?.user;
  // Also covers the time before the first read and after a failed one, when there is no session. A
  // session that needs a restart is shown even without a user, so that its warning is seen.
  if (!user && !session?.needsRestart) return null;

  return (
    <section className="sidebar-account" aria-label="个人中心">
      <div className="sidebar-account-heading">
        <UserOutlined /> <span>个人中心</span>
      </div>
      <div className="account-popover">
        <div className="account-popover-stack">
          {user && (
            <>
              <strong>{memberName(user.display_name)}</strong>
              <span
                className="account-data-id"
                title={user.data_id ? `会员专属数据 ID：${user.data_id}` : "数据 ID：待同步"}
              >
                数据 ID：{user.data_id ?? "待同步"}
              </span>
            </>
          )}
          {session?.needsRestart && (
            <p className="account-restart" role="alert">
              退出未完成，登录已失效。请重启软件后重新登录。
            </p>
          )}
          {user && (
            <Suspense fallback={null}>
              <FirstUseGuide key={user.id} accountId={user.id} />
            </Suspense>
          )}
          <div className="account-actions">
            <Button
              size="small"
              icon={<ReloadOutlined />}
              loading={loading}
              aria-label="刷新个人中心"
              onClick={() => void refresh()}
            >
              刷新
            </Button>
            <Button
              size="small"
              danger
              icon={<LogoutOutlined />}
              loading={leaving}
              aria-label="退出登录"
              onClick={() => leavePage("退出", leave)}
            >
              退出
            </Button>
          </div>
        </div>
      </div>
    </section>
  );
}
