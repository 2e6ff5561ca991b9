import { FileAnswer } from "./router";

const STYLE = "body{margin:0;min-height:100vh;display:grid;place-content:center;font:16px/1.7 system-ui,sans-serif;color:#1f2937;background:#f5f7fa}p{margin:24px;text-align:center}";

/** One sentence for the seller's own browser. Only fixed texts: nothing that an address brought along is shown. */
export const noticePage = (title: string, sentence: string): FileAnswer =>
  new FileAnswer(
    Buffer.from(`<!doctype html><html lang="zh-CN"><meta charset="utf-8"><title>${title}</title><style>${STYLE}</style><p>${sentence}</p></html>`),
    "text/html; charset=utf-8",
  );
