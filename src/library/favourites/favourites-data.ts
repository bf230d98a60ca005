import { accountStore } from "../../backend/account-store";
import { publish } from "../../kit/publish";
import { parseJson } from "../../kit/read";
import { type FavouriteItem, favouriteItems } from "./favourite-items";

declare global {
  interface Window {
    /** A stored value, or the fallback when there is none. */
    favoriteRead?: (key: string, fallback?: unknown) => unknown;
    favoriteItems?: () => FavouriteItem[];
  }
}

/** Publishes the member's favourites for other scripts on the page. */
export function favouritesData(): void {
  publish("favoriteRead", (key, fallback) => parseJson(accountStore.read(key)) || fallback);
  publish("favoriteItems", () => favouriteItems());
}
