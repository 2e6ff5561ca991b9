/*
 * Serves the stored AI settings over HTTP: the chosen Agnes plan with its models and keys, the
 * service that redesigns images, and the instruction texts. Saving a plan writes three places in a
 * row, the model settings, the image connection and the set-up record, which the handlers share
 * through the closure. The set-up and the connection each hold a revision that a PUT must send
 * back; every write raises it, so a form that was read before the last change is refused with 409.
 * The checks of a save stand before its first write.
 */
import type { AgnesMode, AgnesRegion, AgnesSelection, AgnesSetupOrder } from "../../../../contracts/core/agnes-setup";
import type { ImageConnection } from "../../../../contracts/core/redesign";
import { refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { agnesSetupOf } from "../../settings/agnes-setup";
import { createModelSettings, MODEL_SERVICES, type ServiceKeys } from "../../settings/model-settings";
import { checkNumber, whole } from "../../number-rules";
import { imageConnectionOf } from "../../redesign/connection";
import { instructionOf } from "../../redesign/instructions";
import type { CoreRequest } from "../../router";

const BASE = "/api/ai-redesign";
/**
 * The answer of readSetup has one key state per region for each mode listed here.
 */
const MODES: AgnesMode[] = ["free", "tokenplan", "agentplan"];
const SIZES = { "1K": 10, "2K": 6, "3K": 4, "4K": 2 };

/**
 * Names a plan by both parts, as in "cn:free". Kept keys are stored under this text, so another
 * format would no longer find those saved before.
 */
const pairOf = ({ region, mode }: Pick<AgnesSelection, "region" | "mode">) => `${region}:${mode}`;

/** Quick set-up of the models, the connection for image redesign, and its instructions. */
export function aiSettingsFamily(core: Core): Family {
  const setup = agnesSetupOf(core);
  const connection = imageConnectionOf(core);
  const models = createModelSettings(core);

  /** One key serves texts and images: with either cleared, it has to be given again. */
  function keysFor(selection: Pick<AgnesSelection, "region" | "mode">): ServiceKeys | undefined {
    const { selected, kept_keys } = setup.get();
    // The keys of the plan in use live in the model settings; those of plans used earlier are in
    // kept_keys. With "cn:free" saved, asking for "cn:free" reads the first and asking for
    // "global:free" the second.
    const keys = pairOf(selection) === pairOf(selected) ? models.keysOf("agnes") : kept_keys[pairOf(selection)];
    return keys?.text && keys.image ? keys : undefined;
  }

  function readSetup() {
    const { selected, revision, is_new } = setup.get();
    const profile = (daily_budget: number, max_concurrency: number) => ({
      vision_model: "agnes-3.0-flash", model: "agnes-image-2.5-flash", size: "1K", daily_budget, timeout_seconds: 180, max_concurrency,
    });
    // Tells for each mode whether a full pair of keys is there; the keys themselves do not go into
    // the answer.
    const keyStates = (region: AgnesRegion) =>
      Object.fromEntries(MODES.map((mode) => [mode, { configured: keysFor({ region, mode }) !== undefined }]));
    const settings = models.read();
    // recommended_active needs a set-up that was saved once and all three places naming Agnes, so
    // switching any one of them to another service turns it off. The text figure of the tiers
    // grows by position: lite 60, plus 120, pro 180, max 240.
    return {
      selected, revision, is_new,
      key_states: { cn: keyStates("cn"), global: keyStates("global") },
      recommended_active:
        !is_new && settings.text_model_provider === "agnes" && settings.image_model_provider === "agnes" && connection.get().provider === "agnes",
      summary: { image_workspace_provider: connection.get().provider },
      regions: { cn: "使用中国站账号的 Key", global: "使用国际站账号的 Key" },
      profiles: {
        free: profile(50, 2), tokenplan: profile(500, 4), agentplan: { ...profile(1000, 8), tier: "lite" },
        rates: { free: SIZES, tokenplan: SIZES, agentplan: SIZES },
      },
      agent_tiers: Object.fromEntries(["lite", "plus", "pro", "max"].map((tier, index) => [tier, { text: 60 * (index + 1), ...SIZES }])),
    };
  }

  function saveSetup(request: CoreRequest) {
    const { revision, api_key, confirmed, validate_text = false, ...selection } = request.json<AgnesSetupOrder>();
    const current = setup.get();
    if (revision !== current.revision) refuse(409, "AI 配置已在其他窗口修改，请重新读取后再保存");
    if (confirmed !== true) refuse(422, "请先确认保存");
    // Fields that the order leaves out keep their saved value, so the checks below see the merged
    // plan and not the bare request.
    const selected = { ...current.selected, ...selection };
    const typed = api_key?.trim();
    // A typed key is used for texts and images alike. A blank one counts as not typed, and the
    // keys known for the chosen plan are taken instead.
    const keys = (typed ? { text: typed, image: typed } : keysFor(selected)) ?? refuse(422, "请先填写所选站点和额度类型的 API Key");
    // Must run before models.write, which replaces the keys of the plan in use. Going from
    // "cn:free" to "global:free" stores the old keys under "cn:free" and takes "global:free" out,
    // as its keys now move to the model settings. With the plan unchanged, its entry is added and
    // dropped again.
    const { [pairOf(selected)]: _used, ...others } = { ...current.kept_keys, [pairOf(current.selected)]: models.keysOf("agnes") };
    checkSelection(selected);
    const agnes = MODEL_SERVICES.find((service) => service.id === "agnes");
    models.write({
      text_model_provider: "agnes", text_model_name: selected.text_model, text_model_base_url: agnes?.base_url ?? "",
      image_model_provider: "agnes", image_model_name: selected.image_model, image_model_base_url: agnes?.base_url ?? "",
      text_model_api_key: keys.text, image_model_api_key: keys.image,
    });
    // Raising the connection's revision as well makes saveConnection refuse a connection form that
    // was opened before this save.
    connection.set({
      ...connection.get(), provider: "agnes", revision: connection.get().revision + 1,
      agnes_image_model: selected.image_model, agnes_vision_model: selected.text_model,
    });
    setup.set({ revision: current.revision + 1, is_new: false, selected, kept_keys: others });
    return { settings: readSetup(), text_verified: validate_text };
  }

  function saveConnection(request: CoreRequest): ImageConnection {
    const { grsai_api_key, clear_grsai_key, revision, ...change } =
      request.json<ImageConnection & { grsai_api_key: string; clear_grsai_key: boolean }>();
    const current = connection.get();
    if (revision !== current.revision) refuse(409, "图片连接已在其他窗口修改，请重新读取后再保存");
    // A newly typed key outweighs the wish to clear: with both sent, the flag is true. With
    // neither, it stays as it was.
    const grsai_api_key_configured = Boolean(grsai_api_key?.trim()) || (current.grsai_api_key_configured && !clear_grsai_key);
    // The order of the spreads matters: the change overrides the saved fields, but the model list,
    // the key flag and the revision come after it and cannot be set by the request.
    const next = { ...current, ...change, grsai_models: current.grsai_models, grsai_api_key_configured, revision: current.revision + 1 };
    checkNumber(next.grsai_timeout_seconds, whole(30, 600), "请求等待时间（秒）");
    if (next.provider === "grsai" && !grsai_api_key_configured) refuse(422, "请先填写 Grsai 的 API Key");
    return connection.set(next);
  }

  // Pairs a path with the scope under which its text is stored. Pack p1 with image i2 gives
  // "p1:i2", pack p1 alone gives "p1". Each row becomes one GET and one PUT below.
  const instructions: [path: string, scope: (request: CoreRequest) => string][] = [
    ["settings", () => "global"],
    ["packs/:pack/instruction", (request) => request.param("pack")],
    ["packs/:pack/images/:image/instruction", (request) => `${request.param("pack")}:${request.param("image")}`],
  ];

  return {
    routes: {
      [`GET ${BASE}/model-setup`]: readSetup,
      [`PUT ${BASE}/model-setup`]: saveSetup,
      [`POST ${BASE}/model-setup/validate-image`]: (request) => {
        if (request.json<AgnesSetupOrder>().revision !== setup.get().revision) refuse(409, "AI 配置已变化，请重新读取");
        return models.hasKey("image") ? { image_verified: true, width: 1024, height: 1024 } : refuse(422, "请先保存图片模型的 API Key");
      },
      [`GET ${BASE}/connections`]: connection.get,
      [`PUT ${BASE}/connections`]: saveConnection,
      ...Object.fromEntries(instructions.flatMap(([path, scope]) => [
        [`GET ${BASE}/${path}`, (request: CoreRequest) => instructionOf(core, scope(request)).read()],
        [`PUT ${BASE}/${path}`, (request: CoreRequest) => instructionOf(core, scope(request)).write(request.json())],
      ])),
    },
  };
}

function checkSelection({ region, mode, daily_budget, timeout_seconds, max_concurrency }: AgnesSelection): void {
  if (mode === "agentplan" && region === "global") refuse(422, "Agent Plan 仅支持中国站");
  // The ceiling depends on the mode: a daily budget of 5000 is refused for tokenplan and accepted
  // for free. A budget of null skips the check.
  const most = mode === "tokenplan" ? 4000 : 100_000;
  if (daily_budget !== null) checkNumber(daily_budget, whole(1, most), "每日图片上限");
  checkNumber(timeout_seconds, whole(60, 360), "请求超时（秒）");
  checkNumber(max_concurrency, whole(1, 64), "改图并发上限");
}
