import { pageAddress } from "../kit/address";

/** Redirects from the legal centre's old address to the new one, with all parameters. */
export function redirectToLegalCentre(): void {
  const centre = new URL(pageAddress("legal-center/index"));
  centre.search = location.search;
  location.replace(centre.href);
}
