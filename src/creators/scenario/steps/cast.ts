/*
 * Builds the step that says who takes part in a scenario, which role each one has and how they are
 * related. The strip, the roles and the relationships are three views of the same draft, and none
 * keeps the cast for itself. When the cast changes, `show` draws all of them and the count again;
 * the roles get a callback that draws just the strip. Removing someone who is linked to others
 * needs the member's consent first.
 */
import { askFirst } from "../../../kit/dialog";
import { html } from "../../../kit/html";
import { partOf } from "../../../kit/part-of";
import { pluralize } from "../../../kit/pluralize";
import { publish } from "../../../kit/publish";
import type { Fields } from "../../../kit/read";
import { involves, type Relationship, withoutCharacter } from "../cast";
import { castStrip, castStripMarkup } from "../cast-strip";
import { mark, panel, textField } from "../panels";
import { castRoles } from "../parts/cast-roles";
import { relationships } from "../parts/relationships";
import { type Autofill, autofillButton, autofillPanel, scenarioStep } from "../step-page";
import { castSizeOf, scenarioTexts } from "../texts";

declare global {
  interface Window {
    RerozoraScenarioAdvancedStep2?: {
      snapshot(): Fields;
      /**
       * `scenario_role` is the role noted in this scenario, and empty without one. The role on the
       * character's sheet doesn't fill in for it, as it does on the strip.
       */
      getCast(): { id: string; name: string; scenario_role: string }[];
      getRelationships(): Relationship[];
      scope: readonly string[];
    };
  }
}

/**
 * Stands above the step because the form is built from it as soon as the module loads. The button
 * in `more` uses the same texts.
 */
const AUTOFILL: Autofill = {
  lead: "Only the character and relationship fields for this stage.",
  title: "Characters & Relationships",
  covers: "Key characters · Relationship setup",
  hint: "Any future AI suggestions will need manual review.",
};

