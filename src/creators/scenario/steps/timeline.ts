/*
 * Builds step four of the Advanced Scenario form: the starting date and time, the events before
 * the story and the hooks that may set it going. The draft holds the state, and the page is
 * redrawn from it at two levels: update() covers what depends on the start, including the event
 * list, and show() adds the hooks and the read-only lines taken from the cast and world steps.
 * Choosing a calendar writes the mode to the draft and then updates. One fault check over the
 * events serves both the published validation and the report of what is missing.
 */
import { draw, html } from "../../../kit/html";
import { markChosen } from "../../../kit/mark-chosen";
import { partOf } from "../../../kit/part-of";
import { publish } from "../../../kit/publish";
import type { Fields } from "../../../kit/read";
import { onAction } from "../../shared/controls";
import type { PreStoryEvent } from "../event";
import { eventFaults } from "../event-faults";
import { panel, textField } from "../panels";
import { eventList } from "../parts/pre-story-events";
import { hookList } from "../parts/story-hooks";
import type { Scenario } from "../record";
import type { People } from "../sheets";
import { type Autofill, autofillButton, autofillPanel, scenarioStep, stepLink } from "../step-page";
import { scenarioTexts } from "../texts";
import { isCommonFact, startOf, type TimelineSetup } from "../timeline";
import "./timeline.css";

/**
 * One entry stands for one reason, not one event, so an event with two faults appears twice with
 * the same id and index. The index counts from zero in list order.
 */
interface EventFault {
  eventId: string;
  eventIndex: number;
  reason: string;
}

/**
 * Describes what the setup function publishes, under the same name. It is optional because the
 * step may not have run yet.
 */
declare global {
  interface Window {
    RerozoraScenarioAdvancedStep4?: {
      snapshot(): Fields;
      scope: readonly string[];
      getTimeline(): TimelineSetup;
      validatePreStory(): EventFault[];
      getPublicFacts(): PreStoryEvent[];
      getRestrictedEvents(): PreStoryEvent[];
    };
  }
}

/**
 * Handed out unchanged in the published object; the names are independent of the draft paths built
 * by fieldPath.
 */
const SCOPE = ["starting_scene.date_or_era", "starting_scene.time", "story_timeline", "goals_hooks"];

/**
 * Used for both the panel's markup and its button, so both describe the same coverage.
 */
const AUTOFILL: Autofill = {
  lead: "Research only pre-story events and story hooks.",
  title: "Timeline Research",
  covers: "Starting Date & Time · Pre-Story Events · Goals & Hooks",
  hint: "Suggested facts will require approval.",
};

/**
 * Turns "realDate" into "timelineSetup.realDate". The entries, the text fields and the calendar
 * switch all go through it.
 */
const fieldPath = (name: string) => `timelineSetup.${name}`;

/**
 * The real and fictional dates have separate fields in the draft, so switching calendars does not
 * require converting one into the other. The values of data-calendar and data-calendar-fields must
 * match the stored mode, "real" or "fictional", because the update compares them directly.
 */
