/*
 * Runs the two downloads of the order list, order data and recipient addresses. Both clear the old
 * messages, ask the server for a CSV, save it and report the counts, each with a busy flag of its
 * own. Addresses are limited in number and need a confirmation first, as the file holds personal
 * data of customers.
 */
import { App } from "antd";
import { useState } from "react";
import type { OrderFilters, OrderRecord } from "../../../contracts/core/orders";
import { confirmWith } from "../../shared/page/confirm-with";
import { saveFile } from "../../shared/save-file";
import { exportAddresses, exportOrders, type AddressExportResult } from "../shared/order-api";
import type { Notice } from "../shared/page-messages";
import { failure } from "../shared/order-format";
import { reference, subjectOf } from "../shared/order-records";

/**
 * Exported so that the screen can apply the same limit as the check below.
 */
export const MOST_ADDRESSES = 20;

const ADDRESS_QUESTION =
  "将只读查询所选订单的 SHEIN 收件信息，并在本机下载含客户个人信息的 CSV。不会接单、切换物流或提交发货。请妥善保管下载文件。是否继续？";

interface Report {
  showError: (text: string) => void;
  showNotice: (notice: Notice) => void;
}

const saveCsv = (csv: string, filename: string) => saveFile(new Blob([csv], { type: "text/csv;charset=utf-8" }), filename);

/**
 * Any order without an address turns the notice into a warning. Missing counts are reported as 0.
 */
function addressReport({ order_count, row_count, failed }: AddressExportResult): Notice {
  const missing = failed.length > 0 ? `；${failed.length} 个订单未返回地址，请逐单核对` : "";
  const report = `只读查询收件信息完成：导出 ${order_count ?? 0} 个订单、${row_count ?? 0} 行地址${missing}。未接单或提交发货。`;
  return missing ? { warning: report } : report;
}

/** The files that the seller takes from the order list. */
export function useOrderExports({ showError, showNotice }: Report) {
  const { modal } = App.useApp();
  const [exporting, setExporting] = useState(false);
  const [exportingAddresses, setExportingAddresses] = useState(false);

  /** Without selected orders, every match of the filters. */
  const exportData = async (filters: OrderFilters, selected: readonly OrderRecord[] = []) => {
    // Raised before the request and lowered in finally, so a failed export does not leave the
    // button busy.
    setExporting(true);
    showError("");
    showNotice("");
    try {
      // An empty list of references is what asks for all matches of the filters, so a caller that
      // means a selection has to pass it.
      const { csv, filename, order_count, row_count } = await exportOrders(filters, selected.map(reference));
      saveCsv(csv, filename);
      showNotice(`已导出 ${order_count} 个订单、${row_count} 行商品明细`);
    } catch (error) {
      showError(failure(error));
    } finally {
      setExporting(false);
    }
  };

  // The limit is checked before the question is asked: 0 or 21 orders give an error at once, 1 to
  // 20 open the confirmation.
  const exportSelectedAddresses = (selected: readonly OrderRecord[]) => {
    if (selected.length === 0 || selected.length > MOST_ADDRESSES) {
      return showError(`一次请选择 1 到 ${MOST_ADDRESSES} 个本页订单导出地址`);
    }
    confirmWith(modal, {
      title: "导出收件地址",
      subject: subjectOf(selected),
      content: ADDRESS_QUESTION,
      okText: "继续导出",
      cancelText: "取消",
      // The promise is not handed to the dialog; progress shows through exportingAddresses, and
      // readAddresses catches its own failures.
      onOk: () => void readAddresses(selected),
    });
  };

  const readAddresses = async (selected: readonly OrderRecord[]) => {
    setExportingAddresses(true);
    showError("");
    showNotice("");
    try {
      const result = await exportAddresses(selected.map(reference));
      // No file is saved when no address row came back, but the report below still appears and
      // tells which number of orders failed.
      if (result.row_count && result.csv) saveCsv(result.csv, result.filename ?? "");
      showNotice(addressReport(result));
    } catch (error) {
      showError(failure(error));
    } finally {
      setExportingAddresses(false);
    }
  };

  return { exporting, exportingAddresses, exportData, exportSelectedAddresses };
}
