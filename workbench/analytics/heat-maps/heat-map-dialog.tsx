/*
 * Adds many heat images at once or edits a single one, depending on whether an item is given.
 * Saving validates the form, collects picked files and links, checks their number and then takes
 * one of two paths. An edit replaces the picture if asked and then updates the fields; an addition
 * sends batches and sums up their results. The dialog stays open with a report when an addition
 * surely brought nothing, and otherwise hands over to the parent.
 */
import { App, Button, Form, Image, Input, Radio, Upload, type UploadFile } from "antd";
import { useState } from "react";
import type { HeatMapBatchResult, HeatMapItem, HeatMapStatus } from "../../../contracts/core/heat-maps";
import { heatMapImageUrl, importHeatMapImage, importHeatMaps, replaceHeatMapImage, updateHeatMap, uploadHeatMaps } from "../../core-api/heat-maps";
import { isOutcomeUnknown } from "../../core-api/client";
import { errorMessageOr } from "../../shared/requests/error-message";
import { LockedModal } from "../../shared/page/locked-modal";
import { summarizeHeatMapBatchResults } from "../heatmap-batch-summary";
import { FailedImages } from "./failed-images";
import { DEFAULT_TAG, linkLines, tagProblem, uploadPortions } from "./library-rules";
import { TagSelect } from "./tag-select";

interface Props {
  /** Absent when adding. */
  item: HeatMapItem | undefined;
  /**
   * Sent only when adding; an edit does not pass a market on.
   */
  market: string;
  tags: readonly string[];
  onClose: () => void;
  /** With what could not be added. */
  onSaved: (failures: string[]) => void;
}

interface Fields {
  status: HeatMapStatus;
  tag?: string;
  links?: string;
}

const STANDARD =
  "白底图扩展白色画幅；非白底图小偏差智能裁切，偏差较大时使用模糊铺满背景并居中保留完整原图";

const TEXTS = {
  add: {
    title: "批量新增热图",
    ok: "批量新增",
    files: "本地批量上传",
    pick: "选择多张图片",
    filesHelp: `每张新图会自动生成 1340×1785 发品标准 JPG：${STANDARD}。支持 JPG、PNG、WEBP、GIF，单张不超过 20 MB`,
    links: "链接批量导入",
    linksHelp: "每行一个 HTTP/HTTPS 图片链接；每个链接会自动生成 1340×1785 发品标准 JPG",
    example: "https://example.com/heat-1.jpg\nhttps://example.com/heat-2.png",
  },
  edit: {
    title: "编辑热图",
    ok: "保存",
    files: "替换为本地图片（可选）",
    pick: "选择替换图片",
    filesHelp: `编辑时只可选择一张；替换后会自动生成 1340×1785 发品标准 JPG：${STANDARD}；不选择则保留原图`,
    links: "替换为图片链接（可选）",
    linksHelp: "只可填写一个 HTTP/HTTPS 图片链接；替换后会自动生成 1340×1785 发品标准 JPG",
    example: "https://example.com/heat.jpg",
  },
} as const;

