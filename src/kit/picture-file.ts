const LARGEST = 2_000_000;
const KINDS = ["image/png", "image/jpeg", "image/webp"];

/** Whether the service takes this picture. */
export const isFitPicture = (file: File): boolean => KINDS.includes(file.type) && file.size <= LARGEST;

/** The whole file as a data address. */
export function dataAddressOf(file: Blob): Promise<string> {
  return new Promise((done, fail) => {
    const reader = new FileReader();
    reader.onload = () => done(String(reader.result));
    reader.onerror = () => fail(reader.error ?? new Error("The file could not be read."));
    reader.readAsDataURL(file);
  });
}
