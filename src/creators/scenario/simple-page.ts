/*
 * Runs the page that asks for a whole scenario at once: title, description, opening message,
 * rating and cast. It opens the draft and puts the people chosen beforehand into it, then draws
 * the screen and binds the form, the cover and the cast strip to it. Typed text reaches the draft
 * through `page.enter`, a removal from the cast through `page.change`, and what is shown is read
 * back from `draft.now()`. Saving and the published object take their list of faults from the same
 * check of the draft.
 */
import { accountStore } from "../../backend/account-store";
import { icon } from "../../chrome/icons/registry";
import { pageAddress } from "../../kit/address";
import { isEnter } from "../../kit/enter-key";
import { draw, html } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { publish } from "../../kit/publish";
import type { Fields } from "../../kit/read";
import { creatorFrame } from "../shared/creator-frame";
import { draftPage } from "../shared/draft-page";
import { notEmpty, recordForm } from "../shared/record-form";
import { privateSave } from "../shared/save-button";
import { addToCast, beginWithCharacter, takeChosenCast } from "./cast-chooser";
import { castStrip, castStripMarkup } from "./cast-strip";
import { coverCard } from "./cover";
import { separateScenarios } from "./draft";
import { advancedFormFields, withSharedFields } from "./forms";
import { type ScenarioItem, simpleFaults, simpleItem } from "./item";
import { scenarioOnPage } from "./on-page";
import { mark, panel, ratingChoice, textField } from "./panels";
import { scenarioSaveButton } from "./saving";
import { CREATE_SCENARIO, ratingOf, scenarioTexts } from "./texts";

declare global {
  interface Window {
    /**
     * Optional because it is there only after `simpleScenario` has run to its end.
     */
    RerozoraScenarioSimple?: { getValidation(): string[]; snapshot(): Fields; buildDraftItem(): ScenarioItem };
  }
}

const WORDS = scenarioTexts({
  notKept: "Device storage unavailable. Keep this page open.",
  copied: "Your scenario is saved locally in this browser. It has not been submitted to ZeduzuruRizi.",
  none: "No drafts saved yet. Tap Save Draft to keep your work here.",
  untitled: "Untitled scenario",
  // `saved` can be empty; the line then begins with "Saved draft".
  about: (draft, saved) => `${saved || "Saved draft"} · ${ratingOf(draft)}`,
  discard: true,
  header: "Hiding the artwork keeps the logo and navigation visible.",
});

/** The page that creates a scenario from a cast, a description and an opening message. */
export function simpleScenario(): void {
  const root = document.getElementById("creator-page");
  // Without its element the function ends before it touches storage or the draft.
  if (!root) return;
  separateScenarios(accountStore, "simple");
  const character = beginWithCharacter();
  const creation = scenarioOnPage("simple");
  const { draft, desk } = creation;
  // The people go into the draft before anything is drawn, so that the form's first record and the
  // first count already include them.
  takeChosenCast(draft);
  addToCast(draft, character);

  // The form, the cover, the strip and the buttons look up their elements in this markup, so it
  // has to be drawn before they are set up.
  draw(root, screen());
  const form = recordForm(partOf(root, "#creator-form"), new AbortController().signal, {
    entries: [
      { path: "title", limit: 120, fault: notEmpty("A scenario title is required.") },
      { path: "summary", limit: 2000, fault: notEmpty("A scenario description is required.") },
      { path: "carry.opening", limit: 1000, fault: notEmpty("An opening message is required.") },
      { path: "rating" },
    ],
    record: draft.now(),
    // `page` is declared only below. This works because the callback runs on a later change, when
    // `page` exists; a call during `recordForm` itself would throw.
    changed: (changes) => page.enter(changes),
  });
  const page = draftPage(root, {
    ...creation,
    texts: WORDS,
    show,
  });
  const showCover = coverCard(root, desk, page);
  const showStrip = castStrip(root, {
    page,
    now: draft.now,
    from: "simple",
    changed: showCast,
    none: "No characters chosen yet. Add someone to bring your scene to life.",
    // An empty role counts like a missing sheet: both show "Character".
    roleOf: (id, _, people) => people.sheet(id)?.role || "Character",
    remove(gone) {
      // The path gets a whole new list, and the old one isn't altered. Removing "a" from `["a",
      // "b"]` writes `["b"]`. The strip and the count then have to be drawn again, as they don't
      // follow the draft by themselves.
      page.change(new Map([["carry.cast", draft.now().carry.cast.filter((id) => id !== gone)]]));
      showCast();
    },
    quick: {
      title: "Create Simple Character",
      role: "Role (optional)",
      save: "Add character",
      fault: "Character name is required.",
    },
  });
  scenarioSaveButton(root, {
    draft,
    desk,
    page,
    form: "simple",
    faults() {
      // The result of `check` isn't used. What counts is the list from the draft, the same one
      // that `getValidation` gives.
      form.check();
      return simpleFaults(draft.now());
    },
  });

  // Keeps the strip and the count in step, so every change of the cast here ends with it. It
  // counts ids, including those whose sheet is gone: three ids give "3 selected" even if one has
  // no sheet.
  function showCast(): void {
    showStrip();
    partOf(root as HTMLElement, "#cast-count").textContent = `${draft.now().carry.cast.length} selected`;
  }
  // Brings the whole page in line with the draft. The draft page gets this function, for when the
  // record changes other than by typing.
  function show(): void {
    form.show(draft.now());
    showCast();
    showCover();
  }
  // The form got its record when it was made, so only the cast and its count are still to be
  // filled in.
  showCast();

  // Enter in the title saves, as in other forms.
  partOf(root, "[name=title]").addEventListener("keydown", (event) => {
    if (!isEnter(event)) return;
    // Saving moves the focus to a required field that is empty, which would otherwise take this Enter as a new line.
    event.preventDefault();
    // A click on the real button takes the same way as a member's click, including the check for
    // faults.
    partOf(root, ".integrated-private-save").click();
  });
  partOf(root, "#advanced-tools").addEventListener("click", () =>
    page.leaveFor(pageAddress("creators/scenario/identity")),
  );
  partOf(root, "#back").addEventListener("click", () => page.leaveFor(pageAddress("create")));
  publish("RerozoraScenarioSimple", {
    getValidation: () => simpleFaults(draft.now()),
    // Gives a copy that the caller can change without changing the draft. The three texts come
    // straight from the inputs, the rest from the draft.
    snapshot() {
      // The path is in quotes because of the dot in `carry.opening`, which a selector would
      // otherwise reject.
      const typed = (path: string) => partOf<HTMLTextAreaElement>(root, `[name="${path}"]`).value;
      const words = { title: typed("title"), summary: typed("summary"), opening: typed("carry.opening") };
      // `words` is spread last, so the typed texts win over form fields of the same name. The
      // opening message is called `opening` here, without the `carry.` of its path.
      const record = withSharedFields(draft.now(), { ...advancedFormFields(draft.now()), ...words });
      // The time is that of the call, not of the last change. The draft itself keeps its own.
      return structuredClone({ ...record, updatedAt: new Date().toISOString() });
    },
    buildDraftItem: () => simpleItem(draft.now()),
  });
}

