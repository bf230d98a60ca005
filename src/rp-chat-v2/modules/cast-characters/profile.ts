/*
 * Draws the detail pane of one character: a head with portrait and presence, a row of tabs, the
 * open tab's content and, below every tab, quick actions and connected records. The open tab's
 * title selects a drawing function from a table, and small helpers give blocks, fact lists and
 * buttons a common form. Clicks aren't handled here; buttons only carry data-action or data-tab
 * names. Link counts are read from the member's loosely typed links, and some texts and rows
 * depend on whether the screen is drawn in a story.
 */
import { icon } from "../../../chat-ui/ui-components";
import { attributes, html, type Markup, type MarkupValue } from "../../../kit/html";
import { pluralize } from "../../../kit/pluralize";
import { looseTextOf, recordOf } from "../../../kit/read";
import { avatar } from "../frame/avatar";
import { isDrawnInStory, storyOrStandalone } from "../frame/story-or-standalone";
import type { CastMember, Presence } from "./cast";
import { presenceBadge } from "./presence-badge";

/**
 * Each title is at once the visible label, the data-tab value and the key into TABS, so rewording
 * a label also changes the value that a click reports. The type derived from this list makes the
 * compiler demand a drawing function for a newly added title.
 */
export const PROFILE_TABS = ["Overview", "Details", "Background", "Relationships", "Timeline", "World Bible"] as const;
export type ProfileTab = (typeof PROFILE_TABS)[number];

/** Everything about one member of the cast. */
export const profile = (member: CastMember, tab: ProfileTab, picture: string): Markup =>
  html`<section class="scc-profile" aria-label="Selected character details">
    <button type="button" class="btn module-to-list" data-action="back-roster">${icon("back")}Cast</button>
    <header class="scc-head">
      ${avatar(member.name, picture, "scc-portrait")}
      <div>
        <h2>${member.name}</h2>
        <p>${member.role || "Role not recorded"}</p>
        ${presenceBadge(member.presence)}
        <div class="scc-actions">${action("studio", "Character Studio")}${action("remove", "Remove from RP")}</div>
      </div>
    </header>
    <div class="module-tabs" role="group" aria-label="Character details">
      ${PROFILE_TABS.map((title) => {
        const isCurrent = title === tab;
        return html`<button type="button" class="btn ${isCurrent && "is-active"}" data-tab="${title}"
          data-key="${title}" aria-pressed="${String(isCurrent)}">${title}</button>`;
      })}
    </div>
    <div data-key="${tab}">${TABS[tab](member, picture)}</div>
    ${side(member)}
    ${connectedRecords(member)}
  </section>`;

/**
 * The extra attributes serve cases such as a button that reads only "Edit", where an aria-label
 * says what is edited.
 */
const action = (name: string, label: MarkupValue, extra: Parameters<typeof attributes>[0] = {}): Markup =>
  html`<button type="button" class="btn scc-sub-button" data-action="${name}" ${attributes(extra)}>${label}</button>`;

/**
 * The head goes into the block's header next to the title, which is where the Overview tab puts
 * its edit buttons.
 */
const block = (title: string, body: MarkupValue, head: Markup | null = null): Markup =>
  html`<section class="scc-profile-block"><header><h3>${title}</h3>${head}</header>${body}</section>`;

/**
 * Only an empty text counts as missing and brings up the muted sentence.
 */
const textOr = (text: string, missing: string): Markup =>
  text ? html`<p class="scc-words">${text}</p>` : html`<p class="muted">${missing}</p>`;

/**
 * Values may be markup as well as text, which lets the scene state row hold a presence badge.
 */
const facts = (rows: readonly (readonly [string, MarkupValue])[]): Markup =>
  html`<dl class="scc-facts">${rows.map(([name, value]) => html`<div><dt>${name}</dt><dd>${value}</dd></div>`)}</dl>`;

