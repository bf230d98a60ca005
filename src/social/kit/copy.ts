import { copyText } from "../../kit/copy-text";
import { toast } from "./toast";

/** Copies the words and says whether they were. */
export async function copy(text: string): Promise<void> {
  const isCopied = await copyText(text);
  toast(isCopied ? "Copied." : "Couldn’t copy the text.", isCopied ? "info" : "error");
}
