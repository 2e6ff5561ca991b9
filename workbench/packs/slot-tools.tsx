/*
 * Draws the row of icon buttons under a slot and decides which can be pressed. Each button weighs
 * the slot's own data, such as its picture, versions and status, against what actions reports as
 * taken or running. Lock and clear start their work at once; the rest open a dialog through
 * actions.openDialog.
 */
import {
  ClearOutlined,
  DeleteOutlined,
  EditOutlined,
  HistoryOutlined,
  LockOutlined,
  SwapOutlined,
  SwitcherOutlined,
  UnlockOutlined,
} from "@ant-design/icons";
import { Button } from "antd";
import type { ReactNode } from "react";
import type { PackImage } from "../../contracts/core/packs";
import { hasImageContent, isDeletableSlot, isGenerating } from "./slots";
import type { SlotActions } from "./use-slot-actions";

interface ToolProps {
  caption: string;
  icon: ReactNode;
  disabled: boolean;
  loading?: boolean;
  className?: string;
  onClick: () => void;
}

/**
 * The button shows only an icon, so the caption becomes both its tooltip and its accessible name.
 * Everything else is spread onto the Button, so a new field in ToolProps must be a valid Button
 * prop.
 */
const Tool = ({ caption, ...button }: ToolProps) => (
  <Button size="small" shape="circle" title={caption} aria-label={caption} {...button} />
);

/** The same tools on every slot card. */
export function SlotTools({ slot, actions }: { slot: PackImage; actions: SlotActions }) {
  const empty = !hasImageContent(slot);
  const locked = slot.status === "已锁定";
  // A count of two is not enough: both version ids must be present, because the compare dialog
  // builds its two addresses from them. With one version, or no initial id, the tool stays
  // disabled.
  const comparable = slot.version_count >= 2 && slot.initial_version_id && slot.current_version_id;
  // Shared by the version and delete tools, which wait for generation as well as for other work on
  // the slot.
  const atWork = isGenerating(slot) || actions.isTaken(slot);
  // Replace has no check for content, since an empty slot can be filled that way, whereas editing,
  // locking and clearing need a picture. Deleting goes through a confirming dialog, and its button
  // is not rendered at all for the main and heat slots.
  return (
    <div className="image-slot-secondary-actions">
      <Tool
        caption="编辑图片"
        icon={<EditOutlined />}
        disabled={empty || actions.isTaken(slot, "mask")}
        loading={actions.isRunning(slot, "mask")}
        onClick={() => actions.openDialog("mask", slot)}
      />
      <Tool
        caption="替换图片"
        icon={<SwapOutlined />}
        disabled={actions.isTaken(slot, "replace")}
        loading={actions.isRunning(slot, "replace")}
        onClick={() => actions.openDialog("replace", slot)}
      />
      <Tool
        caption={locked ? "解除锁定" : "锁定图片"}
        icon={locked ? <UnlockOutlined /> : <LockOutlined />}
        disabled={empty || actions.isTaken(slot, "lock")}
        loading={actions.isRunning(slot, "lock")}
        onClick={() => void actions.toggleLock(slot)}
      />
      <Tool
        caption="对比"
        icon={<SwitcherOutlined />}
        disabled={!comparable || actions.isTaken(slot)}
        onClick={() => actions.openDialog("compare", slot)}
      />
      <Tool
        caption="图片版本"
        icon={<HistoryOutlined />}
        disabled={slot.version_count < 1 || atWork}
        onClick={() => actions.openDialog("versions", slot)}
      />
      <Tool
        caption="清除图片"
        icon={<ClearOutlined />}
        disabled={empty || actions.isTaken(slot, "clear")}
        loading={actions.isRunning(slot, "clear")}
        onClick={() => void actions.clear(slot)}
      />
      {isDeletableSlot(slot) && (
        <span className="image-slot-delete-action">
          <Tool
            caption="删除槽位"
            className="image-slot-delete-button"
            icon={<DeleteOutlined />}
            disabled={atWork}
            loading={actions.isDeleting(slot)}
            onClick={() => actions.openDialog("delete", slot)}
          />
        </span>
      )}
    </div>
  );
}