/**
 * The key type is unknown so that any sourceType can be looked up without checking it first. A
 * source without an entry gives undefined, for which the Details tab falls back to "Linked
 * character".
 */
const SOURCES = new Map<unknown, string>([
  ["library", "Your character library"],
  ["rp", "RP-only character"],
]);

/** How many records of another screen are linked to the character. Null if the host doesn't say. */
const countLinked = ({ links }: CastMember, kind: string): number | null => {
  // Only a real number is accepted; a missing entry or a text such as "3" gives null. Callers can
  // thus tell "not stated" (null) from "none" (0).
  const count = recordOf(links)[kind];
  return typeof count === "number" ? count : null;
};

/**
 * Zero is still a stated count and goes through pluralize; only null brings up the other sentence.
 * With 3 and "relationship", the call is pluralize(3, "linked relationship record").
 */
const linkedText = (count: number | null, what: string, otherwise: string): Markup =>
  html`<p>${count === null ? otherwise : `${pluralize(count, `linked ${what} record`)}.`}</p>`;

/**
 * The functions run only when a tab is drawn, so profile can refer to this table although it is
 * defined further down, and the story or standalone wording is chosen anew at each drawing.
 */
const TABS: Record<ProfileTab, (member: CastMember, picture: string) => Markup> = {
  // The only tab that uses the picture. Its two edit buttons, for the notes and for the portrait,
  // send the same "edit" action, so the action alone doesn't tell which block was clicked.
  Overview: ({ name, role, presence, notes }, picture) =>
    html`
      <div class="scc-said-above">
        ${facts([
          ["Name", name],
          ["Role", role || "Not recorded"],
          ["Scene state", html`${presenceBadge(presence)} · Automatically tracked`],
        ])}
      </div>
      ${block(
        "RP Character Notes",
        textOr(notes, "No RP-only notes yet. Add them without editing the shared library character."),
        action("edit", html`${icon("edit")}Edit`, { "aria-label": "Edit character notes" }),
      )}
      ${block(
        "Portrait",
        html`<div class="scc-picture-row">
          ${avatar(name, picture)}
          ${action("portrait", html`${icon("change_artwork")}Choose Picture`)}
          ${action("generate-portrait", html`${icon("spark")}Generate Picture`)}
        </div>`,
        action("edit", html`${icon("edit")}Change`),
      )}
    `,
  // A member without recorded variants counts as one, because 0 || 1 is 1; three ids give 3. The
  // shared identity row is left out in a story, and elsewhere a null identity is shown as pending.
  Details: ({ profile: { details }, sourceType, identityId, variantIds }) =>
    block(
      "Character Details",
      html`${textOr(looseTextOf(details), "No details have been established yet.")}
        ${facts([
          ["Source", SOURCES.get(sourceType) ?? "Linked character"],
          ...(isDrawnInStory() ? [] : ([["Shared identity", identityId ?? "Pending identity review"]] as const)),
          ["Known variants", `${variantIds.length || 1} (Texting/VIP versions unified by identity)`],
        ])}${action("edit", html`${icon("edit")}Edit Details`)}`,
    ),
  // The background comes from the loosely typed profile, so it is turned into text before textOr
  // decides whether there is anything to show.
  Background: ({ profile: { background } }) =>
    block(
      "Background & Character History",
      html`
        ${textOr(looseTextOf(background), "No established background available yet.")}
        <p class="muted">
          ${storyOrStandalone(
            "This character is also in the World Bible.",
            "Changes to shared canonical history will be synchronized with the World Bible during integration.",
          )}
        </p>
        ${action("edit", html`${icon("edit")}Edit Background`)}
      `,
    ),
  // The sentence chosen for story or standalone appears only when the host gives no count; a
  // count, even 0, replaces it.
  Relationships: (member) =>
    block(
      "Relationships",
      html`
        ${linkedText(
          countLinked(member, "relationships"),
          "relationship",
          storyOrStandalone(
            "You’ll find their connections to others under Relationships.",
            "Relationship records are managed by their own authoritative editor.",
          ),
        )}
        ${action("open-relationships", "Open Relationships")}
      `,
    ),
  // The count is stored under "timeline" but worded as "event", so the lookup key and the wording
  // must be kept apart.
  Timeline: (member) =>
    block(
      "Timeline & Events",
      html`${linkedText(countLinked(member, "timeline"), "event", "View confirmed moments through the RP timeline.")}
        ${action("open-timeline", html`${icon("timeline_events")}Open Character Timeline`)}`,
    ),
  "World Bible": ({ links }) =>
    block(
      storyOrStandalone("World Bible", "World Bible · Shared Identity"),
      html`
        <p>
          ${storyOrStandalone(
            "What’s written here is also in the World Bible.",
            "This character is represented by the same identity across Live Cast and World Bible, not a duplicate profile.",
          )}
        </p>
        ${
          !isDrawnInStory() &&
          facts([["World Bible link", looseTextOf(recordOf(links).worldBibleId) || "Pending first sync"]])
        }
        ${action("open-world-bible", html`${icon("world_bible")}View World Bible Entries`)}
      `,
    ),
};

