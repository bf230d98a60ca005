import { dressPage } from "../../kit/passes";

/** The member's own messages read like the replies: narration is emphasised, spoken words are plain. */
export const userMessageFormat = (): void => dressPage("spoken-words", formatUserProse);

function formatUserProse(): void {
  for (const line of document.querySelectorAll<HTMLElement>("#app .user-bubble .prose p:not([data-user-formatted])")) {
    line.dataset.userFormatted = "true";
    // Whoever writes asterisks has chosen the emphasis themselves.
    if (!line.querySelector("em")) line.replaceChildren(...spokenAndTold(line.textContent ?? "").map(element));
  }
}

interface Run {
  text: string;
  isSpoken: boolean;
}

export const spokenAndTold = (text: string): Run[] =>
  text
    .split(/(“[^”]*”|"[^"]*")/)
    .filter((run) => run !== "")
    .map((run) => ({ text: run, isSpoken: /^[“"]/.test(run) }));

function element({ text, isSpoken }: Run): Node {
  if (isSpoken) return document.createTextNode(text);
  const told = document.createElement("em");
  told.textContent = text;
  return told;
}
