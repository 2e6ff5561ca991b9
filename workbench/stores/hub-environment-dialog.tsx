/*
 * Lets the seller bind a store to a browser environment, change that binding or remove it. The
 * environments hook supplies the list, the query and the selected code, while the dialog keeps the
 * text being typed and the flags for saving and removing. Browser choice, search, group and paging
 * go to the hook, as does a click on a row. Saving sends the selected code with the provider
 * derived from the choice. After a save or a removal the parent first gets the new binding, then
 * the call to close.
 */
import { App, Button, Input, Radio, Select, type TableColumnsType } from "antd";
import { useState } from "react";
import type { HubEnvironment } from "../../contracts/core/hub-environments";
import type { StoreHubBinding } from "../../contracts/core/stores";
import { deleteStoreHubBinding, saveStoreHubBinding } from "../core-api/stores";
import { errorMessageOr } from "../shared/requests/error-message";
import { ConfirmAction } from "../shared/page/confirm-action";
import { DataTable } from "../shared/page/data-table";
import { LockedModal } from "../shared/page/locked-modal";
import { EmptyState } from "../shared/page/state-view";
import { tablePagination } from "../shared/table/table";
import { browserDescription, QNTA_PROVIDER, type EnvironmentChoice } from "./hub-environment-model";
import { useHubEnvironments } from "./use-hub-environments";
import { ZhanfuAssistantButton } from "./zhanfu-assistant-button";
import "./hub-environment.css";

/**
 * BitBrowser is not among these, so a store bound to it opens on another choice.
 */
const CHOICES: { value: EnvironmentChoice; label: string }[] = [
  { value: "hubstudio", label: "Hubstudio" },
  { value: "zhanfu", label: "站斧浏览器" },
  { value: "chrome", label: "Chrome / Edge" },
];
/**
 * Hubstudio has no note, and its paragraph is then left out.
 */
const NOTES: Partial<Record<EnvironmentChoice, string>> = {
  zhanfu: "仅显示已安装会话助手、已登录 Seller Hub 且当前在线的站斧环境。",
  chrome: "自动识别当前 Chrome / Edge 中已登录 Seller Hub 且已启用采集插件的在线会话。不会读取或复制浏览器密码、Cookie。",
};
/**
 * Compared with a group's code, not its name, so a group that is merely called the same is not
 * mistaken for it.
 */
const UNGROUPED = "__ungrouped__";

/**
 * Three columns take 180, 200 and 150 pixels; the environment column has no width and gets what
 * remains of the table, which scrolls sideways below 780.
 */
const COLUMNS: TableColumnsType<HubEnvironment> = [
  {
    title: "环境",
    key: "environment",
    render: (_, environment) => (
      <div className="table-text-stack">
        <strong className="table-ellipsis-line">{environment.container_name || "未命名环境"}</strong>
        <span className="table-secondary-line">{environment.container_code}</span>
      </div>
    ),
  },
  { title: "分组", width: 180, dataIndex: "group_name", render: (group: string) => group || "未分组" },
  {
    title: "最近地区",
    key: "region",
    width: 200,
    // Drops the missing half together with its slash: a country alone stands by itself, and
    // neither gives "-".
    render: (_, { last_country, last_city }) => [last_country, last_city].filter(Boolean).join(" / ") || "-",
  },
  { title: "最近 IP", width: 150, dataIndex: "last_used_ip", render: (address: string) => address || "-" },
];

interface Props {
  store: { id: string; store_name: string };
  /** Called with the saved binding, or with none after its removal. */
  onChanged: (binding: StoreHubBinding | undefined) => void;
  /**
   * Called on cancel as well as after a successful save or removal.
   */
  onClose: () => void;
}

