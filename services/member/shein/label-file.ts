/*
 * Serves a small generated PDF for a label path, with the package number taken from the path
 * itself, so no file is stored.
 */
import type { PublicFile } from "../public-file";

export const labelPath = (packageNo: string) => `labels/${encodeURIComponent(packageNo)}.pdf`;

export function readLabelFile(path: string): PublicFile | undefined {
  // Admits 1 to 80 letters, digits, underscores or hyphens. Parentheses and backslashes, which
  // have a meaning inside a PDF text string, therefore never reach the drawing.
  const packageNo = /^\/labels\/([\w-]{1,80})\.pdf$/.exec(path)?.[1];
  return packageNo ? { contentType: "application/pdf", content: labelPdf(packageNo) } : undefined;
}

/** One 100 by 150 mm page that names its package. */
function labelPdf(packageNo: string): Buffer {
  const drawing = `BT /F1 14 Tf 24 380 Td (SAMPLE SHIPPING LABEL) Tj 0 -28 Td (${packageNo}) Tj ET 24 60 235 280 re S`;
  const objects = [
    "<< /Type /Catalog /Pages 2 0 R >>",
    "<< /Type /Pages /Kids [3 0 R] /Count 1 >>",
    "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 283 425] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>",
    `<< /Length ${drawing.length} >>\nstream\n${drawing}\nendstream`,
    "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>",
  ];
  let text = "%PDF-1.4\n";
  const offsets = objects.map((object, index) => {
    // The offset must be taken before the object is appended; characters equal bytes here because
    // the text is written as latin1.
    const offset = text.length;
    text += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(offset).padStart(10, "0")} 00000 n \n`;
  });
  // The cross-reference table also counts the free entry 0, so five objects give 6.
  const size = objects.length + 1;
  const tableStart = text.length;
  text += `xref\n0 ${size}\n0000000000 65535 f \n${offsets.join("")}trailer << /Size ${size} /Root 1 0 R >>\nstartxref\n${tableStart}\n%%EOF\n`;
  return Buffer.from(text, "latin1");
}
