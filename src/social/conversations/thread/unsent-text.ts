/*
 * Saves the words of a member who has lost access to a conversation: shows what their outbox still
 * holds, to be copied or discarded. The texts are read once, and both buttons work on that
 * reading.
 */
import { draw, html } from "../../../kit/html";
import type { HubContext } from "../../hub/view";
import { button, textBlock } from "../../kit/controls";
import { copy } from "../../kit/copy";
import { onPress } from "../../kit/press";
import { confirm } from "../../kit/sheet";
import { openOutbox } from "./outboxes";

/**
 * Replaces a conversation that the member can no longer open with the text that they wrote there and that was never
 * delivered. Returns whether there was any.
 */
export async function showUnsentText(place: HTMLElement, id: string, hub: HubContext): Promise<boolean> {
  const outbox = await openOutbox(hub.session.userId, id);
  const { messages, draft } = outbox.now();
  // Messages come first and the draft last. Empty ones drop out: "Hello" and a draft of two spaces
  // leave one text.
  const texts = [...messages.map(({ body }) => body), draft.trim()].filter(Boolean);
  // Leaves before anything is drawn, so the caller can still show its own failure.
  if (texts.length === 0) return false;
  hub.setChrome("page");
  draw(
    place,
    html`<section class="talk-left">
      <div class="empty-state">
        <h2>Not available</h2>
        <p>You can’t send messages here any more. This was never delivered:</p>
      </div>
      ${texts.map((text) => html`<div class="card">${textBlock(text)}</div>`)}
      <footer>
        ${button("Copy text", { action: "copy" })}
        ${button("Discard", { look: "danger", action: "discard" })}
      </footer>
    </section>`,
  );
  onPress(place, {
    copy: () => copy(texts.join("\n\n")),
    async discard() {
      const question = { title: "Discard this text?", body: "This is the only copy.", confirmLabel: "Discard" };
      if (!(await confirm({ ...question, danger: true }))) return;
      // Both the messages and the draft have to go, or the same text would turn up at the next
      // opening.
      for (const { clientId } of messages) outbox.discard(clientId);
      outbox.keepDraft("");
      hub.nav.go("messages", {}, { replace: true });
    },
  });
  return true;
}
