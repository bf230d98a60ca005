/*
 * Rescues undelivered words from the outbox of a conversation that is closed to the member. It
 * gathers the messages there and the draft into one list of texts, shows them as cards and lets
 * the member copy or discard them. With nothing to rescue it leaves the page untouched and returns
 * false.
 */
import { draw, html } from "../../../kit/html";
import type { HubContext } from "../../hub/view";
import { button, textBlock } from "../../kit/controls";
import { copy } from "../../kit/copy";
import { onPress } from "../../kit/press";
import { confirm } from "../../kit/sheet";
import { openOutbox } from "./outboxes";

/**
 * In place of a conversation that the member can't open any more: what they had written there and never arrived is
 * still theirs. Returns whether there is any.
 */
export async function showLeftWords(place: HTMLElement, id: string, hub: HubContext): Promise<boolean> {
  const outbox = await openOutbox(hub.session.userId, id);
  const { messages, draft } = outbox.now();
  // The draft comes last, and blank texts are left out: one message "Hi" and a draft of two spaces
  // give just "Hi".
  const texts = [...messages.map(({ body }) => body), draft.trim()].filter(Boolean);
  if (texts.length === 0) return false;
  hub.setChrome("page");
  draw(
    place,
    html`<section class="talk-left">
      <div class="empty-state">
        <h2>Not available</h2>
        <p>You can’t write in this conversation any more. This was never delivered:</p>
      </div>
      ${texts.map((text) => html`<div class="card">${textBlock(text)}</div>`)}
      <footer>
        ${button("Copy text", { action: "copy" })}
        ${button("Discard", { look: "danger", action: "discard" })}
      </footer>
    </section>`,
  );
  onPress(place, {
    // The texts are joined with a blank line between them, in the order of the cards.
    copy: () => copy(texts.join("\n\n")),
    async discard() {
      const question = { title: "Discard these words?", body: "Nobody else has them.", confirmLabel: "Discard" };
      if (!(await confirm({ ...question, danger: true }))) return;
      for (const { clientId } of messages) outbox.discard(clientId);
      // The draft is kept apart from the messages, so it has to be emptied as well, or it would
      // turn up here again.
      outbox.keepDraft("");
      hub.nav.go("messages", {}, { replace: true });
    },
  });
  return true;
}
