/*
 * Turns a recipient record into labelled text. The display, the copied text and the test for a
 * usable record all build on recipientFields, so a field added there reaches all three.
 */
import type { RecipientRecord } from "../../../contracts/core/order-fulfillment";

/**
 * A value that isn't a string, such as a numeric postcode, counts as not returned.
 */
const textOf = (value: unknown) => (typeof value === "string" ? value.trim() : "");

/** The recipient as six labelled values; one that was not returned is empty. */
export function recipientFields(record: RecipientRecord): [label: string, value: string][] {
  // Blanks are dropped before joining, so "Ann", "" and "Lee" give "Ann Lee" with a single space.
  const joined = (separator: string, ...names: (keyof RecipientRecord)[]) =>
    names.map((name) => textOf(record[name])).filter(Boolean).join(separator);
  return [
    ["收件人", joined(" ", "firstName", "middleName", "lastName")],
    ["联系电话", joined("", "phone")],
    ["电子邮箱", joined("", "email")],
    ["收件国家", joined("", "country")],
    ["详细地址", joined(", ", "province", "city", "district", "street", "address", "addressExt")],
    ["邮编", joined("", "postCode")],
  ];
}

/**
 * One field with text is enough; an object whose known fields are all blank is refused.
 */
export function isRecipient(value: unknown): value is RecipientRecord {
  return typeof value === "object" && value !== null && recipientFields(value).some(([, text]) => text);
}

export function recipientText(record: RecipientRecord): string {
  return recipientFields(record).filter(([, value]) => value).map(([label, value]) => `${label}：${value}`).join("\n");
}
