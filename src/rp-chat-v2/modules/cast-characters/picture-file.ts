import { dataAddressOf } from "../../../kit/picture-file";

const MAX_SIZE = 4 * 1024 * 1024;

/** Lets the member choose a picture on their device. Returns it as a data address, or null when they choose none. */
export async function pictureOnDevice(): Promise<string | null> {
  const file = await chosenFile();
  if (!file) return null;
  if (!file.type.startsWith("image/")) throw new Error("Choose an image file.");
  if (file.size > MAX_SIZE) throw new Error("Choose a picture under 4 MB.");
  return dataAddressOf(file);
}

function chosenFile(): Promise<File | null> {
  const chooser = document.createElement("input");
  chooser.type = "file";
  chooser.accept = "image/*";
  return new Promise((choose) => {
    chooser.addEventListener("change", () => choose(chooser.files?.[0] ?? null));
    chooser.addEventListener("cancel", () => choose(null));
    chooser.click();
  });
}
