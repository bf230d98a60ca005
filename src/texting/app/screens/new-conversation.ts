/*
 * Starts a one-on-one or group chat with characters of the current scenario. `form` holds the
 * kind, the search, the group name and the chosen people; `pressed` and `typed` change it and
 * `screen` draws it. `create` sends the request and opens the resulting chat. Before it makes a
 * group, it looks for one left by an earlier try, using `groupOf` as the key, so a retry after a
 * lost answer needn't make a second group.
 */
import { attributes, html } from "../../../kit/html";
import { allFit } from "../../../kit/text-limits";
import { callTexting } from "../../client";
import { avatar, idPath, includes, search, tabs } from "../controls";
import { head } from "../head";
import { readScenario } from "../scenarios";
import type { OpenScreen } from "../shell";
import { toast } from "../toast";
import { rememberTries } from "../tries";

const KINDS = [
  ["direct", "One-on-One"],
  ["group", "Group"],
] as const;

/** Two groups with the same name and the same people count as one. */
const groupOf = (title: string, people: readonly string[]): string => JSON.stringify([title, [...people].sort()]);

export const newConversation: OpenScreen = async (texting, [id = ""]) => {
  const { participants, threads } = await readScenario(id);
  void texting.presence.enter(id);
  // For a one-on-one chat `chosen` holds at most one id, and for a group any number. `pressed`
  // keeps to this.
  const form = texting.keep(() => ({
    kind: "direct",
    query: "",
    title: "",
    chosen: [] as string[],
    isCreating: false,
  }));

  const tries = rememberTries(`group:${id}`, {
    before: threads.map((thread) => thread.id),
    // Reads the scenario again, because the `threads` loaded on opening can't contain a group made
    // since.
    rows: async () => (await readScenario(id)).threads,
    // Must build its key in the same way as `create`, or an earlier group wouldn't be recognized.
    describe: ({ title, member_ids }) => groupOf(title ?? "", member_ids),
  });

  async function create(): Promise<void> {
    // Together with the next line this blocks a second press while a request is running.
    if (form.isCreating) return;
    form.isCreating = true;
    try {
      const { kind, chosen, title } = form;
      const given = { scenario_id: id, kind, participant_ids: chosen, title };
      // A function and not a running request, so nothing is sent if an earlier group is found.
      const open = () => callTexting<{ thread: { id: string; reused?: boolean } }>("create_thread", given);
      // False for a one-on-one chat, which needs no key. For a group the title is trimmed, cut to
      // 80 characters and replaced by "Group chat" if blank. " Friends " with the people b and a
      // gives `["Friends",["a","b"]]`.
      const group = kind === "group" && groupOf(title.trim().slice(0, 80) || "Group chat", chosen);
      const made = group && (await tries.findResult(group));
      // A group found earlier comes as a bare id and is wrapped to look like a reply. A new group
      // is made through `tries`, and a one-on-one chat is requested directly.
      const { thread } = made ? { thread: { id: made } } : await (group ? tries.make(group, open) : open());
      if (!texting.isHere()) return;
      // A wrapped id has no `reused` field, hence the check with `in` before reading it.
      if ("reused" in thread && thread.reused) toast("Opened your existing chat.");
      texting.go(idPath("t", thread.id));
    } catch (failure) {
      texting.fail(failure);
    } finally {
      // Also runs after the early return above, so the form can't stay blocked.
      form.isCreating = false;
    }
  }

  // The search hides rows but doesn't touch `chosen`, so someone selected earlier still takes part
  // while out of sight. The name field appears for groups only.
  const screen = ({ kind, query, title, chosen }: typeof form) => html`
    ${head({
      back: idPath("s", id),
      eyebrow: "Texting RP",
      title: "New Conversation",
      sub: "Start a new chat within this scenario.",
    })}
    ${tabs("kind", "kind", KINDS, kind)}
    ${search("Search characters", "Search characters…", "new-conversation-search", query)}
    ${
      kind === "group" &&
      html`<input type="text" name="title" aria-label="Group name" placeholder="Group name" data-draft maxlength="80"
        data-testid="new-group-name" autocomplete="off" ${attributes({ value: title })}>`
    }
    <div class="tx-list" data-testid="new-conversation-list">
      ${participants
        .filter(({ name }) => includes(name, query))
        .map(({ id: person, name, summary, avatar_url }) => {
          const isChosen = chosen.includes(person);
          return html`<button type="button" class="tile tx-item" data-act="select" data-name="${person}"
              data-key="${person}" data-testid="select-${person}" aria-pressed="${String(isChosen)}"
              aria-label="${isChosen ? "Remove" : "Add"} ${name}">
            ${avatar(avatar_url, "medium")}
            <span><strong>${name}</strong><small>${summary}</small></span>
            <span class="tx-tick" aria-hidden="true">${isChosen ? "✓" : "+"}</span>
          </button>`;
        })}
    </div>
    <p class="muted">
      These chats stay inside the current Texting RP scenario. Only characters from this scenario can be added.
    </p>
    <footer class="tx-foot">
      <button type="button" class="btn primary" data-act="create" data-testid="create-chat">Create Chat →</button>
    </footer>
  `;

  return {
    draw: () => screen(form),
    pressed(act, { name = "" }) {
      // Checks the lengths of the texts on the page first. If something doesn't fit, no request is
      // made.
      if (act === "create") return allFit(document) && create();
      const { kind, chosen } = form;
      // A group's selection could break the limit of one person in a direct chat, so changing the
      // kind starts with nobody chosen. Below, a second press removes a person, and a first press
      // adds to a group but replaces the choice in a direct chat.
      if (act === "kind") Object.assign(form, { kind: name, chosen: [] });
      else if (chosen.includes(name)) form.chosen = chosen.filter((each) => each !== name);
      else form.chosen = kind === "group" ? [...chosen, name] : [name];
      texting.draw();
    },
    typed({ name, value }) {
      // The group name and the search are the two text fields here, so whatever isn't the title is
      // the search.
      if (name === "title") form.title = value;
      else form.query = value;
      texting.draw();
    },
  };
};
