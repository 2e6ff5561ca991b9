import type { SampleNegotiationStore, SampleReaderArchive } from "./sample-negotiation-api";

const LARGEST_SNAPSHOT = 2_000_000;
const LONGEST_ARCHIVE = 700_000;

interface SampleNegotiationSnapshot {
  kind: "sample_negotiation";
  supplier_id?: unknown;
}

/** The reader's export; it also writes diagnostic files, which are no records. */
export async function readSnapshot(file: File): Promise<SampleNegotiationSnapshot> {
  if (file.size > LARGEST_SNAPSHOT) throw new Error("文件超过 2 MB，请分页面读取后导入");
  const text = await file.text();
  let content: Partial<SampleNegotiationSnapshot> | null;
  try {
    content = JSON.parse(text) as Partial<SampleNegotiationSnapshot> | null;
  } catch (cause) {
    throw new Error("请选择读取助手导出的核样单 JSON 文件", { cause });
  }
  if (content?.kind !== "sample_negotiation") throw new Error("请选择“核样单”JSON；读取诊断文件不能作为单据导入");
  return content as SampleNegotiationSnapshot;
}

/** The store that the snapshot was read from: the chosen one, or else the only one with its supplier id. */
export function storeOfSnapshot(
  { supplier_id }: SampleNegotiationSnapshot,
  stores: readonly SampleNegotiationStore[],
  chosenId: string,
): SampleNegotiationStore {
  const isOwner = (store: SampleNegotiationStore) => String(store.supplier_id) === String(supplier_id);
  const owners = stores.filter(isOwner);
  const store = chosenId ? stores.find(({ id }) => id === chosenId) : owners.length === 1 ? owners[0] : undefined;
  if (!store) throw new Error("请先选择文件所属的店铺，未匹配到唯一的可用店铺");
  if (!isOwner(store)) throw new Error("文件与所选店铺不一致，请先切换店铺");
  return store;
}

/** The reader add-on's bytes, once they are what the Core says they are. */
export async function unpackReader({ content_base64, sha256 }: SampleReaderArchive): Promise<Blob> {
  if (typeof content_base64 !== "string" || content_base64.length > LONGEST_ARCHIVE) throw new Error("读取工具文件不完整");
  const bytes = Uint8Array.from(atob(content_base64), (character) => character.charCodeAt(0));
  const digest = new Uint8Array(await crypto.subtle.digest("SHA-256", bytes));
  const hex = Array.from(digest, (byte) => byte.toString(16).padStart(2, "0")).join("");
  if (hex !== sha256) throw new Error("读取工具文件校验失败，请重试");
  return new Blob([bytes], { type: "application/zip" });
}
