/*
 * Shows a sidebar button with the current update status and the dialog it opens. State comes from
 * the update hook, wording and flags from describeUpdate, and both are worked out anew on each
 * render, so button and dialog agree. The dialog opens on a click or when the hook announces a new
 * version, and closing it merely hides it: a running download goes on. The footer pairs a close
 * button with at most one next step, which calls back into the hook; the result returns as a new
 * state.
 */
import { CloudSyncOutlined } from "@ant-design/icons";
import { Button, Checkbox, Modal, Progress } from "antd";
import { useState } from "react";
import { describeUpdate, megabytes, type UpdateState } from "./update-texts";
import { useSoftwareUpdate } from "./use-software-update";
import "./software-update-check.css";

/**
 * The version given by the caller is shown until a state brings its own currentVersion, which the
 * hook's first state lacks.
 */
export function SoftwareUpdateCheck({ version }: { version: string }) {
  const [open, setOpen] = useState(false);
  const update = useSoftwareUpdate(() => setOpen(true));
  const { state, calling } = update;
  const view = describeUpdate(state);
  const close = () => setOpen(false);
  const closing = closeCaption(state, view.busy);

  const openDialog = () => {
    setOpen(true);
    // Skipped while the host is busy or already has an update to offer, so that opening the dialog
    // doesn't disturb a download or a finished package.
    if (view.checksOnOpening) void update.check();
  };

  return (
    <>
      <button
        type="button"
        className="sidebar-update-button"
        aria-label="检查软件更新"
        title="检查软件更新"
        onClick={openDialog}
      >
        <CloudSyncOutlined />
        <span>{view.caption}</span>
        <i aria-hidden="true">{view.hasUpdate ? "●" : "↗"}</i>
      </button>
      <Modal
        className="halcy-update-modal"
        title="软件更新"
        open={open}
        width={560}
        centered
        onCancel={close}
        // One key per caption: page-wide decorations stay on a button that is reused for another one.
        footer={[
          <Button key={closing} onClick={close}>
            {closing}
          </Button>,
          nextStep(state, view.hasUpdate, view.busy, calling, update),
        ]}
      >
        <div className="update-summary">
          <CloudSyncOutlined />
          <div>
            <small>SOFTWARE UPDATE</small>
            <h3>{view.title}</h3>
            <p>
              当前 V{state.currentVersion || version || "—"}
              {view.hasUpdate && ` → V${state.version}`}
            </p>
          </div>
        </div>
        <p role="status">{view.message}</p>
        {view.hasUpdate && (
          <p className="muted-text">
            安装包 {megabytes(state.size)}
            {state.releaseDate && ` · ${new Date(state.releaseDate).toLocaleDateString("zh-CN")}`}
          </p>
        )}
        {state.status === "downloading" && (
          <div className="update-progress">
            <Progress percent={view.percent} showInfo={false} aria-label="更新下载进度" />
            <span>
              {Math.round(view.percent)}% · {megabytes(state.transferred)} / {megabytes(state.size)}
            </span>
            <span>{megabytes(state.bytesPerSecond)}/s</span>
          </div>
        )}
        {view.hasUpdate && state.releaseNotes && (
          <section className="update-notes">
            <h4>本次更新</h4>
            <p>{state.releaseNotes}</p>
          </section>
        )}
        <Checkbox
          checked={state.autoCheck !== false}
          disabled={calling}
          onChange={(event) => void update.setAutoCheck(event.target.checked)}
        >
          启动时自动检查更新
        </Checkbox>
        <p className="muted-text">安装前会再次确认，正常关闭软件不会自动安装更新。</p>
      </Modal>
    </>
  );
}

/**
 * The caption tells what closing means: work continues in the background, a finished package
 * waits, or nothing is pending.
 */
function closeCaption(state: UpdateState, busy: boolean): string {
  if (busy) return "后台继续";
  return state.status === "downloaded" ? "稍后安装" : "关闭";
}

/**
 * Chooses the footer's action from the status; the order of the tests matters, since they overlap.
 */
function nextStep(
  { status }: UpdateState,
  hasUpdate: boolean,
  busy: boolean,
  calling: boolean,
  update: ReturnType<typeof useSoftwareUpdate>,
) {
  // Must come before the busy test: downloading is busy too, but it is the one busy status that
  // can be cancelled.
  if (status === "downloading") {
    return (
      <Button key="cancel" onClick={() => void update.cancelDownload()}>
        取消下载
      </Button>
    );
  }
  // Checking, cancelling, verifying and installing offer no action, which leaves the close button
  // alone in the footer.
  if (busy) return null;
  // The spinner follows the hook's calling flag, so it also shows while another locked call, such
  // as the checkbox's, is under way.
  const primary = (caption: string, act: () => Promise<void>) => (
    <Button key={caption} type="primary" loading={calling} onClick={() => void act()}>
      {caption}
    </Button>
  );
  if (status === "downloaded") return primary("退出并安装", update.install);
  if (status === "available") return primary("下载更新", update.download);
  // With a version known, a failure leads back to the download; without one, it falls through to a
  // new check.
  if (status === "error" && hasUpdate) return primary("重新下载", update.download);
  return primary("重新检查", update.check);
}
