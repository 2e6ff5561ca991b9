/*
 * Shows the form that prepares a check of titles and texts: the store whose limits apply, the
 * words-only choice and the word list. The state lives in useTitleOrder, and the dialog passes its
 * values and setters to the inputs. The footer saves the settings or starts the job. Inputs stay
 * locked until the first read has succeeded and while an operation runs.
 */
import { Button, Checkbox, Input, Select } from "antd";
import { LockedModal } from "../../shared/page/locked-modal";
import { ErrorBox } from "../../shared/page/error-box";
import { useTitleOrder } from "./use-title-order";
import "./title-tools.css";

interface Props {
  /**
   * Its length goes on the start button; an empty list keeps that button disabled through
   * startable.
   */
  productIds: readonly string[];
  packId: string | undefined;
  onClose: () => void;
}

export function SensitiveTitleDialog({ productIds, packId, onClose }: Props) {
  // onClose doubles as onStarted: a successful start closes the dialog, while a failed one leaves
  // it open with the message in the error box.
  const order = useTitleOrder(productIds, packId, onClose);
  // Once true, ready stays true. Retry is offered only before that, because reading again would
  // overwrite words typed since.
  const { busy, ready } = order;
  return (
    <LockedModal
      open
      width={640}
      title="标题与文案去敏感词"
      busy={busy}
      hasChanges={() => order.wordsChanged}
      cancelText="关闭"
      onCancel={onClose}
      footer={(_, { CancelBtn }) => (
        <>
          <CancelBtn />
          <Button disabled={busy || !ready} onClick={order.save}>保存设置</Button>
          <Button type="primary" loading={busy} disabled={!order.startable} onClick={order.start}>
            {`开始后台处理 ${productIds.length} 个商品`}
          </Button>
        </>
      )}
    >
      <div className="ts-dialog">
        <p>去除标题和文案中的品牌及敏感词。标题按所选店铺的类目、语种上限检查，超限时由 AI 精简并复核。</p>
        <label className="ts-field">
          <span>标题长度校验店铺</span>
          <Select
            aria-label="标题长度校验店铺"
            disabled={busy || !ready || order.wordsOnly}
            loading={!ready && !order.error}
            value={order.storeId}
            options={[
              { value: "", label: "请选择店铺" },
              ...(order.stores ?? []).map(({ id, store_name, market_code }) => ({ value: id, label: `${store_name} · ${market_code}` })),
            ]}
            onChange={order.setStoreId}
          />
        </label>
        <Checkbox
          aria-label="这次只去敏感词"
          disabled={busy || !ready}
          checked={order.wordsOnly}
          onChange={(event) => order.setWordsOnly(event.target.checked)}
        >
          这次只去敏感词，暂不校验长度
        </Checkbox>
        <p className="muted-text">商品按来源类目分别读取规则。无法匹配类目或未取得上限的商品会单独提示，原文保留。店铺选择会在本机记住。</p>
        <label className="ts-field">
          <span>自定义敏感词库（每行一个词或短语）</span>
          <Input.TextArea
            aria-label="自定义敏感词库"
            rows={7}
            disabled={busy || !ready}
            placeholder={"例如：\nNIKE\n限时抢购"}
            value={order.words}
            onChange={(event) => order.setWords(event.target.value)}
          />
        </label>
        <p className="muted-text">匹配时忽略英文大小写，英文按完整词或短语匹配。删除后内容为空时停止并保留原文。</p>
        <ErrorBox message={order.error} onRetry={ready ? undefined : order.readAgain} />
      </div>
    </LockedModal>
  );
}