export function HubEnvironmentDialog({ store, onChanged, onClose }: Props) {
  const { message } = App.useApp();
  const environments = useHubEnvironments(store.id);
  const { binding, query, page, groups, selected } = environments;
  // What stands in the search box. The query takes it over, trimmed, only when the search is
  // submitted.
  const [text, setText] = useState("");
  const [saving, setSaving] = useState(false);
  // Opens the question before a removal, which also needs a binding to be shown.
  const [isRemoving, setIsRemoving] = useState(false);

  // Runs only with a selected environment, as the button is disabled without one. The choice
  // "chrome" is saved under the provider "zhanfu", and the code's prefix later tells the two
  // apart.
  const save = async () => {
    setSaving(true);
    setIsRemoving(false); // Still set when the answer to a removal was lost.
    try {
      // The parent gets the binding as the Core returned it, not one put together here.
      onChanged(await saveStoreHubBinding(store.id, selected, QNTA_PROVIDER(query.choice)));
      message.success("浏览器环境绑定已保存到本地");
      onClose();
    } catch (error) {
      message.error(errorMessageOr(error, "浏览器环境绑定保存失败"));
      // Only a failure unlocks the dialog, so that the seller can try again with the same
      // selection; after a success it is closed instead.
      setSaving(false);
    }
  };
  // Empties the box as well, so that a text typed for one browser does not stay beside the list of
  // another.
  const choose = (choice: EnvironmentChoice) => {
    setText("");
    environments.choose(choice);
  };

  return (
    <>
      <LockedModal
        open
        width={920}
        title={store.store_name ? `绑定浏览器环境 · ${store.store_name}` : "绑定浏览器环境"}
        busy={saving}
        onCancel={onClose}
        footer={
          <div className="hub-environment-footer">
            {binding && (
              <Button danger disabled={saving} onClick={() => setIsRemoving(true)}>
                解除绑定
              </Button>
            )}
            <span />
            <Button disabled={saving} onClick={onClose}>
              取消
            </Button>
            <Button type="primary" disabled={!selected} loading={saving} onClick={() => void save()}>
              {binding ? "确认修改" : "确认绑定"}
            </Button>
          </div>
        }
      >
        <div className="hub-environment-dialog">
          <div className="hub-environment-line">
            <Radio.Group
              optionType="button"
              buttonStyle="solid"
              options={CHOICES}
              value={query.choice}
              disabled={saving}
              onChange={({ target }) => choose(target.value as EnvironmentChoice)}
            />
            {binding && <span className="muted-text">{currentBinding(binding)}</span>}
          </div>
          {NOTES[query.choice] && <p className="muted-text">{NOTES[query.choice]}</p>}
          <div className="hub-environment-line">
            <Input.Search
              className="hub-environment-search"
              allowClear
              placeholder="搜索环境名称或环境 ID"
              value={text}
              onChange={({ target }) => setText(target.value)}
              onSearch={(keyword) => environments.show({ keyword: keyword.trim() })}
            />
            <Select
              className="hub-environment-groups"
              aria-label="环境分组"
              placeholder="全部环境分组"
              value={query.group}
              options={[
                { value: "", label: "全部环境分组" },
                ...groups.map(({ code, name }) => ({ value: code === UNGROUPED ? UNGROUPED : name, label: name })),
              ]}
              onChange={(group) => environments.show({ group })}
            />
            <span className="hub-environment-tools">
              {query.choice === "zhanfu" && <ZhanfuAssistantButton />}
              <Button onClick={environments.refresh}>{query.choice === "chrome" ? "检测 Chrome / Edge" : "刷新环境"}</Button>
            </span>
          </div>
          <DataTable<HubEnvironment>
            size="small"
            tableLayout="fixed"
            rowKey="container_code"
            columns={COLUMNS}
            dataSource={page.items}
            loading={environments.loading}
            scroll={{ x: 780, y: "min(420px, calc(100vh - 400px))" }}
            error={environments.failure}
            onRetry={environments.refresh}
            empty={<EmptyState title="没有可用的浏览器环境" text="请确认浏览器已打开并登录 Seller Hub，然后刷新。" />}
            rowSelection={{ type: "radio", selectedRowKeys: [selected], onChange: ([code]) => environments.select(String(code)) }}
            onRow={({ container_code }) => ({ onClick: () => environments.select(container_code) })}
            pagination={tablePagination({
              current: query.page,
              pageSize: environments.shownPageSize,
              total: page.total,
              // Page and size travel together, because a change of size can also move the current
              // page.
              onChange: (number, pageSize) => environments.show({ page: number, pageSize }),
            })}
          />
        </div>
      </LockedModal>
      {binding && isRemoving && (
        <ConfirmAction
          title="确认解除浏览器环境绑定？"
          confirm="解除绑定"
          failure="浏览器环境解绑失败"
          action={async () => {
            // Must succeed before anything below runs. If it rejects, the parent keeps its binding
            // and the dialog stays open, while the error goes to the confirmation that called this
            // action.
            await deleteStoreHubBinding(store.id);
            message.success("浏览器环境绑定已解除");
            onChanged(undefined);
            onClose();
          }}
          onClose={() => setIsRemoving(false)}
        >
          <p className="question-subject">{[store.store_name, browserDescription(binding).name].filter(Boolean).join(" · ")}</p>
          仅删除当前电脑上的环境绑定，不会关闭浏览器环境、取消店铺授权或删除发布数据。
        </ConfirmAction>
      )}
    </>
  );
}

/**
 * Puts the group in brackets itself instead of using the description's detail, which for Hubstudio
 * would repeat the code. A Chrome binding reads "当前绑定：Chrome / Edge · 环境（一组）"; without a group the
 * brackets are dropped.
 */
function currentBinding(binding: StoreHubBinding): string {
  const { provider, name } = browserDescription(binding);
  return `当前绑定：${provider} · ${name}${binding.group_name ? `（${binding.group_name}）` : ""}`;
}
