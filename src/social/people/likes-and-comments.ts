import "./likes-and-comments.css";
import { elementOf, html } from "../../kit/html";
import { onPress } from "../kit/press";
import { commentThread } from "./comments";
import { changeLike, likeRow, likesInWords } from "./likes";

/** The likes and comments of a creation. Resolves once both have loaded or failed. */
export async function likesAndComments(
  place: HTMLElement,
  { contentId, focus }: { contentId: string; focus?: string | undefined },
): Promise<void> {
  const likes = elementOf(html`<div class="social-likes"></div>`);
  const thread = await commentThread(contentId);
  onPress(likes, {
    async like(control) {
      const { count } = await changeLike(control);
      const likeCount = likes.querySelector("[data-likes]");
      if (likeCount) likeCount.textContent = likesInWords(count);
    },
  });
  place.append(likes, thread.element);
  await Promise.all([likeRow(likes, contentId), thread.load()]);
  // Waits until the hub has put this view on the page, which happens after this function ends.
  if (focus === "comments") setTimeout(() => thread.field.scrollIntoView({ block: "center" }));
}
