/*
 * Lists the conversations of one scenario and keeps the list up to date while the screen is open.
 * The scenario is read first, then the member's presence in it is announced. `open` holds the
 * latest reading: the repeated task under `every` replaces it when something has changed, and
 * `draw` filters it and hands each conversation to `thread`. The chosen filter is kept apart from
 * it in page state, so a new reading doesn't reset it.
 */
import { icon } from "../../../chat-ui/ui-components";
import { html, type Markup } from "../../../kit/html";
import { pluralize } from "../../../kit/pluralize";
import { avatar, idPath, PEN, tabs } from "../controls";
import { head } from "../head";
import { pageState } from "../page-state";
import { type ListedThread, type OpenScenario, readScenario } from "../scenarios";
import type { OpenScreen } from "../shell";
import { shortTime, storyTime } from "../times";

/**
 * The first item is the value kept in `chosen.filter` and compared in `draw`. The second is the
 * label on the tab.
 */
const FILTERS = [
  ["all", "All"],
  ["unread", "Unread"],
  ["groups", "Groups"],
] as const;

/** The pictures of the people in a chat. A group shows the first three. */
export const avatars = (people: readonly { name: string; avatar_url?: string }[]): Markup =>
  html`<span class="tx-faces">${people.slice(0, 3).map(({ avatar_url }) => avatar(avatar_url, "medium"))}</span>`;

export const inbox: OpenScreen = async (texting, [id = ""]) => {
  // Comes before `enter`, so a scenario that can't be read is never entered.
  let open = await readScenario(id);
  void texting.presence.enter(id);
  // The scenario's id is part of the key, which gives each scenario a filter of its own.
  const chosen = pageState(`inbox:${id}`, () => ({ filter: "all" }));
  const settings = idPath("s", id, "settings");

  function thread(
    { participants }: OpenScenario,
    { id: threadId, kind, title, member_ids, last, unread, muted }: ListedThread,
  ): Markup {
    // Keeps the order of the scenario's participants, not that of `member_ids`. This order decides
    // which faces a group shows.
    const people = participants.filter((person) => member_ids.includes(person.id));
    // Searches all participants, not just the members of this chat. A sender who isn't found is
    // called "Unknown".
    const sender = participants.find((person) => person.id === last?.participant_id)?.name ?? "Unknown";
    // The member's own last message starts with "You: " in both kinds of chat. Another sender is
    // named only in a group, as in "Mira: On my way", because a direct chat already has the name
    // as its title.
    const from = last?.sender_kind === "persona" ? "You: " : kind === "group" && last ? `${sender}: ` : "";
    return html`<button type="button" class="${unread > 0 ? "tile tx-item unread" : "tile tx-item"}"
        data-go="${idPath("t", threadId)}" data-key="${threadId}" data-testid="thread-${threadId}">
      ${avatars(kind === "group" ? people : people.slice(0, 1))}
      <span>
        <strong>${kind === "group" ? title : (people[0]?.name ?? "Chat")}</strong>
        <small>${last ? `${from}${last.body}` : "No messages yet"}</small>
      </span>
      <span class="tx-side">
        <small>${shortTime(last?.created_at)}</small>
        ${unread > 0 && html`<span class="tx-badge" data-testid="unread-${threadId}">${unread}</span>`}
        ${muted && html`<small>Muted</small>`}
      </span>
    </button>`;
  }

  return {
    every: [
      8000,
      async () => {
        const now = await readScenario(id);
        // Most of the screen would be rebuilt for nothing if the data is the same. Comparing the
        // JSON text covers nested changes such as a new last message or unread count.
        if (JSON.stringify(now) === JSON.stringify(open)) return;
        open = now;
        texting.draw();
      },
    ],
    draw() {
      const { scenario, threads } = open;
      const { filter } = chosen;
      // "all" passes everything, "groups" goes by kind, and any other value is treated as
      // "unread". The count beside the tabs uses `threads`, so it doesn't shrink with the filter.
      const shown = threads.filter(
        ({ kind, unread }) => filter === "all" || (filter === "groups" ? kind === "group" : unread > 0),
      );
      return html`
        ${head({
          back: "/",
          eyebrow: "Texting RP",
          title: scenario.title,
          sub: scenario.description.slice(0, 80),
          actions: html`<button type="button" class="btn icon-button" data-go="${settings}"
            data-testid="scenario-settings" aria-label="Scenario settings">${icon("dots")}</button>`,
        })}
        <div class="tx-clock">
          <span data-testid="inbox-story-clock">Story time: ${storyTime(scenario)}</span>
          <button type="button" class="btn text-link" data-go="${settings}" data-testid="inbox-time-skip">
            Time skip
          </button>
        </div>
        <div class="tx-bar">
          ${tabs("filter", "inbox-filter", FILTERS, filter)}
          <small data-testid="chat-count">${pluralize(threads.length, "chat")}</small>
        </div>
        <div class="tx-list" data-testid="inbox-list">
          ${shown.map((each) => thread(open, each))}
          ${shown.length === 0 && html`<p class="muted">No conversations here yet.</p>`}
        </div>
        <button type="button" class="btn primary tx-new" data-go="${idPath("s", id, "new")}"
          data-testid="new-conversation" aria-label="New conversation">${PEN}</button>
      `;
    },
    // A press without a name falls back to showing all chats.
    pressed(_act, { name = "all" }) {
      chosen.filter = name;
      texting.draw();
    },
  };
};
