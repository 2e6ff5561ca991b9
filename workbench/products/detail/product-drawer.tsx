/*
 * Shows the open product in a drawer and lets the seller edit it. The outer component keeps the
 * drawer, the buttons and the saving flag; the inner one holds the form, reads sources, variants
 * and images, and saves. They are joined by a form ref, by the form's id, which the save button
 * names, and by a callback that reports saving. A saved record goes back into the list's open
 * product and returns from there as a prop, where an effect merges it into the form without losing
 * typed text.
 */
import { App, Alert, Button, Form, Input, Select, Skeleton, type FormInstance } from "antd";
import { useEffect, useMemo, useRef, useState, type Ref } from "react";
import type { Product, ProductUpdate } from "../../../contracts/core/products";
import { updateProduct } from "../../core-api/products";
import { DetailDrawer } from "../../shared/page/detail-drawer";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useReportFailure } from "../../shared/requests/use-report-failure";
import { groupVariantsBySkc, variantOwnImageIds } from "../product-options";
import { CURRENCY_OPTIONS } from "../../shared/fields/currencies";
import { CodeField, DecimalField } from "../../shared/fields/typed-fields";
import { numberRule } from "../../shared/fields/number-limits";
import { PRICE } from "../../shared/fields/sku-values";
import { isRemovableProduct } from "../product-records";
import type { LibraryList } from "../use-library-list";
import { ImportSourceRow } from "./import-source-row";
import { MultiSkuBuilder } from "./multi-sku-builder";
import { ReferenceImages } from "./reference-images";
import { SkcTable } from "./skc-table";
import { SkuBatchEditor } from "./sku-batch-editor";
import { useProductDetails } from "./use-product-details";
import "./product-drawer.css";

/**
 * The list owns which product is open; setting it to null closes the drawer.
 */
interface Props {
  list: Pick<LibraryList, "openProduct" | "setOpenProduct" | "load">;
  onDelete: (product: Product) => void;
  onOpenPack: (product: Product) => void;
}

/** The open product as an editable draft. */
export function ProductDrawer({ list, onDelete, onOpenPack }: Props) {
  const { openProduct, setOpenProduct } = list;
  // The last product stays in view while the drawer slides away.
  const [shown, setShown] = useState(openProduct);
  // Setting state during rendering makes React start over at once with the new product, so no
  // frame shows the old one. The comparison ends the loop, and a null is skipped, which keeps the
  // last product for the closing movement.
  if (openProduct && openProduct !== shown) setShown(openProduct);
  const [saving, setSaving] = useState(false);
  const removable = shown !== null && isRemovableProduct(shown);

  const form = useRef<FormInstance>(null);
  // The form lives in the draft below, so its touched state is asked for through the ref at the
  // moment of closing. With no draft mounted there is nothing to lose.
  const guard = { busy: saving, hasChanges: () => form.current?.isFieldsTouched() ?? false };

  // The save button stands outside the form and submits it through the form attribute, so that
  // must match the draft's id. Keying the draft by product id gives another product a fresh form,
  // while a newer record of the same product keeps the one in use.
  return (
    <DetailDrawer
      open={openProduct !== null}
      size={960}
      className="product-drawer"
      title="商品详情草稿"
      {...guard}
      onClose={() => setOpenProduct(null)}
      extra={
        shown && (
          <>
            <Button danger disabled={!removable || saving} title={removable ? "" : "发布中的商品不允许删除"} onClick={() => onDelete(shown)}>
              删除商品
            </Button>
            <Button type="primary" form="product-draft" htmlType="submit" loading={saving}>
              保存
            </Button>
          </>
        )
      }
    >
      {shown && (
        <ProductDraft key={shown.id} ref={form} product={shown} list={list} onSaving={setSaving} onOpenPack={() => !saving && onOpenPack(shown)} />
      )}
    </DetailDrawer>
  );
}

