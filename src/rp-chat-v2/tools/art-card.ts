import "./art-card.css";
import { storyPicture } from "../../chat-ui/story-picture";
import { html, type Markup } from "../../kit/html";

/** A picture of the story with text on it. Without a picture, only the text is shown. */
export function artCard(art: string, alternative: string, words: Markup): Markup {
  const address = storyPicture(art);
  return html`<section class="art-card">
    ${address && html`<img src="${address}" alt="${alternative}" decoding="async">`}
    <div class="${address ? "art-words on-picture" : "art-words"}">${words}</div>
  </section>`;
}
