/*
 * Shows a picture with its caption, and a larger view of it in a modal. Picture builds the full
 * address and hands it to onZoom; the parent keeps that value and passes it to Zoom, which uses it
 * unchanged.
 */
import { Button, Modal } from "antd";
import { useState, type ReactNode } from "react";
import { API_BASE } from "../../core-api/client";

export interface ShownPicture {
  url: string;
  title: string;
}

interface Props extends ShownPicture {
  onZoom: (picture: ShownPicture) => void;
}

/** `url` is an address, a path of the Core, empty or missing. */
export function Picture({ url, title, onZoom }: Props) {
  // Holds the address that failed and not a flag, so another url is tried at once without a reset.
  // The retry button empties it, which mounts a new img and loads again.
  const [failedUrl, setFailedUrl] = useState("");
  // A path such as "/a.png" gets API_BASE in front; other addresses stay as they are.
  const address = url?.startsWith("/") ? `${API_BASE}${url}` : url;

  let content: ReactNode = <span className="air-picture-empty">暂无图片</span>;
  if (address && address === failedUrl) {
    content = (
      <span className="air-picture-empty">
        图片暂未加载，请检查网络
        <Button size="small" onClick={() => setFailedUrl("")}>重试加载</Button>
      </span>
    );
  } else if (address) {
    content = (
      <button type="button" title={`放大${title}`} onClick={() => onZoom({ url: address, title })}>
        <img src={address} alt={title} loading="lazy" onError={() => setFailedUrl(address)} />
      </button>
    );
  }
  return (
    <figure className="air-picture">
      {content}
      <figcaption>{title}</figcaption>
    </figure>
  );
}

export function Zoom({ value, onClose }: { value: ShownPicture | undefined; onClose: () => void }) {
  if (!value) return null;
  return (
    <Modal open centered width={900} title={value.title} footer={null} onCancel={onClose}>
      <img className="air-zoom" src={value.url} alt={value.title} />
    </Modal>
  );
}
