/*
 * Lets the user edit the global collection and publishing settings in one form split into panels.
 * The panels reach the form through its context and watch single settings to decide which
 * dependent fields to show. Since a hidden field is not registered, it neither blocks the submit
 * nor appears in the submitted values. A save builds a partial request from those values, passes
 * the answer up through onSaved, and makes it the new base for telling whether input is unsaved.
 */
import { BarcodeOutlined, DollarOutlined, GlobalOutlined, PictureOutlined, ThunderboltOutlined } from "@ant-design/icons";
import { App, Button, Card, Checkbox, Form, Tag } from "antd";
import { useState, type ReactNode } from "react";
import { PRICE_MULTIPLIER, PUBLISHED_STOCK } from "../../../contracts/checks/publication-limits";
import type { AppSettings, CollectionSettings } from "../../../contracts/core/settings";
import { updateModelSettings } from "../../core-api/settings";
import { CodeField } from "../../shared/fields/typed-fields";
import { useUnsavedInput } from "../../shared/page/unsaved-input";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useReportFailure } from "../../shared/requests/use-report-failure";
import { CollectionPanel, NumberItem, RuleField, SwitchRow } from "./collection-fields";
import { buildCollectionSettingsPayload, collectionFormValues } from "./collection-payload";
import { ExchangeRatesButton } from "./exchange-rates";

interface Props {
  settings: AppSettings | undefined;
  /** Stands in for the form until the settings have been read: what was never read must not be saved over. */
  unread: ReactNode;
  /**
   * Receives the full settings that the save answered with, not the values that were sent.
   */
  onSaved: (settings: AppSettings) => void;
}

/**
 * The form mounts only once settings exist, so its initial values come from a real reading. Later
 * settings reach it as props without remounting it, which leaves typed input in place.
 */
export function CollectionSettingsCard({ settings, unread, onSaved }: Props) {
  return (
    <Card className="collection-settings-card">
      <div className="collection-settings-intro">
        <div>
          <h4>采集与发布设置</h4>
          <p>先设置处理速度，再确认库存、定价和采集素材包内容；保存后用于后续任务。</p>
        </div>
        <Tag color="blue">全局配置</Tag>
      </div>
      <div>{settings ? <CollectionForm settings={settings} onSaved={onSaved} /> : unread}</div>
    </Card>
  );
}

/** Without the rule for item numbers, which the tenant's layer sets by itself. */
const snapshot = (values: CollectionSettings) => JSON.stringify({ ...collectionFormValues(values), supplier_code_rule: undefined });

/**
 * Keeps three states apart: what is typed, what this form last knew as stored, and the newest
 * settings from the page. Input counts as unsaved only if it matches neither of the last two.
 */
function CollectionForm({ settings, onSaved }: { settings: AppSettings; onSaved: Props["onSaved"] }) {
  const { message } = App.useApp();
  const report = useReportFailure();
  const [form] = Form.useForm<CollectionSettings>();
  // Taken from the settings at mount and afterwards moved only by a successful save, not by new
  // props.
  const [stored, setStored] = useState(() => collectionFormValues(settings));
  const { busy, run } = useGuardedOperation();
  // Passing true returns the whole form store, including values of fields that are not shown.
  // Without it, hiding a field would look like a change to its value.
  const typed = () => snapshot(form.getFieldsValue(true) as CollectionSettings);
  // `settings` may be newer: a save whose answer was lost.
  useUnsavedInput(() => ![stored, settings].map(snapshot).includes(typed()), { busy });

  // Only shown fields are registered, so hidden ones are neither checked nor sent.
  const save = (shown: Partial<CollectionSettings>) =>
    run(async () => {
      try {
        // Remembered before the request starts, to tell afterwards whether the user typed on while
        // waiting.
        const sent = typed();
        // The stored prefix goes along because the prefix field is absent from the submitted
        // values when the supplier's own codes are used.
        const saved = await updateModelSettings(buildCollectionSettingsPayload(shown, settings.supplier_code_prefix));
        onSaved(saved);
        // Moves the base even if the user has typed on, so that the newer input is compared with
        // what is now stored.
        setStored(collectionFormValues(saved));
        // The answer may differ from the input, for instance by a trimmed prefix, so it is written
        // back. If stock 50 was sent and 60 typed meanwhile, the snapshots differ and the 60
        // stays.
        if (typed() === sent) form.setFieldsValue(collectionFormValues(saved));
        void message.success("采集与发布设置已保存");
      } catch (error) {
        // Neither the typed values nor the stored base has been touched when the request fails, so
        // the input still counts as unsaved and can be sent again.
        report("采集与发布设置保存失败", error);
      }
    });

  return (
    <Form form={form} layout="vertical" initialValues={stored} onFinish={save} requiredMark={false}>
      <div className="collection-settings-layout">
        <div className="collection-settings-column">
          <SpeedPanel />
          <PricePanel />
          <SupplierCodePanel />
        </div>
        <div className="collection-settings-column">
          <PackPanel />
          <ProxyPanel />
        </div>
      </div>
      <div className="collection-settings-actions">
        <span>保存后应用于之后创建的采集素材包和发布任务，已发布商品不会自动修改。</span>
        <Button type="primary" htmlType="submit" loading={busy}>保存设置</Button>
      </div>
    </Form>
  );
}