export const scenarioTimeline = scenarioStep({
  number: 4,
  title: "Timeline & Events",
  lead: "Every story has a before — and a beginning.",
  jumps: [
    { label: "Date & Time", target: "timeline-era" },
    { label: "Events", target: "timeline-events" },
    { label: "Story Hooks", target: "timeline-hooks" },
  ],
  entries: [
    { path: fieldPath("realDate") },
    { path: fieldPath("realTime") },
    { path: fieldPath("fictionalDate"), limit: 160 },
    { path: fieldPath("fictionalTime"), limit: 100 },
  ],
  back: { to: "creators/scenario/world", label: "World & Setting" },
  onward: { to: "creators/scenario/scene", next: "Starting Scene & Rules" },
  texts: scenarioTexts({
    notKept: "Device storage unavailable. Your changes might not persist.",
    copied: "Timeline & Events is saved locally with your earlier scenario, cast and world. Nothing was sent.",
    none: "No saved Advanced Scenario drafts yet.",
    // Unlike the scene step, the suffix stays when nothing is saved: an empty text gives "Local ·
    // Timeline & Events".
    about: (_, saved) => `${saved || "Local"} · Timeline & Events`,
  }),
  form: html`
    ${panel({
      id: "timeline-era",
      icon: "date_timeline",
      title: "Starting Date & Time",
      lead: "When does the story begin?",
      body: html`
        <div class="two-ways" role="group" aria-label="Calendar">
          <button type="button" class="button quiet" data-calendar="real">◷ Real Date</button>
          <button type="button" class="button quiet" data-calendar="fictional">✧ Fictional Date</button>
        </div>
        <div data-calendar-fields="real">
          <div class="step-fields">
            ${textField({ path: fieldPath("realDate"), label: "Starting Date", type: "date" })}
            ${textField({ path: fieldPath("realTime"), label: "Starting Time", type: "time" })}
          </div>
          <p class="step-hint">Choose an actual calendar date and clock time. No timezone is assumed.</p>
        </div>
        <div data-calendar-fields="fictional">
          <div class="step-fields">
            ${textField({
              path: fieldPath("fictionalDate"),
              label: "Starting Date (fictional calendar)",
              placeholder: "E.g. 14th of Frostwane, 802",
            })}
            ${textField({
              path: fieldPath("fictionalTime"),
              label: "Starting Time (fictional calendar)",
              placeholder: "E.g. Third bell of the night · 23:45",
            })}
          </div>
          <p class="step-hint">Custom eras, fantasy calendars, named hours and 24-hour time are supported.</p>
        </div>
        <p class="story-start" id="start-readout" role="status">Select a starting date and time.</p>
        <p class="step-note">
          <span>
            <strong>A time anchor, not a plot command</strong><br>The opening scene is created in Step 5. Earlier events
            are context—not permission for the AI to decide the player's actions.
          </span>
        </p>
      `,
    })}
    ${panel({
      id: "timeline-cast",
      icon: "overall_relationships",
      title: "Cast Connections",
      lead: "Important relationships before the opening scene.",
      body: html`
        <ul class="plain-lines" id="connections"></ul>
        ${stepLink("Edit Relationships in Step 2 →", "creators/scenario/cast")}
      `,
    })}
    ${panel({
      id: "timeline-events",
      icon: "timeline_events",
      title: "Events Before the RP",
      lead: "Past events become scenario history, never future plot commands.",
      body: html`
        <p class="list-head">
          <span class="step-filled" id="event-count"></span>
          <span class="step-caption">Earliest → latest · Manual order</span>
        </p>
        <div class="entry-list" data-list="events"></div>
        <button type="button" class="creator-way card" id="add-event">
          <span class="add-plus" aria-hidden="true">+</span>
          <span>
            <strong>Add Timeline Event</strong>
            <small>Historical moments, beliefs, theories, discoveries…</small>
          </span>
        </button>
        <p class="step-hint">
          Use ↑ and ↓ to order fictional, approximate and relative dates. Every entry must happen before the starting
          scene.
        </p>
        <p class="story-boundary">
          <strong>RP BEGINS HERE</strong> <span id="boundary">The starting date and time are chosen above.</span>
        </p>
      `,
    })}
    ${panel({
      id: "timeline-places",
      icon: "locations",
      title: "Known Places",
      lead: "Recurring locations established in World & Setting.",
      body: html`
        <ul class="plain-lines" id="places"></ul>
        ${stepLink("Edit Known Places in Step 3 →", "creators/scenario/world", "world-places")}
      `,
    })}
    ${panel({
      id: "timeline-hooks",
      icon: "goals",
      title: "Goals & Story Hooks",
      lead: "What could set the plot in motion?",
      body: html`
        <div class="list-head">
          <h3>Plot Threads</h3>
          <span class="step-filled" id="hook-count"></span>
          <button type="button" class="button quiet" id="add-hook">+ Add Hook</button>
        </div>
        <div class="entry-list" data-list="hooks"></div>
        <p class="step-note">
          These are opportunities for the story, not predetermined decisions for the user's Persona.
        </p>
      `,
    })}
    ${autofillPanel(AUTOFILL)}
  `,
  // Setup order matters: the event and hook lists and the calendar buttons have to exist before
  // the first show(), which uses all of them. It must also run after the module has loaded, since
  // show() relies on the constants drawLines and connectionsOf at the end.
  more(root, tools) {
    const { now, page, change } = tools;
    const showEvents = eventList(root, tools);
    const showHooks = hookList(root, tools);
    // Looked up once and reused, so these buttons must stay in place and not be redrawn.
    const calendars = root.querySelectorAll<HTMLElement>("[data-calendar]");
    autofillButton(root, page, AUTOFILL);

    /** Shows when the story begins, below the date's fields and after the last event. */
    function update(): void {
      const { timelineSetup } = now();
      const { date, time } = startOf(timelineSetup);
      const mode = timelineSetup.startingDateMode;
      // The chosen button is worked out from the draft rather than from the click, so it is also
      // right when the page opens on an existing draft.
      markChosen(calendars, (button) => button.dataset.calendar === mode);
      for (const fields of root.querySelectorAll<HTMLElement>("[data-calendar-fields]")) {
        // Hides the other calendar's inputs without clearing them, so their values are still there
        // when the user switches back.
        fields.hidden = fields.dataset.calendarFields !== mode;
      }
      // The readout by the fields prompts for what is missing, while the boundary line below the
      // events states that it is not set.
      const noTime = mode === "real" ? "Choose a time" : "Choose a fictional time";
      // Date and time fall back separately. In real mode with the date "2031-04-02" and no time,
      // this reads "2031-04-02 · Choose a time"; with neither, "Choose a real date · Choose a
      // time".
      partOf(root, "#start-readout").textContent = `${date || `Choose a ${mode} date`} · ${time || noTime}`;
      const noDate = mode === "real" ? "Starting date not set" : "Fictional starting date not set";
      partOf(root, "#boundary").textContent = `${date || noDate} · ${time || "Time not set"}`;
      // Each event also shows whether it comes before the story.
      showEvents();
    }
    // onAction requires a signal. No reference to this controller is kept, so nothing here aborts
    // it and the handler stays for as long as root does.
    onAction(root, new AbortController().signal, "data-calendar", (mode) => {
      // The mode has to be stored before update() runs, because update() reads it back from the
      // draft.
      change(new Map([[fieldPath("startingDateMode"), mode]]));
      update();
    });

    // Goes further than update() by also refreshing hooks, relationships and places. The last two
    // are edited in other steps, so they are read again here.
    function show(): void {
      const scenario = now();
      update();
      showHooks();
      drawLines(
        partOf(root, "#connections"),
        connectionsOf(scenario, tools.people()),
        "No cast relationships defined yet.",
      );
      // A place without a type shows just its name, because empty parts are removed before
      // joining.
      const places = scenario.worldSetup.locations.map(({ name, placeType }) =>
        [name, placeType].filter(Boolean).join(" · "),
      );
      drawLines(partOf(root, "#places"), places, "No known places defined yet.");
    }
    show();

    // Read through a function so that the checks and the published getters see the current list.
    const events = () => now().timelineSetup.events;
    // Flattens the reasons of all events into one list. An event without faults contributes
    // nothing, so an empty result means the whole timeline passes. The people lookup is passed
    // along so that it can be used in checking the event.
    const allFaults = (): EventFault[] =>
      events().flatMap((event, eventIndex) =>
        eventFaults(event, now(), tools.people().nameOrId).map((reason) => ({ eventId: event.id, eventIndex, reason })),
      );
    // Apart from the scope, the results are worked out at call time. The getters that return draft
    // data clone it, so callers cannot change the live timeline through them.
    publish("RerozoraScenarioAdvancedStep4", {
      snapshot: () => structuredClone(now()),
      scope: SCOPE,
      getTimeline: () => structuredClone(now().timelineSetup),
      validatePreStory: allFaults,
      // This getter and the next use the same test, one negated, so an event lands in exactly one
      // of the two lists.
      getPublicFacts: () => structuredClone(events().filter((event) => isCommonFact(event, now()))),
      getRestrictedEvents: () => structuredClone(events().filter((event) => !isCommonFact(event, now()))),
    });
    return {
      show,
      update,
      // Returns false when there is nothing to report. Otherwise it explains the open faults on
      // the page and returns true.
      reportMissing() {
        const open = allFaults();
        if (open.length === 0) return false;
        // Adds one because users count from one: index 0 with two reasons gives two pieces, both
        // starting with "Event 1:", joined by a dot.
        const text = open.map(({ eventIndex, reason }) => `Event ${eventIndex + 1}: ${reason}`).join(" · ");
        page.explain("Review Pre-Story Timeline", text);
        return true;
      },
    };
  },
});

/**
 * Replaces the list's content with one item per line, or with a single hint when there are none,
 * so the panel is not left blank.
 */
const drawLines = (list: HTMLElement, lines: readonly string[], none: string): void =>
  draw(
    list,
    lines.length > 0 ? html`${lines.map((line) => html`<li>${line}</li>`)}` : html`<li class="step-hint">${none}</li>`,
  );

/**
 * Both ends of a relationship are stored as references and turned into readable text through
 * nameOrId.
 */
const connectionsOf = ({ castSetup }: Scenario, people: People): string[] =>
  castSetup.relationships.map(({ a, b, type, status }) => {
    // The pair comes first, and an empty type or status is left out: "Ana ↔ Bo · rivals" when
    // there is no status, instead of a trailing separator.
    return [`${people.nameOrId(a)} ↔ ${people.nameOrId(b)}`, type, status].filter(Boolean).join(" · ");
  });
