/*
 * Draws the export centre page from one useExportCentre object that its tables and settings cards
 * share. The header buttons start its actions, the left column lists candidates, exports and
 * publications, and the right column edits store and formats. Those choices live in the hook, so
 * an export or a precheck started in the header works with what the cards show. The page itself
 * keeps just one piece of state, the publication record whose payload is open.
 */
import { Button, Card, Checkbox, Select, Tag } from "antd";
import { useState } from "react";
import type { CheckStatus, ExportFormat } from "../../contracts/core/exports";
import type { ExtensionPublishRecord } from "../../contracts/core/extensions";
import { PageHeader } from "../shared/page/page-header";
import { RenderGuard } from "../shared/page/render-guard";
import { UnshownState } from "../shared/page/state-view";
import { CandidateTable, ExportedTable, PublicationTable } from "./export-tables";
import { PayloadSnapshot } from "./payload-snapshot";
import { EXPORT_FORMATS, useExportCentre, type ExportCentre } from "./use-export-centre";
import "./exports-page.css";

/**
 * The header handlers call the hook's actions through arrow functions without arguments, so the
 * default pack, the selected one, applies. Passed directly as onClick, exportPack and precheck
 * would get the click event as their pack.
 */
export default function ExportsPage() {
  const centre = useExportCentre();
  // Set by the publication table through onShow; undefined means that the snapshot dialog is
  // closed.
  const [shown, setShown] = useState<ExtensionPublishRecord>();
  return (
    <>
      <PageHeader
        title="导出中心"
        actions={
          <>
            <Button loading={centre.loading} onClick={() => void centre.load()}>
              刷新
            </Button>
            <Button
              loading={centre.prechecked !== "" && centre.prechecked === centre.selected?.pack_id}
              onClick={() => void centre.precheck()}
            >
              发布预检
            </Button>
            <Button type="primary" loading={centre.exporting} onClick={() => void centre.exportPack()}>
              导出采集素材包
            </Button>
          </>
        }
      />
      <div className="exports-columns">
        <div className="exports-column">
          <Card title="待导出采集素材包" extra={<Tag color="green">{`${centre.candidates.filter(({ ready }) => ready).length} 个通过`}</Tag>}>
            <CandidateTable centre={centre} />
          </Card>
          <Card title="导出历史">
            <ExportedTable centre={centre} />
          </Card>
          <Card title="发布商品记录">
            <PublicationTable centre={centre} onShow={setShown} />
          </Card>
        </div>
        <RenderGuard fallback={<UnshownState />}>
          <ExportChoices centre={centre} />
        </RenderGuard>
      </div>
      <PayloadSnapshot record={shown} onClose={() => setShown(undefined)} />
    </>
  );
}

/**
 * Looked up with optional chaining below, so a status that the contract doesn't name at run time
 * still gets a tag, with the text 待核对 and the default colour, and doesn't break the card.
 */
const CHECK_LOOKS: Readonly<Record<CheckStatus, { color: string; text: string }>> = {
  pass: { color: "green", text: "通过" },
  warn: { color: "orange", text: "提醒" },
  fail: { color: "red", text: "失败" },
};

/**
 * Drawn inside RenderGuard, apart from the tables. The check list comes from the selected
 * candidate and may be absent: no candidate, no checks and an empty list all lead to the 暂无检查结果
 * text. Titles serve as React keys, so they must differ within one candidate.
 */
function ExportChoices({ centre }: { centre: ExportCentre }) {
  // An unset storeId goes to the Select as null, which keeps it controlled and shows the
  // placeholder, where undefined would leave the Select to its own state; onChange turns null back
  // into undefined for the hook.
  const { selected, stores, storeId, setStoreId, formats, setFormats } = centre;
  return (
    <aside className="exports-column">
      <Card title="发布设置">
        <p>当前会生成本地 dry-run 发布商品记录并保存 payload 快照，便于上架前核对。</p>
        <Select
          aria-label="发布店铺"
          placeholder="选择发布店铺"
          value={storeId ?? null}
          options={stores.map(({ id, name, status }) => ({ value: id, label: [name || id, status].filter(Boolean).join(" / "), disabled: status === "停用" }))}
          onChange={(chosen) => setStoreId(chosen ?? undefined)}
        />
      </Card>
      <Card title="导出字段">
        <Checkbox.Group<ExportFormat> value={formats} options={[...EXPORT_FORMATS]} onChange={setFormats} />
      </Card>
      <Card
        title="导出检查"
        extra={selected && <Tag color={selected.ready ? "green" : "orange"}>{selected.ready ? "检查通过" : "需补齐"}</Tag>}
      >
        {!selected?.checks?.length && <span className="muted-text">暂无检查结果</span>}
        <ul className="exports-checks">
          {selected?.checks?.map(({ status, title, message }) => (
            <li key={title}>
              <Tag color={CHECK_LOOKS[status]?.color}>{CHECK_LOOKS[status]?.text ?? "待核对"}</Tag>
              <strong>{title}</strong>
              {message && <p>{message}</p>}
            </li>
          ))}
        </ul>
      </Card>
    </aside>
  );
}
