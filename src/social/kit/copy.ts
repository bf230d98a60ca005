import { copyText } from "../../kit/copy-text";
import { toast } from "./toast";

/** Copies the text and tells the member whether that worked. */
export async function copy(text: string): Promise<void> {
  const isCopied = await copyText(text);
  toast(isCopied ? "Copied." : "Couldn’t copy the text.", isCopied ? "info" : "error");
}
