/*
 * Lays out the inputs of the quick set-up and sends each edit to the form object from the hook,
 * keeping no values of its own. Site and quota type limit each other through isPairOffered, and
 * the quota type also decides whether a tier is asked for, which rates the note shows and how high
 * the daily budget may go. Field ties each caption to its input by handing a generated id to a
 * render function. Model choices, number fields and the save without a check sit in a collapsible
 * part.
 */
import { Button, Collapse, Input, Radio, Select } from "antd";
import { useId, type ReactNode } from "react";
import type { AgnesMode, AgnesRegion, AgnesSelection, AgnesSetup } from "../../../contracts/core/agnes-setup";
import { NumberField } from "../../shared/fields/typed-fields";
import { IMAGE_MODELS, isPairOffered, modeFacts, MODES, numberLimits, ratesOf, REGIONS, SIZES, TEXT_MODELS, TIERS } from "./setup-rules";
import type { QuickSetup } from "./use-quick-setup";

/**
 * Setup and selection are passed separately from the form because there they may still be
 * undefined; the caller renders these fields only once both exist.
 */
interface Props {
  form: QuickSetup;
  setup: AgnesSetup;
  selection: AgnesSelection;
}

/**
 * Turns a caption table into select options in the order its keys are written, so reordering a
 * table reorders the list. The cast is needed because Object.keys returns plain strings.
 */
function choices<Key extends string>(captions: Readonly<Record<Key, string>>) {
  return (Object.keys(captions) as Key[]).map((value) => ({ value, label: captions[value] }));
}

export function SetupFields({ form, setup, selection }: Props) {
  // A new quota type goes through chooseMode, which loads that type's stored profile, whereas the
  // other fields change just their own value.
  const { change, chooseMode, busy } = form;
  const disabled = Boolean(busy);
  // Each of the two restricts the other. With "agentplan" chosen the "global" site is disabled,
  // and with "global" chosen the "agentplan" radio is, so an excluded pair can't be reached by a
  // click; the user has to change the other field first.
  const { region, mode } = selection;

  return (
    <div className="agnes-setup-fields">
      <Field caption="服务站点" hint={setup.regions[region]}>
        {(id) => (
          <Select
            id={id}
            value={region}
            disabled={disabled}
            options={choices(REGIONS).map((option) => ({ ...option, disabled: !isPairOffered(option.value, mode) }))}
            onChange={(next: AgnesRegion) => change({ region: next })}
          />
        )}
      </Field>
      <Field caption="出图清晰度" hint="分辨率越高，平台通常允许的请求数越少。">
        {(id) => (
          <Select id={id} value={selection.size} disabled={disabled} options={choices(SIZES)} onChange={(size) => change({ size })} />
        )}
      </Field>
      <div className="agnes-setup-wide" role="group" aria-label="Key 的额度类型">
        <span className="agnes-setup-label">Key 的额度类型</span>
        <Radio.Group
          className="agnes-setup-modes"
          value={mode}
          disabled={disabled}
          onChange={(event) => chooseMode(event.target.value as AgnesMode)}
        >
          {(Object.keys(MODES) as AgnesMode[]).map((id) => (
            <Radio key={id} value={id} disabled={disabled || !isPairOffered(region, id)}>
              <strong>{MODES[id].caption}</strong>
              <small>{isPairOffered(region, id) ? MODES[id].text : "中国站可配置"}</small>
            </Radio>
          ))}
        </Radio.Group>
      </div>
      {mode === "agentplan" && (
        <Field caption="实际订阅档位">
          {(id) => (
            <Select id={id} value={selection.tier} disabled={disabled} options={choices(TIERS)} onChange={(tier) => change({ tier })} />
          )}
        </Field>
      )}
      <ModeNote setup={setup} selection={selection} />
      <KeyField form={form} />
      <Collapse
        className="agnes-setup-wide"
        size="small"
        items={[
          { key: "advanced", label: "模型选择与高级参数", children: <AdvancedFields form={form} selection={selection} disabled={disabled} /> },
        ]}
      />
    </div>
  );
}

/**
 * Describes the selection being edited, not the saved one, so the text and rates follow each
 * change at once.
 */
function ModeNote({ setup, selection }: Omit<Props, "form">) {
  const { headline, note } = modeFacts(selection.mode);
  // Either rate may be undefined, for example for a tier the setup doesn't list; the note then
  // prints an empty place instead of the word "undefined".
  const rates = ratesOf(setup, selection);
  return (
    <div className="agnes-setup-note agnes-setup-wide">
      <strong>{headline}</strong>
      <p>{note}</p>
      <p>{`文字 ${rates.text ?? ""} 次/分钟 · ${selection.size ?? ""} 图片 ${rates.image ?? ""} 次/分钟 · 软件会留出运行余量`}</p>
      <p>{`已选${selection.region === "cn" ? "中国站" : "国际站"} · 实际用量与余额在 Agnes 控制台查看`}</p>
    </div>
  );
}

