import { currentPage, pageAddress } from "../../kit/address";

/** Where the arrow at a step's foot leads, and why it stays shut while the device has no room for the draft. */
export interface StepBack {
  to: string;
  label: string;
  noRoom?: string;
}

/** The address of another step, in which something is to be mended. `at` is a place there. */
export const toMend = (page: string, at = ""): string =>
  pageAddress(page, { from: currentPage().split("/").pop() ?? "" }, at);

/** The page from which something is mended here. The choice of a cast hands it on. */
export const cameFrom = (): string | null => new URLSearchParams(location.search).get("from");

/** Whoever came from another page of the creator to mend something goes back there, and not to the step before. */
export function backOf(own: StepBack): StepBack {
  const from = cameFrom() ?? "";
  return /^[a-z-]+$/.test(from) ? { to: own.to.replace(/[^/]+$/, from), label: "Go back" } : own;
}
