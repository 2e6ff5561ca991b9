/*
 * Takes additional pictures by drop or file choice, uploads them and shows those already present
 * as small tiles. Each chosen file makes its own request, so one can fail while the others
 * succeed. An uploaded asset goes to the parent, which is expected to pass it back in the
 * references; nothing is stored here.
 */
import { InboxOutlined } from "@ant-design/icons";
import { App, Upload } from "antd";
import type { Product, ProductAsset } from "../../../contracts/core/products";
import { uploadProductAsset } from "../../core-api/products";
import { AssetImage } from "../../shared/asset-image";
import { useReportFailure } from "../../shared/requests/use-report-failure";

/**
 * The parent owns the list of references, and it need not match the count shown in the caption,
 * which comes from the product record.
 */
interface Props {
  product: Product;
  /** Undefined until they have been read. */
  references: readonly ProductAsset[] | undefined;
  onUploaded: (asset: ProductAsset) => void;
}

/** The seller's additional pictures; each file is uploaded on its own. */
export function ReferenceImages({ product, references, onUploaded }: Props) {
  const { message } = App.useApp();
  const reportFailure = useReportFailure();

  const upload = async (file: File): Promise<ProductAsset> => {
    try {
      // Filed as "reference" under the product alone; no variant is named.
      const asset = await uploadProductAsset(product.id, file, "reference");
      message.success("参考图上传成功");
      onUploaded(asset);
      return asset;
    } catch (error) {
      // Several uploads may be under way together, so the message names the file that failed.
      reportFailure(`参考图上传失败（${file.name}）`, error);
      // Thrown on so that the upload component's onError is called; swallowing it would report the
      // file as uploaded, with no asset.
      throw error;
    }
  };

  // The component's own file list is switched off, so messages and tiles are the feedback. While
  // the references are undefined, neither tiles nor the "none yet" text appears.
  return (
    <>
      <Upload.Dragger
        multiple
        accept="image/*"
        showUploadList={false}
        customRequest={({ file, onSuccess, onError }) =>
          void upload(file as File).then(
            (asset) => onSuccess?.(asset),
            (error: unknown) => onError?.(error as Error),
          )
        }
      >
        <p className="reference-drop-caption">
          <InboxOutlined /> 上传商品参考图，支持多张
        </p>
        <p className="muted-text">
          补充图片只加入商品参考图库，不会关联 SKC；主图和详情图会基于参考图、标题和描述重新生成。当前已上传{" "}
          {product.image_count ?? "—"} 张参考图
        </p>
      </Upload.Dragger>
      <div className="supplemental-reference-strip">
        {references?.map((asset) => (
          <div key={asset.id} className="supplemental-reference-tile">
            <AssetImage
              productId={asset.product_id}
              assetId={asset.id}
              size={64}
              className="supplemental-reference-image"
              alt={asset.original_name}
              thumbnail={Boolean(asset.thumbnail_path)}
            />
          </div>
        ))}
        {references?.length === 0 && <span className="muted-text">暂无补充参考图</span>}
      </div>
    </>
  );
}