function KeyField({ form }: { form: QuickSetup }) {
  // Stored refers to the site and quota type now selected. Switching to a pair without a key
  // therefore changes this hint, although a key for another pair may exist.
  const hint = form.stored
    ? "已保存的 Key 不会在这里回显。填写新 Key 会在保存成功后替换当前配置。"
    : "一个 Key 将用于文案、商品图片与 AI 改图。";
  return (
    <Field wide caption="API Key" hint={hint}>
      {(id) => <KeyInput id={id} form={form} />}
    </Field>
  );
}

/**
 * The input holds only what is typed in this session. A stored key is not filled in, so an empty
 * field with a stored key means that key stays in use.
 */
function KeyInput({ id, form }: { id: string; form: QuickSetup }) {
  // Visibility lives in the hook together with the key, so that clearing the key also hides the
  // input again.
  const { key, keyShown, showKey, busy, stored, typeKey } = form;
  return (
    <div className="agnes-setup-key">
      <Input
        id={id}
        type={keyShown ? "text" : "password"}
        value={key}
        maxLength={4096}
        disabled={Boolean(busy)}
        spellCheck={false}
        autoComplete="new-password"
        placeholder={stored ? "Key 已保存，留空沿用" : "粘贴当前站点、当前类型的完整 Key"}
        onChange={(event) => typeKey(event.target.value)}
      />
      <Button
        disabled={Boolean(busy)}
        aria-label={keyShown ? "隐藏 API Key" : "显示 API Key"}
        onClick={() => showKey(!keyShown)}
      >
        {keyShown ? "隐藏" : "显示"}
      </Button>
    </div>
  );
}

function AdvancedFields({ form, selection, disabled }: { form: QuickSetup; selection: AgnesSelection; disabled: boolean }) {
  // The timeout and the concurrency are required numbers, so an emptied field is passed on as NaN.
  // In the comparison by JSON, NaN becomes null and thus differs from a saved number, which marks
  // the form as changed. An emptied daily budget is passed on as it is, since it may be left out.
  const { change } = form;
  // Recomputed for the selected quota type: the daily budget may reach 4000 under "tokenplan" but
  // 100000 under "free".
  const limits = numberLimits(selection.mode);
  return (
    <div className="agnes-setup-fields">
      <Field caption="文案 / 看图理解模型">
        {(id) => (
          <Select
            id={id}
            value={selection.text_model}
            disabled={disabled}
            options={choices(TEXT_MODELS)}
            onChange={(text_model) => change({ text_model })}
          />
        )}
      </Field>
      <Field caption="图片模型">
        {(id) => (
          <Select
            id={id}
            value={selection.image_model}
            disabled={disabled}
            options={choices(IMAGE_MODELS)}
            onChange={(image_model) => change({ image_model })}
          />
        )}
      </Field>
      <Field caption="本机每日图片保护上限" hint="本机张数统计不代表平台剩余积分或额度。">
        {(id) => (
          <NumberField
            id={id}
            limits={limits.daily_budget}
            value={selection.daily_budget}
            disabled={disabled}
            placeholder="不另设张数上限"
            onChange={(daily_budget) => change({ daily_budget })}
          />
        )}
      </Field>
      <Field caption="请求超时（秒）">
        {(id) => (
          <NumberField
            id={id}
            limits={limits.timeout_seconds}
            value={selection.timeout_seconds}
            disabled={disabled}
            onChange={(seconds) => change({ timeout_seconds: seconds ?? NaN })}
          />
        )}
      </Field>
      <Field caption="改图并发上限" hint="实际并发还受平台限额和电脑内存约束。">
        {(id) => (
          <NumberField
            id={id}
            limits={limits.max_concurrency}
            value={selection.max_concurrency}
            disabled={disabled}
            onChange={(most) => change({ max_concurrency: most ?? NaN })}
          />
        )}
      </Field>
      <div className="agnes-setup-plain-save">
        <Button disabled={!form.canSave} onClick={() => form.save(false)}>只保存，不发起验证请求</Button>
      </div>
    </div>
  );
}

interface FieldProps {
  caption: string;
  hint?: string | undefined;
  wide?: boolean;
  /**
   * A function instead of plain elements, because the input needs the id that Field creates.
   */
  children: (id: string) => ReactNode;
}

function Field({ caption, hint, wide = false, children }: FieldProps) {
  // The id is unique per mounted Field, so several copies of the form on a page don't mix up their
  // labels.
  const id = useId();
  return (
    <div className={wide ? "agnes-setup-wide" : ""}>
      <label className="agnes-setup-label" htmlFor={id}>{caption}</label>
      {children(id)}
      {hint && <small>{hint}</small>}
    </div>
  );
}
