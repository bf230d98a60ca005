import { html, type Markup } from "../kit/html";

const ADDRESS = /(https:\/\/[^\s<>"]*[^\s<>"'.,;:!?)\]}])/i;

/** Plain text from the service, in which https addresses become links. Other addresses stay text. */
export const linkedText = (text: string): Markup =>
  html`${text
    .split(ADDRESS)
    .map((part, at) =>
      at % 2 ? html`<a href="${part}" target="_blank" rel="noopener noreferrer">${part}</a>` : part,
    )}`;
