/** Where SHEIN keeps the label files of delivery orders. */
export const LABEL_STORAGE_HOST = "img.ltwebstatic.com";

/** Labels may also come from any host below these domains, never from the bare domains. */
export const SHEIN_DOMAINS = ["sheincorp.com", "shein.com"] as const;

export function isLabelHost(hostname: string): boolean {
  return hostname === LABEL_STORAGE_HOST || SHEIN_DOMAINS.some((domain) => hostname.endsWith(`.${domain}`) && hostname !== `.${domain}`);
}
