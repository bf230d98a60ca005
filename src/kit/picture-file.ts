/** The picture formats that the service accepts. Joined with commas, they make the `accept` of a file input. */
export const PICTURE_KINDS: readonly string[] = ["image/png", "image/jpeg", "image/webp"];
const MAX_SIZE = 2_000_000;

/** Whether the service takes this picture. */
export const isFitPicture = (file: File, largest = MAX_SIZE): boolean =>
  PICTURE_KINDS.includes(file.type) && file.size <= largest;

/** Whether the browser can show the picture. A file's type proves nothing, since it comes from the file's name. */
export function isReadablePicture(address: string): Promise<boolean> {
  const picture = new Image();
  picture.src = address;
  return picture.decode().then(
    () => true,
    () => false,
  );
}

/** The file as a data URL. */
export function dataAddressOf(file: Blob): Promise<string> {
  return new Promise((done, fail) => {
    const reader = new FileReader();
    reader.onload = () => done(String(reader.result));
    reader.onerror = () => fail(reader.error ?? new Error("The file could not be read."));
    reader.readAsDataURL(file);
  });
}
