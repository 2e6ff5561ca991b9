// Public hosts of the marketplaces. Core, page and host must build and accept the same addresses.

/** The page on which a seller authorizes a store. */
export const SHEIN_AUTHORIZATION_HOST = "openapi-sem.sheincorp.com";

export const SHEIN_STOREFRONT_HOSTS: Readonly<Record<string, string>> = {
  US: "us.shein.com",
  MX: "www.shein.com.mx",
  GB: "www.shein.co.uk",
  BR: "br.shein.com",
  AU: "au.shein.com",
  CA: "ca.shein.com",
  DE: "de.shein.com",
  FR: "fr.shein.com",
  IT: "it.shein.com",
  ES: "es.shein.com",
  JP: "jp.shein.com",
  SG: "sg.shein.com",
  SA: "ar.shein.com",
  AE: "ar.shein.com",
  ZA: "za.shein.com",
};

export const TEMU_HOST = "www.temu.com";
export const OFFER_1688_HOST = "detail.1688.com";
export const AMAZON_US_HOST = "www.amazon.com";
export const TIKTOK_SHOP_HOST = "shop.tiktok.com";

/** Where the label files of full-managed deliveries are kept. */
export const SHEIN_LABEL_STORAGE_HOST = "img.ltwebstatic.com";
/** SHEIN's corporate domain and its storefront domain; labels may come from any host below them. */
export const SHEIN_DOMAINS = ["sheincorp.com", "shein.com"] as const;

/** A product page of a marketplace lies on one of these domains or below. */
export const SHEIN_STOREFRONT_DOMAINS = ["shein.com", "shein.com.mx", "shein.com.br", "shein.co.uk", "shein.com.au"] as const;
export const TEMU_STOREFRONT_DOMAINS = ["temu.com"] as const;
