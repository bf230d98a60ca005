/*
 * Lists what happened before the scenario starts and opens the editor for a new or a stored event.
 * The record's `timelineSetup.events` is the one source: each action reads it afresh, writes a
 * whole new list and shows it again. The rows turn the ids of characters and places into names
 * while they are drawn, and work out each event's faults at the same time.
 */
import { icon } from "../../../chrome/icons/registry";
import { html, type Markup } from "../../../kit/html";
import { partOf } from "../../../kit/part-of";
import { pluralize } from "../../../kit/pluralize";
import { entryList, latestOf, withEntry } from "../entry-list";
import { KNOWLEDGE_TYPES, type PreStoryEvent } from "../event";
import { editEvent } from "../event-editor";
import { eventFaults } from "../event-faults";
import type { Scenario } from "../record";
import type { People } from "../sheets";
import type { StepTools } from "../step-page";
import { whenOf } from "../timeline";

/** Returns a function that shows the events again. */
export function eventList(root: HTMLElement, tools: StepTools): () => void {
  const { now, people, change } = tools;
  const all = () => now().timelineSetup.events;
  const put = (events: readonly PreStoryEvent[]) => change(new Map([["timelineSetup.events", events]]));
  // `null` stands for a new event. The editor also gets a function that looks up the stored event
  // again, as the list can change while the editor is open.
  const edit = (stored: PreStoryEvent | null) =>
    editEvent(stored, { scenario: now(), people: people(), now: () => latestOf(all(), stored) }, (event) => {
      // `all()` is read at the moment of saving, so changes made to other events since the editor
      // opened are kept.
      put(withEntry(all(), event));
      show();
    });
  const show = entryList<PreStoryEvent>(root, {
    name: "events",
    entries: all,
    change: put,
    count: {
      place: "#event-count",
      // A milestone counts in both numbers: three events of which one is a milestone give 3 and 1.
      text: (events) =>
        `${pluralize(events.length, "event")} · ${pluralize(events.filter(({ milestone }) => milestone).length, "milestone")}`,
    },
    nameOf: ({ title }) => title,
    edit,
    hasOrder: true,
    none: html`<div class="empty-list">
      <h3>The story already has a history…</h3>
      <p>Add any events that happened before the scenario starts.</p>
    </div>`,
    row: (event, at) => eventMarkup(event, at, now(), people()),
  });
  partOf(root, "#add-event").addEventListener("click", () => edit(null));
  return show;
}

/**
 * Faults are only displayed here. An event that has some stays in the list and can still be
 * edited.
 */
function eventMarkup(event: PreStoryEvent, at: number, scenario: Scenario, people: People): Markup {
  const { title, milestone, details, impact, knownPlaceId, linkedCharacterIds, knowledgeType } = event;
  const namesOf = (ids: readonly string[]) => ids.map(people.label).join(", ");
  // This is undefined when the place is no longer among the locations. The row then says that the
  // place is missing, while an event that never had a place gets no such line.
  const known = scenario.worldSetup.locations.find(({ id }) => id === knownPlaceId)?.name;
  // All three texts are built before the scope picks one, so a new scope needs its own entry here.
  const knowers = {
    all_cast: "Known to the entire cast",
    selected: `Known by: ${namesOf(event.knowledgeCharacterIds) || "No knowledge holders selected"}`,
    needs_review: "Knowledge boundaries need review",
  }[event.knowledgeScope];
  const faults = eventFaults(event, scenario, people.nameOrId);
  // The stored word becomes readable by turning each underscore into a space. The unreviewed type
  // has its own text because of its capital letter.
  const type = knowledgeType === "needs_review" ? "Needs review" : knowledgeType.replaceAll("_", " ");
  return html`<p class="event-date"><span class="event-number">${at + 1}</span> ${whenOf(event)}</p>
    <h3><bdi>${title}</bdi>${milestone && html` <span class="step-tag">Milestone</span>`}</h3>
    <p>${details || "No event details yet."}</p>${impact && html`<p>Impact: ${impact}</p>`}
    ${knownPlaceId && html`<p class="event-where">${icon("locations")} ${known || "Missing Known Place"}</p>`}
    ${linkedCharacterIds.length > 0 && html`<p>Involved: ${namesOf(linkedCharacterIds)}</p>`}
    <p title="${KNOWLEDGE_TYPES[knowledgeType]}">RP Knowledge &amp; Theories: ${type} · ${knowers}</p>
    ${faults.length > 0 && html`<p class="entry-warning">Review: ${faults.join(" · ")}</p>`}`;
}
