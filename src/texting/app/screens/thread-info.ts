/*
 * Shows who takes part in one conversation and lets the member rename a group, mute the chat or
 * delete it. The address holds just the thread's id, so its scenario is looked up first, and the
 * thread and its people are then picked from that scenario. Renaming and muting share one path:
 * the service's answer replaces `thread`, and the next drawing shows it.
 */
import { rowArrow } from "../../../chrome/icons/registry";
import { attributes, html } from "../../../kit/html";
import { pluralize } from "../../../kit/pluralize";
import { fits } from "../../../kit/text-limits";
import { callTexting } from "../../client";
import type { TextingThread } from "../../core/records";
import { avatar, idPath, switchRow } from "../controls";
import { head } from "../head";
import { readScenario, scenarioIdFor } from "../scenarios";
import type { OpenScreen } from "../shell";
import { toast } from "../toast";

export const threadInfo: OpenScreen = async (texting, [id = ""]) => {
  const scenarioId = await scenarioIdFor(id);
  const { scenario, participants, threads } = await readScenario(scenarioId);
  const found = threads.find((thread) => thread.id === id);
  // Rejects the opening before presence is entered, and the shell then decides what to show
  // instead.
  if (!found) throw new Error("Conversation not found.");
  void texting.presence.enter(scenarioId);
  // Changes replace this variable, while `people` and `isGroup` stay as they were on opening.
  let thread: TextingThread = found;
  const people = participants.filter((person) => found.member_ids.includes(person.id));
  const isGroup = thread.kind === "group";

  // `doneText` receives the updated thread, so the message reports what the service stored and not
  // what was asked for.
  async function change(given: object, doneText: (now: TextingThread) => string): Promise<void> {
    try {
      const answer = await callTexting<{ thread: TextingThread }>("update_thread", { thread_id: id, ...given });
      thread = answer.thread;
      // `toast` needs this check because it isn't tied to the visit, whereas `texting.draw` and
      // `texting.fail` check for themselves.
      if (texting.isHere()) toast(doneText(thread));
      texting.draw();
    } catch (failure) {
      texting.fail(failure);
    }
  }

  async function remove(): Promise<void> {
    if (!texting.isConfirmed("delete-chat")) return;
    try {
      await callTexting("delete_thread", { thread_id: id });
      // The chat is gone by now either way; this only keeps a late answer from moving a member who
      // has left.
      if (!texting.isHere()) return;
      toast("Chat deleted.");
      // The scenario still exists, so the member returns to it and presence isn't ended here.
      texting.go(idPath("s", scenarioId));
    } catch (failure) {
      texting.fail(failure);
    }
  }

  return {
    // "Chat" appears if no participant matches the thread's members, or a group has a null title.
    // An empty group title stays empty, since `??` doesn't replace it.
    draw: () => html`
      ${head({
        back: idPath("t", id),
        title: (isGroup ? thread.title : people[0]?.name) ?? "Chat",
        sub: isGroup ? `${pluralize(people.length, "character")} + you` : "Contact info",
      })}
      <section class="tx-section">
        <h2>${isGroup ? "Participants" : "Character"}</h2>
        ${people.map(
          ({ name, summary, avatar_url }) =>
            html`<div class="tile tx-item">
              ${avatar(avatar_url, "medium")}
              <span><strong>${name}</strong><small>${summary}</small></span>
            </div>`,
        )}
      </section>
      <section class="tx-section">
        <h2>Conversation</h2>
        ${
          isGroup &&
          html`<label class="field">
            <span>Group name</span>
            <input type="text" name="title" maxlength="80" data-testid="rename-group" autocomplete="off"
              ${attributes({ value: thread.title })}>
          </label>`
        }
        ${switchRow("mute", "Mute (no background messages)", thread.muted, "toggle-mute")}
        <button type="button" class="tile tx-row danger" data-act="delete" data-testid="delete-chat">
          Delete chat
        </button>
      </section>
      <section class="tx-section">
        <h2>Scenario</h2>
        <p>${scenario.description || "No description."}</p>
        <button type="button" class="tile tx-row" data-go="${idPath("s", scenarioId, "settings")}"
          data-testid="open-scenario-settings"><span>Scenario settings</span>${rowArrow()}</button>
      </section>
    `,
    pressed(act) {
      if (act === "delete") return remove();
      const doneText = ({ muted }: TextingThread) => (muted ? "Muted — no background messages here." : "Unmuted.");
      // With `muted` false, this sends true, and an answer with `muted` true gives the "Muted"
      // text.
      return change({ muted: !thread.muted }, doneText);
    },
    typed(field, isDone) {
      // Nothing is sent while the name is still being typed, nor if `fits` turns it down. The
      // `instanceof` test narrows the type, as a field may also be a text area or a select.
      if (!isDone || field.name !== "title" || !(field instanceof HTMLInputElement) || !fits(field)) return;
      return change({ title: field.value }, () => "Group renamed.");
    },
  };
};