/**
 * Puts the mark into a panel's heading, so that it can be seen there as well as on the field.
 */
const requiredTitle = (title: string) => html`${title}${mark("required")}`;

/**
 * Fixed markup without any value from the draft: the form fills the fields, and `showCast` fills
 * the strip and the count. The paths given to `textField` have to match those in the form's
 * entries, and `snapshot` finds the inputs by them too.
 */
const screen = () =>
  creatorFrame({
    title: CREATE_SCENARIO,
    lead: "Set the stage. Your story, your rules.",
    back: "Back to Create",
    onward: privateSave("scenario"),
    form: html`
      <div class="creator-picture-host"></div>
      ${panel({
        id: "scenario-title",
        icon: "scenario_title",
        title: requiredTitle("Scenario Title"),
        lead: "Give your story a name.",
        body: textField({ path: "title", label: "Scenario Title", must: "required", isAlone: true }),
      })}
      ${panel({
        id: "scenario-cast",
        icon: "cast_characters",
        title: "Characters",
        lead: "Choose your cast or make someone new.",
        body: html`
          <p class="step-filled cast-count" id="cast-count"></p>
          ${castStripMarkup("Quick character")}
          <button type="button" class="creator-way card" id="advanced-tools">
            ${icon("advanced", true)}
            <span><strong>Create with Advanced Tools</strong><small>More options, deeper customization</small></span>
            ${icon("forward")}
          </button>
        `,
      })}
      ${panel({
        id: "scenario-description",
        icon: "scenario_description",
        title: requiredTitle("Scenario Description"),
        lead: "Describe the setting, situation, and mood.",
        body: textField({
          path: "summary",
          label: "Scenario Description",
          rows: 5,
          must: "required",
          counts: true,
          isAlone: true,
        }),
      })}
      ${panel({
        id: "scenario-opening",
        icon: "opening_message",
        title: requiredTitle("Opening Message"),
        lead: "The first thing the player sees when the RP begins.",
        body: textField({
          path: "carry.opening",
          label: "Opening Message",
          rows: 5,
          must: "required",
          counts: true,
          isAlone: true,
          hint: "NPCs and the world may act. The opening should leave the player's actions and decisions to them.",
        }),
      })}
      ${panel({
        id: "scenario-rating",
        icon: "content_rating",
        title: requiredTitle("Content Rating"),
        lead: "Choose how this scenario should be classified.",
        body: ratingChoice(
          "Content Rating",
          ["Safe for Play and Direct, subject to review", "Direct only · 18+ content"],
          "Rating is required. Public submissions still go through moderation.",
        ),
      })}
    `,
  });
