/*
 * Offers newcomers a help box and a three-step tutorial on getting an API key. Neither part holds
 * state: the box reports the wish for the tutorial through onTutorial, and the parent decides
 * through open whether the dialog is shown. The outside pages all come from AGNES_LINKS.
 */
import { Alert, Button, Modal } from "antd";
import { AGNES_LINKS } from "./agnes-links";
import { OutsideLink } from "./outside-link";

/**
 * The disabled flag locks the tutorial button only; the links stay usable.
 */
export function AgnesHelp({ disabled, onTutorial }: { disabled: boolean; onTutorial: () => void }) {
  return (
    <aside className="agnes-help">
      <span className="agnes-help-icon" aria-hidden="true">?</span>
      <h4>第一次使用 AI？</h4>
      <div className="agnes-help-more">
        <p>先领取自己的 API Key，再回到这里完成配置。</p>
        <ol>
          <li>注册 Agnes 账号</li>
          <li>在控制台创建免费 Key</li>
          <li>粘贴、验证并保存</li>
        </ol>
      </div>
      <Button type="primary" disabled={disabled} onClick={onTutorial}>免费 API 注册教学</Button>
      <OutsideLink href={AGNES_LINKS.home}>直接打开 Agnes 官网</OutsideLink>
      <div className="agnes-help-more">
        <OutsideLink href={AGNES_LINKS.console}>查看平台用量与余额</OutsideLink>
        <OutsideLink href={AGNES_LINKS.plans}>查看订阅与限额说明</OutsideLink>
        <small>已有国际站 Key 可继续使用原站点。切换站点时请填写对应 Key。</small>
      </div>
    </aside>
  );
}

interface TutorialProps {
  /**
   * The dialog does not close by itself: after either callback it stays until the parent sets this
   * to false.
   */
  open: boolean;
  onClose: () => void;
  /**
   * Called by the confirming button, with which the user says that a key is at hand. onClose is
   * not called as well, so closing the dialog is part of this handler's work.
   */
  onStart: () => void;
}

export function AgnesTutorial({ open, onClose, onStart }: TutorialProps) {
  return (
    <Modal
      open={open}
      title="注册免费 API · 三步完成"
      width={620}
      okText="我已拿到 Key，开始填写"
      cancelText="关闭"
      onOk={onStart}
      onCancel={onClose}
    >
      <ol className="agnes-tutorial">
        <li>
          <strong>注册 Agnes 中国站账号</strong>
          <p>打开官网，注册或登录自己的 Agnes 账号。</p>
          <OutsideLink href={AGNES_LINKS.home}>打开 Agnes 官网注册</OutsideLink>
        </li>
        <li>
          <strong>在控制台创建 API Key</strong>
          <p>进入开发者控制台的 API Key 管理，创建默认 / 免费类型的密钥并复制完整内容。</p>
          <OutsideLink href={AGNES_LINKS.console}>打开 API 控制台</OutsideLink>
        </li>
        <li>
          <strong>回到这里粘贴并验证</strong>
          <p>选择“中国站”和“免费 / 默认 Key”，粘贴密钥，点击“验证文字并保存”。文案和图片会统一配置。</p>
        </li>
      </ol>
      <Alert
        type="info"
        showIcon
        title="Agnes 当前将 Flash 模型列为优惠免费；活动、可用额度和订阅状态以 Agnes 控制台为准。请使用所选站点对应的 Key。"
      />
      <p className="agnes-tutorial-more">
        <OutsideLink href={AGNES_LINKS.quickStart}>查看官方入门说明</OutsideLink>
      </p>
    </Modal>
  );
}