interface DraftProps {
  ref: Ref<FormInstance>;
  product: Product;
  list: Props["list"];
  onSaving: (saving: boolean) => void;
  onOpenPack: () => void;
}

/**
 * The Record type demands every key of ProductUpdate, so a field added to that type fails to
 * compile until it is listed here and thereby joins the merging below.
 */
const DRAFT: Record<keyof ProductUpdate, true> = { title: true, sku: true, price: true, price_currency: true, description: true };
const FIELDS = Object.keys(DRAFT) as (keyof ProductUpdate)[];

function ProductDraft({ ref, product, list, onSaving, onOpenPack }: DraftProps) {
  const { message } = App.useApp();
  const reportFailure = useReportFailure();
  const { run } = useGuardedOperation();
  const [form] = Form.useForm<ProductUpdate>();
  const { sources, variants, assets, isKnown, failure, retry, setVariants, addAsset } = useProductDetails(product);
  // One value for both editors, so they can never be open together.
  const [editor, setEditor] = useState<"skus" | "builder" | null>(null);

  const groups = useMemo(() => groupVariantsBySkc(variants), [variants]);
  // An empty list of variants means "no SKUs" once the details are known; before that the price
  // fields stay hidden.
  const hasOwnPrice = isKnown && !variants.length;
  // Pictures that belong to a variant appear in the table of variants, so they are taken out here
  // and the rest are the additional ones.
  const references = useMemo(() => {
    const own = new Set(variants.flatMap(variantOwnImageIds));
    return assets.filter((asset) => asset.content_type?.startsWith("image/") && !own.has(asset.id));
  }, [assets, variants]);

  // A newer record replaces only what the seller has not typed over; it may also hold what he typed, saved without an answer.
  useEffect(() => {
    // With title "B" typed, a record that says "B" settles the field, while one that says "A"
    // leaves it as typed and still touched.
    const settled = FIELDS.filter((name) => !form.isFieldTouched(name) || form.getFieldValue(name) === product[name]);
    // Clearing the touched flag matters as much as the value: the drawer reads it to tell whether
    // there are unsaved changes.
    form.setFields(settled.map((name) => ({ name, value: product[name], touched: false })));
  }, [form, product]);

  const save = (values: ProductUpdate) =>
    run(async () => {
      onSaving(true);
      try {
        // SKUs have prices of their own.
        const { price, price_currency } = hasOwnPrice ? values : product;
        // The form keeps the value of a field that has since disappeared. If the seller typed
        // 12.99 over 9.99 and SKUs then turned up, the two differ and the warning below tells him
        // that his price was not saved.
        const isPriceLeftOut = !hasOwnPrice && form.getFieldValue("price") !== product.price;
        // Cleared or missing fields are sent as empty strings, not left out.
        const saved = await updateProduct(product.id, {
          title: values.title.trim(),
          sku: (values.sku ?? "").trim(),
          price: price ?? "",
          price_currency: price_currency ?? "",
          description: values.description ?? "",
        });
        // What was typed while the record was being saved stays.
        const settled = FIELDS.filter((name) => form.getFieldValue(name) === values[name]);
        // These fields now show the record as stored. A field edited since the submit keeps its
        // touched flag, so closing the drawer still counts it as a change.
        form.setFields(settled.map((name) => ({ name, value: saved[name], touched: false })));
        // If the drawer was closed or moved on to another product during the save, the answer must
        // not bring this one back.
        list.setOpenProduct((open) => (open?.id === saved.id ? saved : open));
        if (isPriceLeftOut) message.warning("商品已保存，价格除外：该商品现在已有 SKU，请在“批量编辑 SKU”中修改价格");
        else message.success("商品已保存");
        // Not awaited: the save counts as finished without the refreshed list.
        void list.load();
      } catch (error) {
        reportFailure("商品保存失败", error);
      } finally {
        // Runs after a failure too; otherwise the drawer would stay busy, with its delete button
        // disabled.
        onSaving(false);
      }
    });

  // Both editors end here with the stored variants. Taking them over turns hasOwnPrice off once
  // there is at least one, so the price fields give way to the table.
  const takeVariants = (saved: typeof variants) => {
    setVariants(saved);
    setEditor(null);
    void list.load();
  };

  // The builder is given the record overlaid with the current form values, so it starts from a SKU
  // or price that has been typed but not yet saved. The images section gets undefined until the
  // details are known, which it shows differently from an empty list.
  return (
    <Form<ProductUpdate>
      ref={ref}
      id="product-draft"
      className={isKnown ? "" : "is-incomplete"}
      form={form}
      layout="vertical"
      onFinish={(values) => void save(values)}
    >
      {!isKnown && !failure && <Skeleton active className="product-draft-overview" paragraph={{ rows: 4 }} />}
      <Form.Item name="title" label="商品标题" rules={[{ required: true, whitespace: true, message: "请输入商品标题" }]}>
        <Input />
      </Form.Item>
      <Form.Item name="sku" label="SKU">
        <CodeField />
      </Form.Item>
      {hasOwnPrice && (
        <>
          <div className="product-draft-price">
            <Form.Item name="price" label="价格" rules={[numberRule(PRICE, product.price)]}>
              <DecimalField placeholder="例如 12.99" />
            </Form.Item>
            <Form.Item name="price_currency" label="币种" normalize={(currency?: string) => currency ?? ""} getValueProps={selectValue}>
              <Select allowClear placeholder="币种" options={CURRENCY_OPTIONS} />
            </Form.Item>
          </div>
          <Form.Item label="多 SKU 规格" extra="当前商品还没有 SKU 规格；创建后会按主规格生成 SKC，并按次规格生成 SKU。">
            <Button onClick={() => setEditor("builder")}>添加多 SKU 规格</Button>
          </Form.Item>
        </>
      )}
      <Form.Item name="description" label="基础描述">
        <Input.TextArea rows={4} />
      </Form.Item>
      {!isKnown && !failure && <Skeleton active paragraph={{ rows: 6 }} />}
      {failure && (
        <Alert
          className="product-draft-failure"
          type="error"
          showIcon
          title={failure}
          action={<Button size="small" onClick={retry}>重试</Button>}
        />
      )}
      {sources.length > 0 && (
        <Form.Item label="采集来源">
          {sources.map((source) => (
            <ImportSourceRow key={source.id} source={source} />
          ))}
        </Form.Item>
      )}
      {variants.length > 0 && (
        <Form.Item label={`规格与图片（${groups.length} 个 SKC / ${variants.length} 个 SKU）`}>
          <Button size="small" className="product-draft-sku-edit" onClick={() => setEditor("skus")}>
            批量编辑 SKU
          </Button>
          <SkcTable groups={groups} variants={variants} />
        </Form.Item>
      )}
      <Form.Item label="补充参考图">
        <ReferenceImages
          product={product}
          references={isKnown ? references : undefined}
          onUploaded={(asset) => {
            addAsset(asset);
            // The upload returns an asset and no product, so the count is raised here, from 3 to 4
            // for example, without waiting for the list. Another product opened meanwhile is left
            // alone.
            list.setOpenProduct((open) => (open?.id === product.id ? { ...open, image_count: open.image_count + 1 } : open));
            void list.load();
          }}
        />
      </Form.Item>
      <Button type="primary" block size="large" onClick={onOpenPack}>
        进入采集素材包生成
      </Button>
      {editor === "skus" && (
        <SkuBatchEditor productId={product.id} variants={variants} onClose={() => setEditor(null)} onSaved={takeVariants} />
      )}
      {editor === "builder" && (
        <MultiSkuBuilder product={{ ...product, ...form.getFieldsValue() }} onClose={() => setEditor(null)} onCreated={takeVariants} />
      )}
    </Form>
  );
}

/** An empty currency shows the placeholder. */
const selectValue = (value?: string) => ({ value: value || null });
