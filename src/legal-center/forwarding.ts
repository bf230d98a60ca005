import { pageAddress } from "../kit/address";

/** The older address of the legal centre: its links lead on with all they ask for. */
export function toLegalCentre(): void {
  const centre = new URL(pageAddress("legal-center/index"));
  centre.search = location.search;
  location.replace(centre.href);
}
