/*
 * Loads the stored currency rates on demand and lets the user edit them in a dialog. The loaded
 * rates double as the open flag: undefined means closed. The dialog mounts anew for each opening,
 * so its form starts from freshly read values. Rates are saved by their own requests, apart from
 * the collection form around the button.
 */
import { App, Button, Form } from "antd";
import { useState } from "react";
import type { ExchangeRate } from "../../../contracts/core/settings";
import { listExchangeRates, saveExchangeRate } from "../../core-api/settings";
import { errorMessageOr } from "../../shared/requests/error-message";
import { DecimalField } from "../../shared/fields/typed-fields";
import { numberRule } from "../../shared/fields/number-limits";
import { LockedModal } from "../../shared/page/locked-modal";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";

/** The store currencies, and what is proposed while the Core has no rate. */
const CURRENCIES = { USD: "7", GBP: "", CAD: "", MXN: "", EUR: "7.7613" } as const;

/**
 * Object.keys is typed as plain strings, hence the cast. The order here is the order of the
 * fields.
 */
const CODES = Object.keys(CURRENCIES) as (keyof typeof CURRENCIES)[];

type Rates = Record<string, string>;

/**
 * An empty stored rate falls back like a missing one. With USD "7.2" and EUR "" stored, the result
 * has USD "7.2", EUR "7.7613" and an empty GBP. Stored currencies outside the list are dropped.
 */
export function exchangeRateValues(stored: readonly ExchangeRate[]): Rates {
  const known = new Map(stored.map((rate) => [rate.currency_code, rate.cny_per_unit]));
  return Object.fromEntries(CODES.map((code) => [code, known.get(code) || CURRENCIES[code]]));
}

export function ExchangeRatesButton() {
  const { message } = App.useApp();
  const [rates, setRates] = useState<Rates>();
  const { busy, run } = useGuardedOperation();

  const open = () =>
    run(async () => {
      try {
        // Set only after the list has arrived, so a failed load shows a message and leaves the
        // dialog closed.
        setRates(exchangeRateValues(await listExchangeRates()));
      } catch (error) {
        void message.error(errorMessageOr(error, "汇率加载失败"));
      }
    });

  return (
    <>
      <Button size="small" loading={busy} onClick={open}>汇率配置</Button>
      {rates && <ExchangeRatesDialog rates={rates} onClose={() => setRates(undefined)} />}
    </>
  );
}

function ExchangeRatesDialog({ rates, onClose }: { rates: Rates; onClose: () => void }) {
  const { message } = App.useApp();
  const [form] = Form.useForm<Rates>();
  const { busy, run } = useGuardedOperation();

  const save = (values: Rates) =>
    run(async () => {
      try {
        // One request per currency, all running side by side; the dialog closes only when every
        // one has succeeded. After a failure it stays open with the typed rates, and the next save
        // sends the whole set again.
        await Promise.all(
          CODES.map((code) => saveExchangeRate({ currency_code: code, cny_per_unit: values[code] ?? "", status: "启用" })),
        );
        onClose();
        void message.success("汇率配置已保存");
      } catch (error) {
        void message.error(errorMessageOr(error, "汇率保存失败"));
      }
    });

  return (
    <LockedModal
      open
      title="汇率配置"
      width={440}
      okText="保存"
      busy={busy}
      hasChanges={() => form.isFieldsTouched()}
      onOk={form.submit}
      onCancel={onClose}
    >
      <p className="settings-dialog-note">填写 1 单位外币对应的人民币金额；CNY 基准固定为 1。</p>
      <Form form={form} layout="vertical" requiredMark={false} initialValues={rates} onFinish={save} className="exchange-rates-form">
        {CODES.map((code) => (
          <Form.Item
            key={code}
            name={code}
            label={`1 ${code} = 多少 CNY`}
            rules={[numberRule({ min: 0.0001, missing: `请输入 ${code} 汇率` })]}
          >
            <DecimalField />
          </Form.Item>
        ))}
      </Form>
    </LockedModal>
  );
}
