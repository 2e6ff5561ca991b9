import { pictureName } from "./pictures/named-picture";
import type { PictureOrder } from "./pictures/picture";

/** SHEIN's picture host. The page takes no picture from a local address, so it has a name; the development browser is told where it lies. */
export const PICTURE_HOST = "https://pictures.example/";
const SOURCE_PICTURES = "https://source.example/pictures/";

/** Where SHEIN shows a sample product's picture. */
export const sheinPictureAddress = (order: PictureOrder) => `${PICTURE_HOST}pictures/${pictureName(order)}`;

/** Where a sample product's picture was collected. */
export const sourcePictureAddress = (order: PictureOrder) => SOURCE_PICTURES + pictureName(order);

/** The drawing behind such an address; undefined for any other. */
export const sourcePictureName = (address: string) =>
  address.startsWith(SOURCE_PICTURES) ? address.slice(SOURCE_PICTURES.length) : undefined;

/** Where the drawing in one of the Core's sample folders was collected; "" for any other file. */
export const sampleOrigin = (path: string) => (path.includes("/samples/") ? SOURCE_PICTURES + path.slice(path.lastIndexOf("/") + 1) : "");
