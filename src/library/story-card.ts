import type { ContentItem } from "../backend/transport/records";
import { icon } from "../chrome/icons/registry";
import { cssPicture, pictureAddress } from "../kit/address";
import { isolateBidi } from "../kit/bidi";
import { cardList } from "../kit/card-list";
import { closestTo } from "../kit/closest-to";
import { attributes, html, type Markup } from "../kit/html";
import { newId } from "../kit/ids";
import { textOf } from "../kit/read";
import { actionButton } from "../start-story/action-button";
import { openStartDialog } from "../start-story/start-rp";
import { describeCard } from "./favourites/starred-cards";
import { preview } from "./preview";
import { genreTags, storyText } from "./story-description";
import "./story-card.css";

/** Each item keeps the same card element as long as the page is open. */
export const storyCards = cardList(cardMarkup, wire);

/** Marks the cards that are nearly in view: the style sheet loads only their pictures. */
const arrivals = new IntersectionObserver(
  (changes) => {
    for (const { isIntersecting, target } of changes) {
      if (!isIntersecting) continue;
      target.classList.add("near");
      arrivals.unobserve(target);
    }
  },
  { rootMargin: "100%" },
);

function cardMarkup(item: ContentItem): Markup {
  const picture = pictureAddress(item.image);
  const art = picture && {
    style: `background-image: ${cssPicture(picture)}`,
    role: "img",
    "aria-label": item.title,
  };
  // Tells screen readers to which story the buttons belong.
  const id = newId();
  const describedBy = { "aria-describedby": id };
  // A press on the card's picture moves the focus to the card. Otherwise the preview would open with a ring around its
  // Close button, as for the keyboard.
  return html`<article class="story-card" data-kind="${item.kind}" tabindex="-1">
    <div class="story-art" ${art && attributes(art)}></div>
    <div class="story-info">
      <div class="sor-card-title"><h4 id="${id}" aria-level="3">${item.title}</h4></div>
      <div class="byline">By <bdi>${item.author || "Creator"}</bdi></div>
      <p class="story-description">${storyText(item)}</p>
      ${genreTags(item)}
    </div>
    <div class="story-buttons">
      ${item.kind === "scenario" && actionButton("Start", icon("play"), { "data-start": true, ...describedBy }, "strong")}
      ${actionButton("Preview", icon("preview_eye"), { "data-preview": true, ...describedBy })}
    </div>
  </article>`;
}

function wire(card: HTMLElement, item: ContentItem): void {
  const { id, title, tags, image } = item;
  const creator = textOf(item.creator_user_id);
  const subtitle = `By ${isolateBidi(item.author || "Creator")}`;
  arrivals.observe(card);
  describeCard(card, { id, title, subtitle, description: storyText(item), tags, image, creator });
  card.addEventListener("click", (event) => {
    if (closestTo(event, "[data-start]")) openStartDialog(item);
    else if (closestTo(event, "[data-preview], .story-art, .story-info")) preview(item);
  });
}
