/*
 * Offers a button that opens a dialog for gathering evidence about an original publish request.
 * There are two independent routes: a receipt lookup that needs only a number, and a preview that
 * needs the request bundle plus a candidate SPU name. The bundle comes from the calling screen or
 * from an imported JSON file. All state and all calls live in the useOriginalPublishReview hook;
 * the components here pass input to it and render what it returns. Nothing in the dialog can
 * confirm a result, which is left to an administrator.
 */
import { Button, Radio, Upload } from "antd";
import { useId, useState } from "react";
import { LockedModal } from "../../shared/page/locked-modal";
import { CodeField } from "../../shared/fields/typed-fields";
import type { LookupKind, ReviewBundle, ReviewLookup, ReviewPreview } from "./original-publish-review";
import { useOriginalPublishReview } from "./use-original-publish-review";
import "./original-publish-review.css";

interface Props {
  disabled?: boolean;
  /** The original request, when the screen has it. */
  initialBundle?: ReviewBundle | undefined;
}

/** Looks up the original request of a publication whose result is unknown. It only reads. */
export function OriginalPublishReviewButton({ disabled = false, initialBundle }: Props) {
  // The dialog is mounted only while this is true, so closing it discards the hook's state and the
  // next opening starts again from initialBundle.
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button disabled={disabled} onClick={() => setOpen(true)}>
        原发布核对
      </Button>
      {open && <ReviewDialog initialBundle={initialBundle} onClose={() => setOpen(false)} />}
    </>
  );
}

/**
 * Holds the hook above the form because the modal needs it too: hasChanges asks the hook whether
 * typed text is still unused when the member tries to close.
 */
function ReviewDialog({ initialBundle, onClose }: Pick<Props, "initialBundle"> & { onClose: () => void }) {
  const review = useOriginalPublishReview(initialBundle);
  return (
    <LockedModal
      open
      title="原发布核对 · 只读取证"
      width={740}
      hasChanges={() => review.hasUnusedText}
      onCancel={onClose}
      footer={(_, { CancelBtn }) => <CancelBtn />}
      cancelText="关闭窗口"
    >
      <OriginalPublishReview review={review} />
    </LockedModal>
  );
}

function OriginalPublishReview({ review }: { review: ReturnType<typeof useOriginalPublishReview> }) {
  const { account, busy, bundle, spuName, lookupKind, lookupNumber } = review;
  // Without an account there is nobody to ask for, and during a call the inputs must stay as they
  // were sent, so both cases lock every field and button of the form.
  const locked = !account || busy;
  // Prefix for the label and field ids, which keeps them unique when more than one of these forms
  // is on the page.
  const id = useId();
  return (
    <div className="original-publish-review">
      <p>这里只读取原请求及平台商品信息，不发品、不改价、不代替管理员确认。原始未知记录保留，原请求禁止重发。</p>
      {account && <p>当前账号：{account.username}</p>}
      <details>
        <summary>按编号查询回执（无需导入资料）</summary>
        <div className="review-fields">
          <span id={`${id}-kind`}>查询类型</span>
          <Radio.Group
            aria-labelledby={`${id}-kind`}
            disabled={locked}
            value={lookupKind}
            onChange={(event) => review.changeLookup(event.target.value as LookupKind, lookupNumber)}
            options={[
              { value: "request", label: "原请求编号" },
              { value: "receipt", label: "管理员操作编号" },
            ]}
          />
          <label htmlFor={`${id}-number`}>原请求或操作编号</label>
          <div className="review-row">
            <CodeField
              id={`${id}-number`}
              disabled={locked}
              value={lookupNumber}
              onChange={(number) => review.changeLookup(lookupKind, number)}
            />
            <Button disabled={locked || !lookupNumber.trim()} onClick={() => void review.requestLookup()}>
              只读查询回执
            </Button>
          </div>
        </div>
      </details>
      <div className="review-warning">
        请导入从原提交记录提取的请求资料。历史商品可能已经修改，不能用当前素材包猜测原请求；服务端将精确核对摘要。
      </div>
      <div className="review-fields">
        <label htmlFor={`${id}-file`}>原请求资料文件（JSON）</label>
        <Upload
          id={`${id}-file`}
          accept=".json"
          disabled={locked}
          showUploadList={false}
          beforeUpload={(file) => {
            // The hook takes the file itself; the false returned below keeps the antd Upload from
            // posting it.
            review.importFile(file);
            return false; // It is read here and sent nowhere.
          }}
        >
          <Button disabled={locked}>选择文件</Button>
        </Upload>
      </div>
      {bundle && (
        <dl>
          <dt>原请求编号</dt>
          <dd>
            <code>{bundle.requestId}</code>
          </dd>
          <dt>原店铺 ID</dt>
          <dd>{bundle.storeId}</dd>
          <dt>原发布货号</dt>
          <dd>{String(bundle.payload.supplier_code ?? "")}</dd>
        </dl>
      )}
      <div className="review-fields">
        <label htmlFor={`${id}-spu`}>候选平台 SPU</label>
        <div className="review-row">
          <CodeField
            id={`${id}-spu`}
            maxLength={160}
            disabled={locked}
            value={spuName}
            onChange={review.changeSpuName}
          />
          <Button
            type="primary"
            loading={busy}
            disabled={locked || !bundle || !spuName.trim()}
            onClick={() => void review.requestPreview()}
          >
            只读取证，生成预览
          </Button>
        </div>
      </div>
      {review.error && (
        <div className="review-error" role="alert">
          {review.error}
        </div>
      )}
      {review.preview && <PreviewResult preview={review.preview} />}
      {review.lookup && <LookupResult lookup={review.lookup} />}
    </div>
  );
}

