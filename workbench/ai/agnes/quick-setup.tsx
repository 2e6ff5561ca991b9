/*
 * Draws the quick set-up form around the state that useQuickSetup holds; the component itself
 * keeps only two flags, for the tutorial and for the question before an image test. The events
 * given as props pass straight into the hook. Edits travel from SetupFields through the hook and
 * come back as a new selection, which also decides which buttons are enabled. Saving from the
 * footer asks for a text check, while the image test first goes through a dialog because it uses
 * up quota.
 */
import { Alert, Button, Modal, Tag } from "antd";
import { useState } from "react";
import { LoadingState } from "../../shared/page/state-view";
import { ErrorBox } from "../../shared/page/error-box";
import { AgnesHelp, AgnesTutorial } from "./help";
import { SetupFields } from "./setup-fields";
import { useQuickSetup, type QuickSetup, type QuickSetupEvents } from "./use-quick-setup";
import "./quick-setup.css";

/**
 * The events extend QuickSetupEvents so that whatever remains after taking out compact can go to
 * the hook as it is.
 */
interface Props extends QuickSetupEvents {
  /** Without the help beside the form. */
  compact?: boolean;
}

/**
 * The keys are the kinds of work the hook reports in busy. While busy is undefined the save button
 * shows its normal caption instead.
 */
const BUSY_CAPTIONS = { verify: "正在验证并保存…", image: "正在验证图片…", save: "正在保存…" };

export function AgnesQuickSetup({ compact = false, ...events }: Props) {
  const form = useQuickSetup(events);
  const [tutorial, setTutorial] = useState(false);
  const [asking, setAsking] = useState(false);
  const { setup, selection, busy } = form;

  // Both values arrive together with the first successful read. A later failed read leaves them in
  // place, so its message appears inside the form and this branch doesn't return.
  if (!setup || !selection) {
    return (
      <div className="agnes-setup-form">
        {form.error ? (
          <div className="agnes-setup-unread" role="alert">
            <p>{form.error}</p>
            <Button onClick={form.reload}>重新读取</Button>
          </div>
        ) : (
          <LoadingState text="正在读取 AI 配置…" />
        )}
      </div>
    );
  }

  // Called from the tutorial. It ends with an unsaved selection; the user still has to enter a key
  // and save.
  const startFree = () => {
    if (busy) return;
    // The order matters: this loads the stored profile of the free type, with its size, budget,
    // timeout and concurrency, and the next call then lays the site and both models over it.
    // Reversed, the profile's models would win.
    form.chooseMode("free");
    form.change({ region: "cn", mode: "free", text_model: "agnes-3.0-flash", image_model: "agnes-image-2.5-flash" });
    setTutorial(false);
  };

  return (
    <div className={`agnes-setup${compact ? " is-compact" : ""}`}>
      <section className="agnes-setup-form">
        <header>
          <div>
            <small>AGNES 快捷配置</small>
            <h4>一个 Key，连接文案与图片</h4>
            <p>选好站点和额度类型后，填写 Key 即可统一配置。</p>
          </div>
          <StateTag form={form} />
        </header>
        {!setup.recommended_active && !setup.is_new && (
          <Alert type="info" showIcon title="当前还使用了独立服务商。应用下方配置后，文案、商品图片和 AI 改图将统一使用 Agnes。" />
        )}
        <SetupFields form={form} setup={setup} selection={selection} />
        <ErrorBox message={form.error} />
        {form.notice && <Alert type="success" showIcon role="status" title={form.notice} />}
        <footer>
          <span className="agnes-setup-marks">
            <Mark name="文字" done={form.verified.text} />
            <Mark name="图片" done={form.verified.image} />
          </span>
          <Button disabled={Boolean(busy)} onClick={form.reload}>重新读取</Button>
          <Button disabled={!form.canTestImage} onClick={() => setAsking(true)}>验证图片连接</Button>
          <Button type="primary" disabled={!form.canSave} onClick={() => form.save(true)}>
            {busy ? BUSY_CAPTIONS[busy] : "验证文字并保存"}
          </Button>
        </footer>
        <p className="agnes-setup-hint">文字验证会发送一次简短请求。图片验证需单独确认，会生成一张测试图并计入使用额度。</p>
        {compact && (
          <Button type="link" disabled={Boolean(busy)} onClick={() => setTutorial(true)}>免费 API 注册教学 ↗</Button>
        )}
      </section>
      {!compact && <AgnesHelp disabled={Boolean(busy)} onTutorial={() => setTutorial(true)} />}
      <AgnesTutorial open={tutorial} onClose={() => setTutorial(false)} onStart={startFree} />
      <Modal
        open={asking}
        title="验证图片连接"
        width={460}
        okText="生成 1 张测试图"
        cancelText="取消"
        onCancel={() => setAsking(false)}
        onOk={() => {
          // Closing first leaves the form visible while the test runs, so its busy caption and its
          // result can be seen.
          setAsking(false);
          void form.testImage();
        }}
      >
        <p>将使用已保存的 Agnes 配置生成一张 1K 测试图片，按该 Key 的额度或订阅规则计算用量。</p>
        <p>此操作用于验证图片连接，验证成功后不会自动开始商品改图任务。</p>
      </Modal>
    </div>
  );
}

function StateTag({ form }: { form: QuickSetup }) {
  // Unsaved edits come before the key state: a newly typed key shows as a change even where
  // another key is already stored.
  if (form.dirty) return <Tag color="blue">有修改未保存</Tag>;
  return form.stored ? <Tag color="green">Key 已保存</Tag> : <Tag color="orange">等待填写 Key</Tag>;
}

function Mark({ name, done }: { name: string; done: boolean }) {
  return <span className={done ? "is-done" : ""}>{`${name}：${done ? "已验证" : "待验证"}`}</span>;
}
