/*
 * Lets the member choose the service that draws images and edit its settings. All state and
 * actions come from useImageConnection; the panel decides what is shown and when saving is
 * possible. Edits go through the hook and come back as a new `connection`, on which
 * canSaveConnection is asked again at every render. When the connection was changed elsewhere, the
 * input stays on the page but saving is locked until it is read again.
 */
import { Alert, Button, Checkbox, Radio, Switch } from "antd";
import { ErrorBox } from "../../shared/page/error-box";
import { canSaveConnection } from "./connection-rules";
import { ProviderBadge } from "./connection-status";
import { GrsaiFields } from "./grsai-fields";
import { useImageConnection } from "./use-image-connection";
import "./redesign.css";

/** Which service draws redesigned images; the texts have a provider of their own. */
export function ImageConnectionPanel() {
  // A single object for the whole form, handed on to ConnectionFields, so both work on the same
  // edits and the same busy flags.
  const panel = useImageConnection();
  // Without a `connection` neither fields nor footer are rendered, just a line saying that it is
  // loading or could not be read; the retry in the error box remains.
  const { connection, keyChange, loading, saving } = panel;
  return (
    <section className="air-connection">
      <header className="air-heading">
        <div>
          <h4>图片模型连接</h4>
          <p>新 AI 改图独立选择服务商，文案模型继续使用原设置。</p>
        </div>
        <ProviderBadge />
      </header>
      <ErrorBox message={panel.error} onRetry={panel.reload} />
      {connection?.grsai_key_unavailable && (
        <Alert type="warning" showIcon title="本机已保存的 Grsai Key 暂时无法读取，请重新填写；云端密钥不会因此删除" />
      )}
      {panel.changedBy && (
        <Alert
          type="info"
          showIcon
          title={`${panel.changedBy === "cloud" ? "云同步" : "其他设置"}已更新连接，本页未保存的输入暂时保留。请重新读取连接后再保存。`}
        />
      )}
      {connection ? (
        <>
          <ConnectionFields panel={panel} connection={connection} />
          <footer className="air-footer">
            <span className="muted-text">
              {keyChange.clearing ? "保存后将清除 Grsai 密钥" : "仅显示所选模型支持的参数；密钥保存在本机安全存储中，不会回显"}
            </span>
            <Button title="放弃此处未保存的连接输入，读取最新配置" disabled={loading || saving} onClick={panel.reload}>
              重新读取连接
            </Button>
            <Button
              type="primary"
              loading={saving}
              disabled={loading || Boolean(panel.changedBy) || !canSaveConnection(connection, keyChange)}
              onClick={panel.save}
            >
              保存图片连接
            </Button>
          </footer>
        </>
      ) : (
        <p className="air-hint">{loading ? "正在读取模型连接…" : "暂未读取到模型连接，请重试。"}</p>
      )}
    </section>
  );
}

/**
 * Derived from the hook, so a change to what it returns is checked here by the compiler.
 */
type Panel = ReturnType<typeof useImageConnection>;

/**
 * The connection is passed beside the panel because the parent has already ruled out its absence;
 * reading it from `panel` would need that check again. The Grsai fields mount only for that
 * provider, while the box for clearing the key shows with either provider as long as a key is
 * stored. Ticking it makes the stored key stop counting, so with grsai chosen saving needs a newly
 * typed one.
 */
function ConnectionFields({ panel, connection }: { panel: Panel; connection: NonNullable<Panel["connection"]> }) {
  const { keyChange, edit } = panel;
  // Input is locked during a read as well as a save, so nothing is typed into a connection that is
  // about to be replaced.
  const disabled = panel.loading || panel.saving;
  // An absent setting counts as off, which also keeps the switch controlled from the first render.
  const understanding = connection.reference_understanding_enabled === true;
  return (
    <>
      <Radio.Group
        aria-label="图片服务商"
        optionType="button"
        disabled={disabled}
        value={connection.provider}
        onChange={(event) => edit({ provider: event.target.value as "agnes" | "grsai" })}
      >
        <Radio value="agnes" aria-label="使用 Agnes 图片模型">Agnes</Radio>
        <Radio value="grsai" aria-label="使用 Grsai 图片模型">Grsai 中转</Radio>
      </Radio.Group>
      <div className="air-switch">
        <Switch
          aria-label="启用参考图理解"
          disabled={disabled}
          checked={understanding}
          onChange={(reference_understanding_enabled) => edit({ reference_understanding_enabled })}
        />
        <div>
          <strong>参考图理解（可选，默认关闭）</strong>
          <p>
            {understanding
              ? "开启后先识别人、服装和视角以辅助指令，会增加模型调用与额度消耗；生成后仍由您人工验收。"
              : "关闭额外理解步骤，仍使用原图和正反提示生成；不执行额外场景规划或生成后AI复核。"}
          </p>
        </div>
      </div>
      {connection.provider === "grsai" ? (
        <GrsaiFields
          connection={connection}
          typedKey={keyChange.typed}
          disabled={disabled}
          onEdit={edit}
          onTypeKey={panel.typeKey}
        />
      ) : (
        <p className="air-hint">Agnes 使用下方双模式配置；首次使用免费模式可沿用原图片密钥。生成后由您人工验收，不执行生成后AI复核。</p>
      )}
      {connection.grsai_api_key_configured && (
        <Checkbox disabled={disabled} checked={keyChange.clearing} onChange={(event) => panel.clearKey(event.target.checked)}>
          清除已保存的 Grsai 密钥并改用 Agnes
        </Checkbox>
      )}
    </>
  );
}
