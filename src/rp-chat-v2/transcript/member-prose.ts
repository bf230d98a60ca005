import { rpProse } from "../../chat-ui/ui-components";
import { html, type Markup } from "../../kit/html";

/** Shows the member's messages like the replies: narration in italics, spoken words plain. */
export const memberProse = (text: string): Markup =>
  html`${text
    .split("\n")
    .filter((line) => line !== "")
    .map((line) => {
      const asWritten = rpProse(line);
      // With asterisks, the member has chosen the emphasis themselves.
      return String(asWritten).includes("<em>")
        ? asWritten
        : html`<p>${splitAtQuotes(line).map(emphasiseNarration)}</p>`;
    })}`;

const splitAtQuotes = (line: string): string[] => line.split(/(“[^”]*”|"[^"]*")/).filter((part) => part !== "");

const emphasiseNarration = (part: string) => (/^[“"]/.test(part) ? part : html`<em>${part}</em>`);
