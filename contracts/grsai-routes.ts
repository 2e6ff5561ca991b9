/** The two lines of the Grsai relay that the AI settings offer. */
export const GRSAI_DOMESTIC_URL = "https://grsai.dakka.com.cn";
export const GRSAI_INTERNATIONAL_URL = "https://grsaiapi.com";

export const GRSAI_BASE_URLS: readonly string[] = [GRSAI_DOMESTIC_URL, GRSAI_INTERNATIONAL_URL];
