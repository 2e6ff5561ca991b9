import { LocalOperations } from "./local-operations";
import "./shein-publish-page.css";

export default function SheinPublishPage() {
  return (
    <div className="publication-history">
      <h2>发布商品记录</h2>
      <LocalOperations />
    </div>
  );
}
