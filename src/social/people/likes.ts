/*
 * Draws the like button with its count and changes a like through the service. The button carries
 * the state: `changeLike` reads the creation's id and the current choice from its attributes, then
 * writes the service's answer back. It also returns that answer, so a caller can update a count
 * shown elsewhere.
 */
import { icon } from "../../chrome/icons/registry";
import { html, type Markup } from "../../kit/html";
import { socialLayer } from "../data";
import { count } from "../kit/format";
import { load } from "../kit/states";
import type { LikeSummary } from "../records";

/** Needs `like: changeLike` in the `onPress` of its place. */
export const likeButton = ({ contentId, count: likes, likedByMe }: LikeSummary): Markup =>
  html`<button type="button" class="social-like" data-action="like" data-value="${contentId}"
      aria-pressed="${String(likedByMe)}" aria-label="${likedByMe ? "Unlike" : "Like"}, ${likesInWords(likes)}">
    ${icon("likes")}
    <span>${count(likes)}</span>
  </button>`;

/** Changes the button only once the service has answered, and then shows the service's count. */
export async function changeLike(control: HTMLElement): Promise<LikeSummary> {
  const button = control as HTMLButtonElement;
  // Noted first, because disabling a focused button can take the focus away.
  const hadFocus = button === document.activeElement;
  button.disabled = true;
  try {
    // Asks for the opposite of what the button shows: `true` sends false, anything else sends
    // true.
    const now = await socialLayer().setLike(button.dataset.value ?? "", button.ariaPressed !== "true");
    button.ariaPressed = String(now.likedByMe);
    button.ariaLabel = `${now.likedByMe ? "Unlike" : "Like"}, ${likesInWords(now.count)}`;
    const number = button.querySelector("span");
    if (number) number.textContent = count(now.count);
    return now;
  } finally {
    button.disabled = false;
    // Focus on the body means that nothing else has taken it. If the member has moved on in the
    // meantime, the focus stays there.
    if (hadFocus && document.activeElement === document.body) button.focus({ preventScroll: true });
  }
}

export const likesInWords = (likes: number): string => (likes === 1 ? "1 like" : `${count(likes)} likes`);

/** The like button, with the number of likes in words. */
export const likeRow = (place: HTMLElement, contentId: string): Promise<unknown> =>
  load(place, async () => {
    const summary = await socialLayer().getLikes(contentId);
    return html`${likeButton(summary)}<span data-likes>${likesInWords(summary.count)}</span>`;
  });
