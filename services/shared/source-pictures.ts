import type { PictureOrder } from "../core/pictures/picture";

const SOURCE_PICTURES = "https://source.example/pictures/";

export const pictureName = ({ shape, colour, pattern, view }: PictureOrder) => `${shape}-${colour}-${pattern}-${view}.svg`;

/** Where a sample product's picture was collected. */
export const sourcePictureAddress = (order: PictureOrder) => SOURCE_PICTURES + pictureName(order);

/** The drawing behind such an address; undefined for any other. */
export const sourcePictureName = (address: string) =>
  address.startsWith(SOURCE_PICTURES) ? address.slice(SOURCE_PICTURES.length) : undefined;
