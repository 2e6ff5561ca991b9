/*
 * Shows a toolbar button and the dialog in which a pack's main publishing code is changed.
 * Pressing the button reads the current code, then the user types a new one, previews it, ticks
 * the confirmation and saves. All state and every rule about what may be pressed come from
 * useSupplierCode; the markup here only reflects them. Once a code has been saved, the button
 * carries a tick and the notice.
 */
import { Button, Checkbox } from "antd";
import { CodeField } from "../../shared/fields/typed-fields";
import { LockedModal } from "../../shared/page/locked-modal";
import { ErrorBox } from "../../shared/page/error-box";
import { SupplierCodePlanView } from "./supplier-code-plan";
import { codeProblem, useSupplierCode } from "./use-supplier-code";
import "./supplier-code.css";

interface Props {
  /**
   * An empty id disables the toolbar button, so nothing can be read for it.
   */
  packId: string;
  /** Awaited after a new code has been saved. */
  onChanged?: () => unknown;
}

/** Gives a pack its own main code for the publications that are created later. */
export function PackSupplierCodeButton(props: Props) {
  // The key gives each pack its own instance, so a typed code, plan or notice of one pack does not
  // appear under another.
  return <SupplierCode key={props.packId} {...props} />;
}

function SupplierCode({ packId, onChanged }: Props) {
  // The dialog is opened by read itself rather than by a separate flag here, so every opening
  // starts from a fresh request.
  const setting = useSupplierCode(packId, onChanged);
  // The state is undefined until the current code has been read. Until then the code field and the
  // checkbox are disabled, and the default code shows as "—"; a code that was read but is empty
  // shows "尚未分配" instead.
  const { state, plan, busy, notice } = setting;
  // The notice is also placed in a hidden status element, because a tooltip alone would not be
  // announced to screen readers. The field reports no problem before the state is loaded, so an
  // empty field is not marked as wrong while waiting. Retry is offered only without a state, when
  // reading is what failed; failed previews and saves are repeated with their own buttons.
  // Cancelling goes through setting.close, which also discards answers still on their way.
  return (
    <>
      <Button
        type="text"
        className="generator-toolbar-action"
        title={notice || "为当前采集包设置后续新发布使用的主货号"}
        disabled={!packId || busy}
        onClick={() => void setting.read()}
      >
        {notice ? "自定义货号 ✓" : "自定义货号"}
      </Button>
      {notice && (
        <span className="visually-hidden" role="status">
          {notice}
        </span>
      )}
      <LockedModal
        open={setting.open}
        width={780}
        className="pack-dialog supplier-code-dialog"
        title="自定义发布货号 · 仅后续新任务"
        busy={busy}
        hasChanges={() => setting.changed}
        cancelText="取消"
        onCancel={setting.close}
        footer={(_, { CancelBtn }) => (
          <>
            <CancelBtn />
            <Button disabled={busy || !setting.canPreview} onClick={() => void setting.preview()}>
              预览并检查重号
            </Button>
            <Button type="primary" disabled={busy || !setting.canConfirm} onClick={() => void setting.confirm()}>
              {busy ? "处理中…" : "确认修改后续发布货号"}
            </Button>
          </>
        )}
      >
        <p>
          已发布的采集包也可设置。仅作用于本机当前采集包之后新建的普通/机会发布任务；旧草稿、已提交商品、待确认结果及原采集
          SKU/链接均不改写。
        </p>
        <p className="supplier-code-caution">
          可明确确认：已确认成功的商品使用未占用的新货号新建再次发布。待确认或正在提交的请求仍必须先核对，不会改写或自动重试。原货号重号检查和平台校验继续保留。
        </p>
        <p>
          当前默认：<strong>{state ? state.code || "尚未分配" : "—"}</strong>
          {state?.inherited && "（继承主包；保存后成为此包独立默认）"}
        </p>
        <label className="supplier-code-field">
          新的发布主货号
          <CodeField
            aria-label="新的发布主货号"
            maxLength={64}
            placeholder="例如 MY20260930 或 dr-SH-MX-104862957"
            value={setting.code}
            limits={(code) => (state ? codeProblem(code) : undefined)}
            disabled={busy || !state}
            onChange={setting.typeCode}
          />
        </label>
        <p className="muted-text">
          支持字母、数字、点、下划线和短横线。SKC/SKU
          后缀由系统派生；任意自定义码不一定能直接还原原链接，请保留采集/发布历史。多颜色独立包会追加分组后缀。
        </p>
        <Checkbox
          aria-label="允许已成功商品使用新货号再次发布"
          checked={setting.republication}
          disabled={busy || !state}
          onChange={(event) => setting.chooseRepublication(event.target.checked)}
        >
          允许已确认成功的商品使用新货号再次发布；保留原商品与旧发布记录。
        </Checkbox>
        <ErrorBox message={setting.error} onRetry={state ? undefined : () => void setting.read()} />
        {plan && (
          <SupplierCodePlanView plan={plan} busy={busy} confirmed={setting.confirmed} onConfirm={setting.setConfirmed} />
        )}
      </LockedModal>
    </>
  );
}
