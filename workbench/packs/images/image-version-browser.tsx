/*
 * Lists the stored versions of one picture beside a large preview and can bring an older one back
 * into use. Opening the dialog triggers the reading, from which the chosen version is derived on
 * each render. Confirming sends the rollback, hands the returned pack to the owner and then
 * closes. A failed reading is shown in the dialog with a retry, while a failed rollback appears as
 * a message and leaves the dialog open.
 */
import { CheckOutlined } from "@ant-design/icons";
import { App, Spin, Tag } from "antd";
import { useState } from "react";
import type { MaterialPack, PackImage, PackImageVersion } from "../../../contracts/core/packs";
import { listPackImageVersions, rollbackPackImageVersion } from "../../core-api/packs";
import { formatDateTime } from "../../shared/date-time";
import { LockedModal } from "../../shared/page/locked-modal";
import { EmptyState, ErrorState } from "../../shared/page/state-view";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { versionImageUrl } from "../slots";
import { useReading } from "../use-reading";

interface Props {
  open: boolean;
  packId: string;
  /**
   * Null while no picture is picked; then nothing is read and confirming does nothing.
   */
  slot: PackImage | null;
  title: string;
  onClose: () => void;
  /**
   * Receives the whole pack as the server returned it, before onClose is called.
   */
  onPackUpdate: (pack: MaterialPack) => void;
}

/**
 * An empty operation type gets a general caption, so the line in the list is never blank.
 */
const operationText = (version: PackImageVersion) => version.operation_type || "图片更新";
const timeText = ({ created_at }: PackImageVersion) => formatDateTime(created_at, "", created_at);

/** All versions of a slot's picture; an older one can be taken into use again. */
export function ImageVersionBrowser({ open, packId, slot, title, onClose, onPackUpdate }: Props) {
  const { message } = App.useApp();
  const { busy, run } = useGuardedOperation();
  // Empty while the dialog is closed or lacks a pack or slot. The key thus changes at every
  // opening, which makes useReading fetch the list again, including versions added since the last
  // time.
  const slotId = (open && packId && slot?.id) || "";
  // The empty default keeps the searches below working while there is no data.
  const { data: versions = [], error, loading, retry } = useReading(slotId, () => listPackImageVersions(packId, slotId), "图片版本加载失败");
  // Holds the version object itself, not its id, because the lookup below compares by identity.
  // After a new reading the old object matches nothing, even if a version with the same id is in
  // the list, and the current version takes over. Storing the id would let an old choice survive
  // closing and reopening.
  const [selected, setSelected] = useState<PackImageVersion>();
  // A choice belongs to one reading; the next opening starts at the current version again.
  const chosen = versions.find((version) => version === selected) ?? versions.find((version) => version.is_current) ?? versions[0];

  const applyChosen = () =>
    run(async () => {
      // The current version needs no rollback; the OK button is disabled for it as well.
      if (!slot || !chosen || chosen.is_current) return;
      try {
        // The owner gets the new pack first. If the request fails, neither the success message nor
        // the closing is reached, and the choice stays for another try.
        onPackUpdate(await rollbackPackImageVersion(packId, slot.id, chosen.id));
        message.success(`已使用版本 ${chosen.version_no}`);
        onClose();
      } catch (failure) {
        message.error(errorMessageOr(failure, "图片版本切换失败"));
      }
    });

  return (
    <LockedModal
      open={open}
      width={980}
      className="pack-dialog"
      title={title}
      cancelText="取消"
      okText="使用此版本"
      okButtonProps={{ disabled: loading || !chosen || chosen.is_current }}
      busy={busy}
      onOk={() => void applyChosen()}
      onCancel={onClose}
    >
      <Spin spinning={loading}>
        {chosen ? (
          <div className="image-versions">
            <div className="image-version-list">
              <h4>历史版本（{versions.length}）</h4>
              {versions.map((version) => (
                <button
                  key={version.id}
                  type="button"
                  className={`image-version-list-item${version === chosen ? " is-selected" : ""}`}
                  aria-pressed={version === chosen}
                  onClick={() => setSelected(version)}
                >
                  <img src={versionImageUrl(packId, version.image_id, version.id)} alt={`版本 ${version.version_no}`} loading="lazy" />
                  <span>
                    <b>
                      版本 {version.version_no}
                      {version.is_current && (
                        <Tag color="green" icon={<CheckOutlined />}>
                          当前使用
                        </Tag>
                      )}
                    </b>
                    <span>{operationText(version)}</span>
                    <span className="muted-text">{timeText(version)}</span>
                  </span>
                </button>
              ))}
            </div>
            <div className="image-version-preview">
              <h4>
                版本 {chosen.version_no}
                {chosen.is_current && <Tag color="green">当前使用</Tag>}
              </h4>
              <p className="muted-text">
                {operationText(chosen)} · {timeText(chosen)}
              </p>
              <img src={versionImageUrl(packId, chosen.image_id, chosen.id)} alt={`版本 ${chosen.version_no} 预览`} />
              <p className="muted-text">使用历史版本会将它复制为新的当前版本，已有版本不会被删除。</p>
            </div>
          </div>
        ) : (
          <div className="image-versions-none">
            {error ? <ErrorState message={error} onRetry={retry} /> : !loading && <EmptyState title="暂无图片版本" />}
          </div>
        )}
      </Spin>
    </LockedModal>
  );
}
