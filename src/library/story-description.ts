import type { ContentItem } from "../backend/transport/records";
import { html, type Markup } from "../kit/html";

/** The description of an item, for its card and its preview. */
export const storyText = (item: ContentItem): string => item.description || item.summary || "";

export const genreTags = ({ tags }: ContentItem): Markup =>
  html`<div class="genre-tags">${(tags ?? [])
    .slice(0, 4)
    .map((tag) => html`<span class="genre-tag">${tag}</span>`)}</div>`;
