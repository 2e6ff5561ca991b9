/*
 * Edits the title, description and language that one market uses in place of the pack's own copy.
 * The dialog opens on the active market, and useCopyEditing ties the form to the copy it was
 * opened with. Choosing another market goes through a guard before that market's copy is loaded,
 * because unsaved text would be replaced. Saving stores the copy, passes the updated pack to the
 * owner and closes the dialog.
 */
import { Alert, App, Form, Select } from "antd";
import type { MaterialPack } from "../../../contracts/core/packs";
import { savePackLocalization } from "../../core-api/packs";
import { useActiveMarket } from "../../market/active-market";
import { MarketFlag } from "../../market/market-flag";
import { MARKETS } from "../../shared/markets";
import { LockedModal } from "../../shared/page/locked-modal";
import { useCloseGuard } from "../../shared/page/use-close-guard";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useReportFailure } from "../../shared/requests/use-report-failure";
import { marketCopyOf, type MarketCopy } from "./market-copy";
import { PackCopyFields } from "./pack-copy-fields";
import { useCopyEditing } from "./use-copy-editing";

interface Props {
  pack: MaterialPack;
  applyPack: (pack: MaterialPack) => void;
  onClose: () => void;
}

const MARKET_OPTIONS = MARKETS.map(({ value, label }) => ({
  value,
  label: (
    <span className="market-option">
      <MarketFlag market={value} />
      {label}（{value}）
    </span>
  ),
}));

/**
 * Listed apart from the markets: the language is a form field of its own, which marketCopyOf fills
 * when a market is loaded and the seller can still change.
 */
const LANGUAGE_OPTIONS = [
  { value: "en", label: "英语（en）" },
  { value: "es", label: "西班牙语（es）" },
  { value: "fr", label: "法语（fr）" },
  { value: "de", label: "德语（de）" },
];

export function MarketCopyDialog({ pack, applyPack, onClose }: Props) {
  const { message } = App.useApp();
  const reportFailure = useReportFailure();
  const { activeMarket } = useActiveMarket();
  const { busy, run } = useGuardedOperation();
  const [form] = Form.useForm<MarketCopy>();
  // The last argument works out a market's copy again from the current pack, for the market the
  // form is on.
  const { opened, load, notice, hasChanges } = useCopyEditing(form, marketCopyOf(pack, activeMarket), ({ market_code }) => marketCopyOf(pack, market_code));

  const save = (copy: MarketCopy) =>
    run(async () => {
      try {
        // The form's type leaves the source out, so it is added here, marking the copy as entered
        // by hand.
        applyPack(await savePackLocalization(pack.id, { ...copy, source: "manual" }));
        onClose();
        message.success("站点文案已保存");
      } catch (error) {
        // The dialog stays open when the request fails, so the typed text is kept for another try.
        reportFailure("站点文案保存失败", error);
      }
    });

  // The same guard as for closing, with loading another copy as the action it protects.
  const openCopy = useCloseGuard({ busy, hasChanges }, load, "切换");
  const chooseMarket = (market: string) => {
    // The form has already taken the new market by the time this runs. Putting the opened one back
    // keeps market and text together while the switch is undecided; otherwise text written for one
    // market could be saved under another.
    form.setFieldsValue({ market_code: opened.market_code });
    // Fields that the chosen market lacks are filled from the pack, so the form does not open
    // blank for a market without a copy.
    openCopy(marketCopyOf(pack, market));
  };

  return (
    <LockedModal
      open
      className="pack-dialog"
      width={760}
      title="站点文案"
      okText="保存"
      busy={busy}
      hasChanges={hasChanges}
      onOk={form.submit}
      onCancel={onClose}
    >
      {notice}
      <Alert
        type="info"
        showIcon
        title="发布时优先使用目标站点文案；墨西哥、法国和德国站必须分别维护西班牙语、法语和德语文案。"
      />
      <Form<MarketCopy>
        form={form}
        layout="vertical"
        initialValues={opened}
        onFinish={(copy) => void save(copy)}
      >
        <div className="market-copy-target">
          <Form.Item name="market_code" label="目标站点" rules={[{ required: true, message: "请选择目标站点" }]}>
            <Select options={MARKET_OPTIONS} onChange={chooseMarket} />
          </Form.Item>
          <Form.Item name="language" label="语言" rules={[{ required: true, message: "请选择语言" }]}>
            <Select options={LANGUAGE_OPTIONS} />
          </Form.Item>
        </div>
        <PackCopyFields opened={opened} />
      </Form>
    </LockedModal>
  );
}
