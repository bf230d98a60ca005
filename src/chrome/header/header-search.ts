import { pageAddress } from "../../kit/address";
import { whenRevealed } from "../../kit/revealed";
import { brandTools } from "./brand-header";
import { headerButton } from "./header-actions";

/** Search, first in the header of every page. `?search=1` puts the cursor into the page's own search field. */
export function headerSearch(): void {
  const header = document.querySelector(".official-brand");
  if (!header) return;
  const tools = brandTools(header);
  if (!tools.querySelector(".global-header-search")) {
    const search = headerButton("Search", "search", pageAddress("global-search", { kind: "all" }));
    search.classList.add("global-header-search");
    tools.prepend(search);
  }
  for (const own of tools.querySelectorAll("#focus-search")) own.remove();
  if (new URLSearchParams(location.search).get("search") !== "1") return;
  whenRevealed(() => document.querySelector<HTMLInputElement>('input[type="search"]')?.focus());
}