export function HeatMapDialog({ item, market, tags, onClose, onSaved }: Props) {
  const { message } = App.useApp();
  const [form] = Form.useForm<Fields>();
  // Kept outside the form, so unsaved changes have to be checked for both. Picking uploads
  // nothing, because beforeUpload answers false; the files are sent on saving.
  const [picked, setPicked] = useState<UploadFile[]>([]);
  const [saving, setSaving] = useState(false);
  const [failures, setFailures] = useState<string[]>([]);
  const texts = item ? TEXTS.edit : TEXTS.add;
  const image = item?.images[0];
  // The tag the form starts with. Validation and saving compare against it to see whether the
  // seller changed the tag.
  const openedTag = item?.tag || DEFAULT_TAG;

  // The picture goes first, so if replacing it fails, status and tag stay untouched and the error
  // reaches save(). A file takes precedence over a link.
  const saveEdit = async (id: string, change: { status: HeatMapStatus; tag?: string }, file: File | undefined, link: string | undefined) => {
    if (file) await replaceHeatMapImage(id, file);
    else if (link) await importHeatMapImage(id, link);
    await updateHeatMap(id, change);
    message.success("热图已保存");
    onSaved([]);
  };

  // Does not throw for a failed batch: each result is collected, and the messages are built from
  // all of them.
  const addBatches = async (placement: { status: HeatMapStatus; tag: string }, files: File[], links: string[]) => {
    const target = { ...placement, target_market: market };
    // start is a function so that a portion is sent only when its turn comes, not while the list
    // is being built.
    const uploads = uploadPortions(files).map((part) => ({
      itemCount: part.length, sourceLabel: "本地上传批次", names: part.map(({ name }) => name), start: () => uploadHeatMaps(part, target),
    }));
    const imports = links.length ? [{ itemCount: links.length, sourceLabel: "链接导入批次", names: links, start: () => importHeatMaps(links, target) }] : [];
    const inTurn = async (batches: typeof uploads) => {
      const settled: PromiseSettledResult<HeatMapBatchResult>[] = [];
      // allSettled with a single call turns a rejection into a result, so a failed batch does not
      // keep the next one from being sent.
      for (const { start } of batches) settled.push(...await Promise.allSettled([start()]));
      return settled;
    };
    // Files and links run side by side, each in its own order. The flattened results keep uploads
    // before imports, which must match the batch list given to the summary: two portions and one
    // link batch give upload, upload, import.
    const results = (await Promise.all([inTurn(uploads), inTurn(imports)])).flat();
    const { successCount, failureCount, failureText, failures: missing } = summarizeHeatMapBatchResults(results, [...uploads, ...imports]);
    const isUnclear = results.some((result) => result.status === "rejected" && isOutcomeUnknown(result.reason));
    // No failure gives "success", five added and three failed a "warning", none added with
    // failures an "error".
    const kind = !failureCount ? "success" : successCount ? "warning" : "error";
    if (isUnclear) message.warning(`批量新增结果未知：已确认成功 ${successCount} 张${failureText}`);
    else message[kind](`批量新增完成：成功 ${successCount} 张，失败 ${failureCount} 张${failureText}`);
    // The list tells what has arrived; from here the same images would be added again.
    if (successCount || isUnclear) onSaved(missing);
    else setFailures(missing);
  };

  const save = async () => {
    // A failed validation becomes undefined and ends the saving quietly, since the form shows the
    // messages at its fields.
    const fields = await form.validateFields().catch(() => undefined);
    if (!fields) return;
    // Entries without a file object are dropped, so they do not count towards the number checked
    // below.
    const files = picked.flatMap(({ originFileObj }) => originFileObj ?? []);
    const links = linkLines(fields.links);
    const count = files.length + links.length;
    // File and link count together: one of each is already too many for an edit.
    if (item && count > 1) return void message.warning("编辑时只能选择一张本地图片或填写一个图片链接");
    if (!item && !count) return void message.warning("请至少选择或导入一张图片");
    const placement = { status: fields.status, tag: (fields.tag ?? "").trim() };
    setSaving(true);
    // Removes the report of the previous attempt before the new one starts.
    setFailures([]);
    try {
      // With the tag left as it was, only the status is sent. An item without a tag opens showing
      // the default, and saving it must not write that default into it.
      if (item) await saveEdit(item.id, fields.tag === openedTag ? { status: fields.status } : placement, files[0], links[0]);
      else await addBatches(placement, files, links);
    } catch (error) {
      message.error(errorMessageOr(error, "热图保存失败"));
    } finally {
      setSaving(false);
    }
  };

  return (
    <LockedModal
      open
      width={720}
      title={texts.title}
      okText={texts.ok}
      cancelText="取消"
      busy={saving}
      hasChanges={() => form.isFieldsTouched() || picked.length > 0}
      onOk={() => void save()}
      onCancel={onClose}
    >
      <FailedImages failures={failures} onClose={() => setFailures([])} />
      <Form<Fields> className="dialog-form" form={form} layout="vertical" initialValues={{ status: item?.status ?? "启用", tag: openedTag }}>
        <Form.Item name="status" label="状态" rules={[{ required: true }]}>
          <Radio.Group options={["启用", "禁用"]} />
        </Form.Item>
        <Form.Item
          name="tag"
          label="标签"
          required
          rules={[
            {
              validator: async (_rule, tag?: string) => {
                // The opening tag passes unchecked, so an item can still be saved with a tag the
                // rule would refuse today. Throwing is how the form learns the text to show.
                const problem = tag === openedTag ? "" : tagProblem(tag);
                if (problem) throw new Error(problem);
              },
            },
          ]}
        >
          <TagSelect tags={tags} />
        </Form.Item>
        {item && image && (
          <Form.Item label="当前图片">
            <Image
              className="heat-current-image"
              width={160}
              height={160}
              src={heatMapImageUrl(item.id, image.id, true)}
              preview={{ src: heatMapImageUrl(item.id, image.id), cover: "预览" }}
              alt="当前图片"
            />
          </Form.Item>
        )}
        <Form.Item label={texts.files} extra={texts.filesHelp}>
          <Upload
            accept="image/jpeg,image/png,image/webp,image/gif"
            multiple={!item}
            {...(item && { maxCount: 1 })}
            fileList={picked}
            beforeUpload={() => false}
            onChange={({ fileList }) => setPicked(fileList)}
          >
            <Button>{texts.pick}</Button>
          </Upload>
        </Form.Item>
        <Form.Item name="links" label={texts.links} extra={texts.linksHelp}>
          <Input.TextArea rows={item ? 2 : 5} placeholder={texts.example} />
        </Form.Item>
      </Form>
    </LockedModal>
  );
}
