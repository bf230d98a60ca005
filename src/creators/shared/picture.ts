import { dataAddressOf, isFitPicture } from "../../kit/picture-file";

/** The size to which a picture is scaled down, unless the service takes the file as it is. */
export interface PictureSize {
  /** Of the longer side, in pixels. Pictures are never enlarged. */
  longest: number;
  /** Of the JPEG, up to 1. */
  quality: number;
}

/** Large enough for a screen's whole width. */
export const WIDE: PictureSize = { longest: 1200, quality: 0.85 };
/** Large enough for every card, and small enough for a device that has little room left, or many drafts. */
export const SMALL: PictureSize = { longest: 500, quality: 0.76 };

/** Whether the browser can show the file. The file's type only follows from its name. */
export const isPicture = (file: Blob): Promise<boolean> =>
  createImageBitmap(file).then(
    (picture) => {
      picture.close();
      return true;
    },
    () => false,
  );

/** The file as a data address. It is scaled down only if the service wouldn't take it as it is. */
export const pictureData = (file: File, size: PictureSize): Promise<string> =>
  isFitPicture(file) ? dataAddressOf(file) : scaleDown(file, size);

export async function scaleDown(file: Blob, { longest, quality }: PictureSize): Promise<string> {
  const picture = await createImageBitmap(file);
  const scale = Math.min(1, longest / Math.max(picture.width, picture.height));
  const sizeOf = (side: number) => Math.max(1, Math.round(side * scale));
  const canvas = document.createElement("canvas");
  canvas.width = sizeOf(picture.width);
  canvas.height = sizeOf(picture.height);
  const drawing = canvas.getContext("2d");
  if (!drawing) throw new Error("This browser can’t process pictures.");
  // JPEG has no transparency: without a white background, it would turn black.
  drawing.fillStyle = "white";
  drawing.fillRect(0, 0, canvas.width, canvas.height);
  drawing.imageSmoothingQuality = "high";
  drawing.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  return canvas.toDataURL("image/jpeg", quality);
}
