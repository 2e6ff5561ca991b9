/*
 * Accepts pictures by drop or through a hidden file input that the visible button opens, and hands
 * both to uploadImages as a plain array. The only local state is whether a drag is over the zone.
 */
import { Button } from "antd";
import { useRef, useState, type DragEvent } from "react";
import { SHEIN_PICTURE_TYPES } from "../../../contracts/checks/shein-picture-types";
import { useEditor } from "./use-draft-editor";
import { useImages } from "./use-images";

export function UploadZone() {
  const { busy } = useEditor();
  const { uploadImages } = useImages();
  const [dragging, setDragging] = useState(false);
  const chooser = useRef<HTMLInputElement>(null);

  const dropFiles = (event: DragEvent) => {
    // Otherwise the browser may open the dropped file in place of the page.
    event.preventDefault();
    setDragging(false);
    if (!busy) void uploadImages([...event.dataTransfer.files]);
  };

  return (
    <div
      className="mp-upload"
      data-dragging={dragging}
      onDragOver={(event) => {
        // An element accepts a drop only if its dragover default is prevented.
        event.preventDefault();
        setDragging(true);
      }}
      onDragLeave={(event) => {
        // Moving onto a child also fires dragleave; the highlight goes only when the pointer
        // leaves the whole zone.
        if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setDragging(false);
      }}
      onDrop={dropFiles}
    >
      <div>
        <b>把图片拖到这里，或选择本机图片</b>
        <small>支持 JPG、PNG、WebP；相同文件自动复用</small>
      </div>
      <Button disabled={busy} onClick={() => chooser.current?.click()}>
        上传图片
      </Button>
      <input
        ref={chooser}
        type="file"
        hidden
        multiple
        accept={SHEIN_PICTURE_TYPES.join(",")}
        aria-label="上传商品图片"
        disabled={busy}
        onChange={({ target }) => {
          // Copied before the reset below, which empties the input's file list.
          const files = [...(target.files ?? [])];
          target.value = ""; // so that the same file can be chosen again
          void uploadImages(files);
        }}
      />
    </div>
  );
}