/**
 * Drawn below whichever tab is open. Its actions reuse names found elsewhere in the pane, such as
 * "studio" in the head and "open-world-bible" in the records, so one handler per name covers all
 * their buttons.
 */
const side = ({ presence, presenceEvidence }: CastMember): Markup =>
  html`<div class="scc-side">
    <section class="scc-quick-box">
      <h3>Quick Actions</h3>
      <div class="scc-actions">
        ${action("studio", "Open Full Character Studio")}
        ${action("open-world-bible", html`${icon("world_bible")}View in World Bible`)}
        ${action("open-memories", html`${icon("memories")}View Related Memories`)}
      </div>
    </section>
    <section class="scc-quick-box">
      <h3>Automatic Scene Tracking</h3>
      ${presenceBadge(presence)}
      ${evidence(presence, looseTextOf(recordOf(presenceEvidence).summary))}
      <p class="muted">Presence is read-only. VESK updates it from accepted canonical story evidence.</p>
    </section>
  </div>`;

/**
 * A summary is shown whatever the presence is. Without one, only "unknown" gets an explanation;
 * for other states the result is false, as the badge above already tells the state.
 */
const evidence = (presence: Presence, summary: string): Markup | false =>
  summary
    ? html`<p>${summary}</p>`
    : presence === "unknown" &&
      html`<p>
        ${storyOrStandalone(
          "The story hasn’t said where they are.",
          "No reliable presence source supplied; current state is Unknown.",
        )}
      </p>`;

/**
 * Lists which records count as linked, with a tick or an empty circle. Both a count of 0 and an
 * unstated one become false here, unlike in linkedText: links of { relationships: 3, memories: 0 }
 * tick Relationships but not Memories.
 */
const connectedRecords = (member: CastMember): Markup => {
  // The first two rows are ticked for every member. Current Scene is always ticked outside a
  // story; within one, only "present" ticks it, so "offscreen" and "unknown" both get the circle.
  const rows = [
    ["Character Identity", true],
    ["World Bible", true],
    // A story's events aren't linked to characters.
    ...(isDrawnInStory() ? [] : ([["Timeline", Boolean(countLinked(member, "timeline"))]] as const)),
    ["Relationships", Boolean(countLinked(member, "relationships"))],
    ["Memories", Boolean(countLinked(member, "memories"))],
    ["Current Scene", !isDrawnInStory() || member.presence === "present"],
  ] as const;
  return html`<section class="scc-connected">
    <header><h3>Connected Records</h3>${action("open-world-bible", "View All")}</header>
    <ul>
      ${rows.map(([name, isLinked]) => html`<li class="${isLinked && "linked"}">${isLinked ? "✓" : "○"} ${name}</li>`)}
    </ul>
  </section>`;
};
