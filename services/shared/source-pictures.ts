import { pictureName } from "../core/pictures/named-picture";
import type { PictureOrder } from "../core/pictures/picture";

const SOURCE_PICTURES = "https://source.example/pictures/";

/** Where a sample product's picture was collected. */
export const sourcePictureAddress = (order: PictureOrder) => SOURCE_PICTURES + pictureName(order);

/** The drawing behind such an address; undefined for any other. */
export const sourcePictureName = (address: string) =>
  address.startsWith(SOURCE_PICTURES) ? address.slice(SOURCE_PICTURES.length) : undefined;
