import { html, type Markup } from "../kit/html";

const ADDRESS = /(https:\/\/[^\s<>"]*[^\s<>"'.,;:!?)\]}])/i;

/** Plain text of the service in which https addresses, and no others, can be followed. */
export const linkedText = (text: string): Markup =>
  html`${text
    .split(ADDRESS)
    .map((part, at) =>
      at % 2 ? html`<a href="${part}" target="_blank" rel="noopener noreferrer">${part}</a>` : part,
    )}`;
