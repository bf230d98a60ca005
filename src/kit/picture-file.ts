const LARGEST = 2_000_000;
const KINDS = ["image/png", "image/jpeg", "image/webp"];

/** Whether the service takes this picture. */
export const isFitPicture = (file: File, largest = LARGEST): boolean =>
  KINDS.includes(file.type) && file.size <= largest;

/** Whether the browser can show it: a file's type only says what its name claims. */
export function isReadablePicture(address: string): Promise<boolean> {
  const picture = new Image();
  picture.src = address;
  return picture.decode().then(
    () => true,
    () => false,
  );
}

/** The whole file as a data address. */
export function dataAddressOf(file: Blob): Promise<string> {
  return new Promise((done, fail) => {
    const reader = new FileReader();
    reader.onload = () => done(String(reader.result));
    reader.onerror = () => fail(reader.error ?? new Error("The file could not be read."));
    reader.readAsDataURL(file);
  });
}
