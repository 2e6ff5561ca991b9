/*
 * Enlarges one picture in a dialog whose visibility follows url, so onClose has to clear that
 * value.
 */
import { Modal } from "antd";
import "./order-board.css";

export function OrderImagePreview({ url, onClose }: { url: string; onClose: () => void }) {
  return (
    <Modal title="商品图片" width={680} open={url !== ""} footer={null} destroyOnHidden onCancel={onClose}>
      {url && <img className="order-preview" src={url} alt="商品图片预览" referrerPolicy="no-referrer" />}
    </Modal>
  );
}
