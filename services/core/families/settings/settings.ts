/*
 * Serves the active market, the model settings and the exchange rates. Each change is checked
 * first, then stored and marked for the cloud sync, so a refused request leaves the dirty flag as
 * it was. The rules for model settings and their keys live in createModelSettings; the market and
 * the rates are checked here.
 */
import { MARKET_CODES } from "../../../../contracts/core/markets";
import { type ActiveMarketSetting, type ExchangeRate, type WritableAppSettings } from "../../../../contracts/core/settings";
import { refuse } from "../../api-error";
import { markCloudDirty } from "../../cloud/cloud-state";
import type { Core, Family } from "../../core";
import { exchangeRatesOf } from "../../settings/exchange-rates";
import { createModelSettings } from "../../settings/model-settings";

const RATES = "/api/pricing-templates/exchange-rates";

export function settingsFamily(core: Core): Family {
  const market = core.store.value<ActiveMarketSetting>("active-market", { market_code: "US" });
  const models = createModelSettings(core);
  const rates = exchangeRatesOf(core.store);

  return {
    routes: {
      "GET /api/settings/active-market": () => market.get(),
      "PATCH /api/settings/active-market": (request) => {
        const { market_code } = request.json<ActiveMarketSetting>();
        // refuse throws, so known is a listed code from here on, and neither the flag nor the
        // stored market changes for an unknown one.
        const known = MARKET_CODES.find((code) => code === market_code) ?? refuse(422, "不支持这个站点");
        markCloudDirty(core);
        return market.set({ market_code: known });
      },
      "GET /api/settings/model": models.read,
      "PATCH /api/settings/model": (request) => {
        const saved = models.write(request.json<WritableAppSettings>());
        // Comes after the write, which throws on an invalid value.
        markCloudDirty(core);
        return saved;
      },
      "GET /api/settings/custom-models": models.customServices,
      // No model stands behind the development Core; what it can check is that the settings are complete.
      "POST /api/settings/model/validate-text": () =>
        models.hasKey("text") ? { title: "Printed Tie Waist Midi Dress" } : refuse(422, "请先填写文案模型的 API Key"),
      "POST /api/settings/model/test-image": () =>
        models.hasKey("image") ? { width: 1024, height: 1024 } : refuse(422, "请先填写图片模型的 API Key"),
      [`GET ${RATES}/all`]: (): ExchangeRate[] =>
        Object.entries(rates.get()).map(([currency_code, cny_per_unit]) => ({ currency_code, cny_per_unit, status: "启用" })),
      [`PUT ${RATES}/:currency`]: (request) => {
        const currency = request.param("currency");
        // A missing rate becomes an empty string, which the pattern below refuses. The pattern
        // takes plain decimals only: "1e3" fails although Number reads it as 1000, while "0.0"
        // passes it and is stopped by the comparison with zero.
        const { cny_per_unit = "" } = request.json<ExchangeRate>();
        if (!(currency in rates.get())) refuse(404, "不支持这个币种");
        // Live prices are converted with these rates.
        if (!/^\d+(\.\d+)?$/.test(cny_per_unit.trim()) || Number(cny_per_unit) <= 0) refuse(422, `${currency} 汇率需为大于 0 的数字`);
        // The whole table is replaced, so the other currencies are copied in first. The rate stays
        // text, without surrounding spaces.
        rates.set({ ...rates.get(), [currency]: cny_per_unit.trim() });
        markCloudDirty(core);
      },
    },
  };
}
