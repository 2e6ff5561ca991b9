/** The kinds of picture file that SHEIN takes. */
export const SHEIN_PICTURE_TYPES = ["image/jpeg", "image/png", "image/webp"] as const;
export type SheinPictureType = (typeof SHEIN_PICTURE_TYPES)[number];
