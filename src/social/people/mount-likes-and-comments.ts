/*
 * Publishes a global function that shows a creation's likes and comments inside an element of the
 * calling page. Elements with `data-opens` lead to the social page, carrying their query along.
 */
import { pageAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import { findPublished, publish } from "../../kit/publish";
import { likesAndComments } from "./likes-and-comments";

const COMPONENTS = { mountLikesAndComments };

declare global {
  interface Window {
    RerozoraSocialComponents?: typeof COMPONENTS;
  }
}

/** For pages that show a creation outside the hub. */
export const socialComponents = (): void => void publish("RerozoraSocialComponents", COMPONENTS);

/** Does nothing while the social layer isn't connected. */
async function mountLikesAndComments(root: HTMLElement, contentId: string): Promise<void> {
  if (findPublished("RerozoraSocialData")?.mode() === "disconnected") return;
  // One listener on the root also covers elements added later. Clicks outside `data-opens`
  // elements pass through untouched.
  root.addEventListener("click", (event) => {
    const query = closestTo(event, "[data-opens]")?.dataset.opens;
    if (!query) return;
    event.stopPropagation();
    location.assign(pageAddress("social") + query);
  });
  await likesAndComments(root, { contentId });
}