export const scenarioCast = scenarioStep({
  number: 2,
  title: "Characters & Relationships",
  lead: "Choose who belongs in your story.",
  entries: [{ path: "castSetup.summary", limit: 2000 }],
  back: { to: "creators/scenario/identity", label: "Identity & Setup" },
  onward: { to: "creators/scenario/world", next: "World & Setting" },
  texts: scenarioTexts({
    notKept: "Device storage unavailable. Keep this page open.",
    copied: "Your scenario and linked characters are saved on this device. Nothing was sent.",
    none: "No saved Advanced Scenario drafts yet.",
    about: (draft, saved) => `${saved || "Local draft"} · ${pluralize(castSizeOf(draft), "character")}`,
  }),
  form: html`
    ${panel({
      id: "cast-title",
      icon: "cast_characters",
      title: "Your Characters",
      lead: "Select existing characters or create a new one for this scenario.",
      body: html`
        <p class="list-head">
          <span class="step-filled" id="cast-count"></span>
          <span class="step-caption">From your Character Library</span>
        </p>
        ${castStripMarkup("Quick character creator")}
        <p class="step-hint">
          Characters added here are linked to this scenario. Removing someone from the cast won't delete their
          character.
        </p>
      `,
    })}
    ${panel({
      id: "roles-title",
      icon: "role",
      title: "Cast Roles",
      lead: "Who are they in this particular story?",
      body: html`
        <div class="step-field">
          <label for="lead">Main Character${mark("optional")}</label>
          <select id="lead"></select>
        </div>
        <fieldset class="entry-boxes">
          <legend>Secondary Characters${mark("optional")}</legend>
          <div id="secondary"></div>
        </fieldset>
        <div id="roles"></div>
        <p class="step-hint">Scenario roles don't change the character's permanent library profile.</p>
      `,
    })}
    ${panel({
      id: "relationships-title",
      icon: "overall_relationships",
      title: "Relationships",
      lead: "Link characters, shared history, dynamics, and who knows what.",
      body: html`
        <div class="list-head">
          <span class="step-filled" id="relationship-count"></span>
          <button type="button" class="button quiet" id="add-relationship">+ Add Relationship</button>
        </div>
        <div class="entry-list" data-list="relationships"></div>
        ${textField({
          path: "castSetup.summary",
          label: "Overall Relationship Setup",
          must: "optional",
          rows: 4,
          counts: true,
          hint: "Shared history, existing tensions, and important boundaries.",
          placeholder: "The royal court is still divided by an old betrayal between Osric and Ilvane…",
        })}
      `,
    })}
    ${autofillPanel(AUTOFILL)}
  `,
  more(root, tools) {
    const { now, people, page, change } = tools;
    // The strip gets `show` before `showRoles` and `showRelationships` exist. That works as long
    // as it calls `show` only for a later change and not while it is being set up.
    const showStrip = castStrip(root, {
      page,
      now,
      from: "cast",
      // `leave` may wait for an answer, and the strip doesn't wait with it. So `leave` draws the
      // page again by itself once someone has been removed.
      remove: (id) => void leave(id),
      changed: show,
      none: "No characters selected yet. Choose existing characters or create your own.",
      // The role in this scenario comes before the one on the sheet, and an empty one counts as
      // none. With "" noted here and "Knight" on the sheet, the strip shows "Knight"; with neither
      // it shows "Character".
      roleOf: (id, { castSetup }, known) => castSetup.roles[id] || known.sheet(id)?.role || "Character",
      quick: {
        title: "Create Simple Character",
        role: "Role",
        save: "Add Character",
        fault: "Enter a character name.",
      },
    });
    // The strip shows roles too, so it has to follow when one changes. The relationships don't
    // need to be drawn again for that.
    const showRoles = castRoles(root, tools, () => showStrip());
    const showRelationships = relationships(root, tools);
    autofillButton(root, page, AUTOFILL);

    // Takes someone out of the cast, after a question if relationships depend on them. Without
    // consent, neither the draft nor the page changes.
    async function leave(id: string): Promise<void> {
      // Each relationship counts once if it involves this character. With none, the `||` below
      // skips the question and the removal happens at once; with two, the dialog names 2.
      const linked = now().castSetup.relationships.filter((each) => involves(each, id)).length;
      const agreed =
        linked === 0 ||
        (await askFirst({
          title: `Remove ${people().label(id)}?`,
          text: `This character is linked to ${linked} relationship(s). Removing them from the cast will preserve those links and flag them in Final Review. Continue?`,
          confirm: "Remove",
        }));
      if (!agreed) return;
      // Reads the draft again instead of using a record from before the question, as it may have
      // changed while the dialog was open.
      change(withoutCharacter(now(), id));
      show();
    }

    // Draws everything that depends on the cast. It serves the strip, the page and `leave`, and
    // reads the draft anew each time, so it can be called at any time after setup.
    function show(): void {
      showStrip();
      const known = people();
      // Counts only people with a sheet on this device: a cast of three with one sheet gone gives
      // "2 selected". `hasSheet` can be handed to `filter` by itself because it doesn't use
      // `this`.
      partOf(root, "#cast-count").textContent = `${known.cast.filter(known.hasSheet).length} selected`;
      showRoles();
      showRelationships();
    }
    // The page doesn't call `show` during setup, so the first drawing has to happen here.
    show();
    publish("RerozoraScenarioAdvancedStep2", {
      snapshot: () => structuredClone(now()),
      // Keeps the order of the cast. Someone whose sheet is unknown stays in the list, with an
      // empty name.
      getCast: () =>
        now().carry.cast.map((id) => ({
          id,
          name: people().sheet(id)?.name ?? "",
          scenario_role: now().castSetup.roles[id] ?? "",
        })),
      // The entries are cloned as well, so a caller can't change the draft through them.
      getRelationships: () => structuredClone([...now().castSetup.relationships]),
      scope: ["key_characters", "relationship_setup"],
    });
    return {
      show,
      // Looks at the ids and not at the sheets, unlike the count above. A cast whose sheets are
      // all gone shows "0 selected" but doesn't keep the member here.
      reportMissing() {
        const isEmpty = now().carry.cast.length === 0;
        if (isEmpty) page.explain("Add Your Cast", "Choose at least one character before continuing.");
        return isEmpty;
      },
    };
  },
});
