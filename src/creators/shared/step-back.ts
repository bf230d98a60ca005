import { currentPage, pageAddress } from "../../kit/address";

/**
 * The Back button at a step's foot. `noRoom` says why it can't lead back while the device has no room for the draft.
 */
export interface StepBack {
  to: string;
  label: string;
  noRoom?: string;
}

/** The address of another step where something has to be corrected. `at` is a place on that page. */
export const correctionAddress = (page: string, at = ""): string =>
  pageAddress(page, { from: currentPage().split("/").pop() ?? "" }, at);

/** The page from which the member came to correct something here. The cast chooser passes it on. */
export const cameFrom = (): string | null => new URLSearchParams(location.search).get("from");

/** Members who came from another page to correct something go back to that page, not to the previous step. */
export function backOf(own: StepBack): StepBack {
  const from = cameFrom() ?? "";
  return /^[a-z-]+$/.test(from) ? { to: own.to.replace(/[^/]+$/, from), label: "Go back" } : own;
}