/**
 * Eligibility changes only the advice in the middle. The headline says "still unknown" in both
 * cases, because even a full match is evidence for an administrator and not a result.
 */
function PreviewResult({ preview }: { preview: ReviewPreview }) {
  return (
    <div className="review-result" role="status">
      <strong>原始结果仍为未知；未改写为官方成功。</strong>
      <p>
        {preview.eligibleForManualReview
          ? "身份资料匹配，请管理员在后台核对补充依据后明确确认。"
          : "证据不足或冲突，不能确认；请核对原资料和店铺授权。"}
      </p>
      <p>
        核对预览编号 <code>{preview.previewId}</code>
      </p>
      <p>有效至（北京时间）：{beijingTime(preview.expiresAt)}</p>
      <p>请将预览编号交给管理员；此页面没有确认权限。</p>
    </div>
  );
}

/**
 * Has three endings: a manual receipt, a request still open without one, and a request without one
 * that is not marked open. For the status, "outcome_unknown" is translated, another value such as
 * "succeeded" is shown as it came, and an empty one asks the member to check.
 */
function LookupResult({ lookup: { original, receipt, unresolved } }: { lookup: ReviewLookup }) {
  return (
    <div className="review-result" role="status">
      <p>
        原请求：<code>{original.requestId}</code>
      </p>
      <p>原始状态：{original.status === "outcome_unknown" ? "结果未知" : original.status || "请核对"}</p>
      {receipt ? (
        <>
          <p>已有管理员人工复核回执；这不是官方成功返回。</p>
          <p>
            回执编号：<code>{receipt.receiptId}</code>
          </p>
          <p>
            操作编号：<code>{receipt.commandId}</code>
          </p>
          <p>原请求继续禁止重发</p>
        </>
      ) : (
        <p>{unresolved ? "仍待核对；尚无人工回执，不能重发。" : "尚无人工回执，请到原发布详情核对平台结果。"}</p>
      )}
    </div>
  );
}

/**
 * previewReview checks the expiry only as short text, so it may not be a date at all; that case
 * gets a sentence instead of "Invalid Date". With a valid one, 2026-01-01T00:00:00Z reads as 08:00
 * on 1 January, whatever time zone the computer is set to. The h23 cycle writes midnight as 00.
 */
function beijingTime(text: string): string {
  const time = new Date(text);
  return Number.isNaN(time.getTime())
    ? "请重新核对"
    : time.toLocaleString("zh-CN", { timeZone: "Asia/Shanghai", hourCycle: "h23" });
}
