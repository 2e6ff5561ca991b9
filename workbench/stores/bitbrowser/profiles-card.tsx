/*
 * Lists the profiles page by page, lets the seller choose one and opens it for collecting or for
 * logging in. The list must be read before a profile can be chosen, and a page loaded later clears
 * the choice. Opening yields a result in the panel model, which OpenedProfile shows until another
 * choice, edit or page replaces it. The buttons hold no rules of their own beyond the flags that
 * the model derives.
 */
import { Button, Input, Radio } from "antd";
import type { BitBrowserPanelModel } from "./use-bitbrowser-panel";

export function ProfilesCard({ panel }: { panel: BitBrowserPanelModel }) {
  // The flags differ in strength. Choosing is barred while the page is stale, but turning the page
  // is not, since a successful reading is what makes the list current again. Opening needs
  // isUsable, which also requires the selected id to be on the page shown. Pages count from 0, so
  // page 0 is displayed as 1 and has no previous one.
  const { page, selected, isLocked, isDirty, isReachable, isUsable, isPageStale } = panel;
  return (
    <div className="bit-card">
      <h4>2. 选择比特环境</h4>
      <div className="bit-actions">
        <Button disabled={!isReachable} onClick={() => void panel.loadProfiles(0)}>
          读取环境列表
        </Button>
        {page && (
          <span className="muted-text">
            第 {page.page + 1} 页，本页 {page.items.length} 个，共 {page.total} 个环境{page.has_more && "；仍有后续页"}。
          </span>
        )}
      </div>
      {isPageStale && <p className="bit-warning">上次环境列表未刷新成功，重新读取后再操作。</p>}
      {page && (
        <>
          <Radio.Group
            className="bit-profiles"
            name={`bit-profile-${panel.store?.id ?? "global"}`}
            value={selected}
            disabled={isLocked || isPageStale || isDirty}
            onChange={({ target }) => panel.chooseProfile(String(target.value))}
          >
            {page.items.map(({ id, name, group_name }) => (
              <Radio key={id} value={id} aria-label={`选择比特环境 ${id}`}>
                <strong className="table-ellipsis-line">{name || "未命名环境"}</strong>
                <small>环境 ID：{id}</small>
                <small>{group_name || "未分组"}</small>
              </Radio>
            ))}
          </Radio.Group>
          <div className="bit-actions">
            <Button size="small" disabled={isLocked || isDirty || page.page === 0} onClick={() => void panel.loadProfiles(page.page - 1)}>
              上一页
            </Button>
            <Button size="small" disabled={isLocked || isDirty || !page.has_more} onClick={() => void panel.loadProfiles(page.page + 1)}>
              下一页
            </Button>
          </div>
        </>
      )}
      <div className="bit-actions">
        <Button disabled={!isUsable} onClick={() => void panel.openProfile(selected, "collector")}>
          打开采集环境
        </Button>
        <Button
          disabled={!isUsable}
          title="仅首次安装；已有插件用户请覆盖原目录升级"
          onClick={() => void panel.openProfile(selected, "collector", true)}
        >
          首次加载采集插件
        </Button>
        <Button disabled={!isUsable} onClick={() => void panel.openProfile(selected, "seller")}>
          打开店铺登录环境
        </Button>
      </div>
      <p className="bit-note">
        普通打开沿用该环境已选的加载方式；首次默认使用环境内已有插件。已有插件用户请覆盖原目录升级至 0.10.43，保留原目录、扩展 ID 和采集记录。
      </p>
      <OpenedProfile panel={panel} />
      <p className="bit-note">
        比特环境若已经打开，需要你先关闭该环境，再从 ERP 打开，插件启动参数才会生效。ERP 不会自动关闭已打开的环境；插件已准备不代表已连接。
      </p>
    </div>
  );
}

/**
 * Tells how the last opening went and offers a way out when the extension needs attention. That
 * button opens the same profile for the same purpose again, taken from the result and not from the
 * current selection, but passes false for load_collector. The ordinary buttons leave that argument
 * out, and the first installation passes true.
 */
function OpenedProfile({ panel: { opened, isLocked, isDirty, openProfile } }: { panel: BitBrowserPanelModel }) {
  if (!opened) return null;
  const { profile_id, purpose, extension_state, collector_loading, extension_path } = opened;
  // Also decides whether the folder details start unfolded, since the path is needed mainly when
  // something is wrong.
  const needsAttention = extension_state === "needs_attention";
  return (
    <div className="bit-status" role="status">
      <strong className={needsAttention ? "bit-warning" : "bit-positive"}>
        {needsAttention ? "当前环境采集插件需要处理" : "当前环境采集插件已连接"}
      </strong>
      <span>环境 ID：{profile_id}</span>
      <span>插件加载方式：{collector_loading === "managed" ? "ERP 专用配对插件" : "环境内已有插件"}</span>
      {needsAttention && (
        <Button size="small" disabled={isLocked || isDirty} onClick={() => void openProfile(profile_id, purpose, false)}>
          使用环境内已有插件
        </Button>
      )}
      <details open={needsAttention}>
        <summary>本机配对插件目录与升级方法</summary>
        <p className="bit-note">
          已有插件用户请用 0.10.43 更新文件覆盖原加载目录，保留原扩展 ID 和采集记录。仅首次安装时使用“首次加载采集插件”。
        </p>
        <Input readOnly aria-label="本机配对插件目录" value={extension_path} onFocus={({ target }) => target.select()} />
        <p className="bit-note">可选中目录后复制。此目录属于当前会员和环境；已有插件的原加载目录应保持不变。</p>
      </details>
    </div>
  );
}