/**
 * Rerenders the calling panel when this one setting changes. The form comes from context, so the
 * hook works only in components below the Form. With `preserve`, the value is read from the store
 * even if no field is registered for it.
 */
function useSetting<Name extends keyof CollectionSettings>(name: Name): CollectionSettings[Name] {
  return Form.useWatch(name, { form: Form.useFormInstance<CollectionSettings>(), preserve: true });
}

/**
 * The three limits accept whole numbers from 1 to 10, so 0, 11 and 2.5 are refused before anything
 * is sent.
 */
function SpeedPanel() {
  return (
    <CollectionPanel
      icon={<ThunderboltOutlined />}
      title="任务处理"
      text="设置同时运行的任务数量。增加并发会占用更多网络和电脑资源。"
    >
      <div className="collection-settings-numbers">
        <NumberItem name="import_concurrency" label="采集并发" missing="请输入采集并发数" min={1} max={10} decimals={0} />
        <NumberItem name="image_concurrency" label="图片生成并发" missing="请输入图片生成并发数" min={1} max={10} decimals={0} />
        <NumberItem name="publish_concurrency" label="发布并发" missing="请输入发布并发数" min={1} max={10} decimals={0} />
      </div>
      <p className="collection-settings-hint">远程图片模型默认建议 3；本地 ComfyUI 仍会单任务执行。</p>
    </CollectionPanel>
  );
}

function PricePanel() {
  // With the "source" rule the stock field unmounts, and its check goes with it. An empty or
  // invalid stock then cannot hold up the save, and no stock is sent.
  const fixedStock = useSetting("publish_inventory_rule") === "custom";
  return (
    <CollectionPanel
      icon={<DollarOutlined />}
      title="定价与库存"
      text="设置新发布任务的库存、价格倍率与币种；源库存为 0 或未知的 SKU 仍会跳过。"
    >
      <RuleField
        name="publish_inventory_rule"
        label="库存规则"
        options={[{ value: "custom", label: "自定义库存" }, { value: "source", label: "使用原库存" }]}
      />
      <div className="collection-settings-numbers">
        {fixedStock && <NumberItem name="publish_inventory" label="发布库存" missing="请输入发布库存" {...PUBLISHED_STOCK} />}
        <NumberItem name="publish_price_multiplier" label="发布价格倍率" missing="请输入发布价格倍率" {...PRICE_MULTIPLIER} />
      </div>
      <SwitchRow name="exchange_rate_enabled" title="汇率置换" text="开启后换算为店铺站点币种；关闭后仅应用价格倍率。">
        <ExchangeRatesButton />
      </SwitchRow>
    </CollectionPanel>
  );
}

/**
 * The prefix rules run in order and stop at the first failure, so a prefix that breaks two of them
 * shows one message. With the "source" rule the field is gone, and the request carries the stored
 * prefix instead.
 */
