/*
 * Shows the initial and the latest picture side by side in a dialog without footer buttons. Both
 * addresses are needed: if either is empty, a notice takes the place of the comparison.
 */
import { Empty, Modal } from "antd";

interface Props {
  /** Empty when there is none. */
  initialUrl: string;
  latestUrl: string;
  open: boolean;
  title: string;
  onClose: () => void;
}

export function ImageCompareDialog({ initialUrl, latestUrl, open, title, onClose }: Props) {
  return (
    <Modal centered className="pack-dialog" width={1080} footer={null} open={open} title={title} onCancel={onClose}>
      {initialUrl && latestUrl ? (
        <div className="image-compare">
          <Side caption="初始图片" url={initialUrl} />
          <Side caption="最新图片" url={latestUrl} />
        </div>
      ) : (
        <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description="当前没有可对比的初始图片或最新图片" />
      )}
    </Modal>
  );
}

/**
 * The caption is also the alternative text, so the two pictures stay distinguishable when they
 * cannot be loaded.
 */
const Side = ({ caption, url }: { caption: string; url: string }) => (
  <figure>
    <figcaption>{caption}</figcaption>
    <img src={url} alt={caption} />
  </figure>
);
