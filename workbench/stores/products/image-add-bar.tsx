/*
 * Adds one image to the chosen group, either by having a pasted address converted or by uploading
 * a file. Both ways pass through `add`, which runs the request under the shared `adding` guard and
 * hands the result to `onAdded`. The parent owns the typed address and the image lists; only the
 * image type is kept here.
 */
import { App, Button, Select, Upload } from "antd";
import { useState } from "react";
import type { StoreImageScope, StoreProductImage } from "../../../contracts/core/store-products";
import { transformStoreProductImages, uploadStoreProductImage } from "../../core-api/store-products";
import { errorMessageOr } from "../../shared/requests/error-message";
import type { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { CodeField } from "../../shared/fields/typed-fields";
import { ADDABLE_TYPES, DETAIL, scopeName } from "./image-groups";

interface Props {
  storeId: string;
  /** The group that new images go to. */
  scope: StoreImageScope | undefined;
  /** An address typed but not yet added. */
  link: string;
  onLink: (link: string) => void;
  disabled: boolean;
  adding: ReturnType<typeof useGuardedOperation>;
  /**
   * Receives the group along with the image, because another row may have been activated while the
   * request ran.
   */
  onAdded: (scope: StoreImageScope, image: StoreProductImage) => void;
}

export function ImageAddBar({ storeId, scope, link, onLink, disabled, adding, onAdded }: Props) {
  const { message } = App.useApp();
  const [type, setType] = useState(DETAIL);
  const isOff = disabled || adding.busy || !scope;

  /** The image goes to the group that was chosen when the work began; with the editor closed meanwhile it is dropped. */
  const add = (image: () => Promise<StoreProductImage>, done: string, failure: string) =>
    adding.run(async (isCurrent) => {
      if (!scope) return;
      try {
        const added = await image();
        // Checked again after the wait, and likewise before an error is shown, so an outdated run
        // neither adds an image nor reports anything.
        if (!isCurrent()) return;
        onAdded(scope, added);
        message.success(done);
      } catch (error) {
        if (isCurrent()) message.error(errorMessageOr(error, failure));
      }
    });

  const addLink = () => {
    const source_url = link.trim();
    // Enter in the field gets here without passing the button's `disabled` test, so a missing
    // group and an empty address are turned away here too.
    if (!scope) return void message.warning("请先选择图片组");
    // Case does not matter, so an upper-case HTTPS prefix passes, while an ftp address or a bare
    // file name is refused.
    if (!/^https?:\/\//i.test(source_url)) return void message.warning("请输入有效的 HTTP/HTTPS 图片链接");
    const convert = async () => {
      const image = await transformStoreProductImages(storeId, { source_url, image_type: type });
      // Cleared only after the conversion succeeded; after a failure the address is still there
      // for another try.
      onLink("");
      return image;
    };
    void add(convert, "图片链接已转换并加入当前图片组", "SHEIN 图片链接转换失败");
  };
  const addFile = (file: File) =>
    void add(() => uploadStoreProductImage(storeId, type, file), "图片已上传并加入当前图片组", "SHEIN 图片上传失败");

  return (
    <div className="shein-product-image-add-bar">
      <span>
        新增到：<strong>{scope ? scopeName(scope) : "请先选择图片组"}</strong>
      </span>
      <Select aria-label="图片类型" value={type} options={ADDABLE_TYPES} disabled={isOff} onChange={setType} />
      <CodeField
        allowClear
        placeholder="粘贴 HTTP/HTTPS 图片链接"
        value={link}
        disabled={isOff}
        onChange={onLink}
        onPressEnter={addLink}
      />
      <Button disabled={isOff || !link.trim()} loading={adding.busy && link !== ""} onClick={addLink}>
        链接换取并新增
      </Button>
      <Upload
        accept="image/*"
        showUploadList={false}
        disabled={isOff}
        beforeUpload={(file) => {
          addFile(file);
          // Returning false keeps antd's Upload from posting the file itself; `addFile` has
          // already started the request.
          return false;
        }}
      >
        <Button disabled={isOff} loading={adding.busy && link === ""}>
          上传并新增
        </Button>
      </Upload>
    </div>
  );
}