function SupplierCodePanel() {
  const ownCodes = useSetting("supplier_code_rule") === "custom";
  return (
    <CollectionPanel icon={<BarcodeOutlined />} title="货号生成" text="选择稳定的自定义货号，或加密保留供应商原货号。">
      <RuleField
        name="supplier_code_rule"
        label="生成规则"
        options={[{ value: "custom", label: "自定义" }, { value: "source", label: "使用原货号" }]}
      />
      {ownCodes ? (
        <Form.Item
          name="supplier_code_prefix"
          label="货号前缀"
          validateFirst
          rules={[
            { required: true, message: "请输入货号前缀" },
            { pattern: /^[A-Za-z0-9]+$/, message: "货号前缀只能包含英文字母和数字" },
            { max: 24, message: "货号前缀最多 24 个字符" },
          ]}
        >
          <CodeField allowClear maxLength={24} placeholder="例如 ABC" />
        </Form.Item>
      ) : (
        <p className="collection-settings-note">SPU、SKC、SKU 分别加密对应原货号，仅影响尚未分配货号的商品。</p>
      )}
    </CollectionPanel>
  );
}

function PackPanel() {
  // The assignment rule is shown, and submitted, only while heat maps are on; otherwise the
  // payload falls back to "same".
  const withHeatMaps = useSetting("heat_map_enabled");
  // The source list must have at least one entry, but only while it is shown. Switching rewriting
  // off therefore lifts that demand.
  const rewriting = useSetting("auto_rewrite_pack_copy_enabled");
  return (
    <CollectionPanel
      icon={<PictureOutlined />}
      title="采集素材包内容"
      text="决定新建采集素材包是否加入素材库热图，以及是否自动生成标题和描述。"
    >
      <SwitchRow name="heat_map_enabled" title="启用热图" text="新建采集素材包时从素材库加入四张热图，与商品采集原图分开管理。" />
      {withHeatMaps && (
        <div className="collection-settings-dependent-field">
          <RuleField
            name="heat_map_assignment_rule"
            label="多款色（SKC）热图规则"
            options={[{ value: "same", label: "多个款色共用热图" }, { value: "different", label: "每个款色分别分配" }]}
          />
        </div>
      )}
      <SwitchRow
        name="auto_rewrite_pack_copy_enabled"
        title="自动重写标题和描述"
        text="仅影响之后首次创建的采集素材包，不修改商品原文或已有采集素材包。"
      />
      {rewriting && (
        <div className="collection-settings-dependent-field">
          <strong>需要自动重写的采集来源</strong>
          <Form.Item
            name="auto_rewrite_pack_copy_sources"
            extra="需要先在AI大模型设置中配置可用的文本模型。"
            rules={[{ required: true, type: "array", min: 1, message: "请至少选择一个采集来源" }]}
          >
            <Checkbox.Group className="collection-settings-checkbox-group" options={["SHEIN"]} />
          </Form.Item>
        </div>
      )}
    </CollectionPanel>
  );
}

function ProxyPanel() {
  // A typed address stays in the form store when the switch goes off, so switching back on before
  // a save brings it back. While shown it is required, and blanks alone count as missing.
  const throughProxy = useSetting("shein_import_proxy_enabled");
  return (
    <CollectionPanel icon={<GlobalOutlined />} title="网络与代理" text="代理只用于 SHEIN 采集；其他采集来源保持原网络连接。">
      <SwitchRow name="shein_import_proxy_enabled" title="SHEIN 采集代理" text="网络受限时开启，正常采集无需配置。" />
      {throughProxy && (
        <div className="collection-settings-dependent-field">
          <Form.Item
            name="shein_import_proxy_url"
            label="代理地址"
            rules={[{ required: true, whitespace: true, message: "请输入 SHEIN 采集代理地址" }]}
          >
            <CodeField placeholder="http://127.0.0.1:7890" />
          </Form.Item>
        </div>
      )}
    </CollectionPanel>
  );
}
