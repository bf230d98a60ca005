/*
 * Draws and runs the last of the three simple steps, in which a persona gets its traits, a
 * backstory and notes. Edits in the two texts and in the trait picker go through change into one
 * record, so onBack and onCreate both receive what getData reads from it. A save that answers with
 * a promise locks the step through isBusy, which the picker and the button handler ask about at
 * the time of use. Pages reach the step through window, once simplePersonality has run.
 */
import { onAction } from "../../creators/shared/controls";
import { type Mountable, type StepController, step } from "../../creators/shared/mounted-step";
import { changesOf, factIn, recordForm, withAllFields } from "../../creators/shared/record-form";
import { cardHead, withPlace } from "../../creators/shared/step-cards";
import { traitPicker } from "../../creators/shared/trait-picker";
import { exactTraits, TRAIT_PRESETS } from "../../creators/shared/traits";
import { draw, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { publish } from "../../kit/publish";
import { type Fields, messageOf } from "../../kit/read";
import { allFit } from "../../kit/text-limits";
import { inAllPlaces } from "../persona-record";
import { longText, type SimpleStepOptions, simpleFooter, simpleHead, simpleProgress } from "./simple-frame";

/**
 * The picker edits the traits and recordForm the two texts, so TRAITS stays out of ENTRIES. The
 * step is told of both as its whole, which gives an untouched persona an empty list and empty
 * texts instead of absent fields.
 */
const TRAITS = inAllPlaces({ path: "personalityTraits", storedAs: "list" });
const ENTRIES = [
  { path: "backstory", limit: 500 },
  { path: "additionalNotes", limit: 500 },
].map(inAllPlaces);

interface SimplePersonalityOptions extends SimpleStepOptions {
  traitOptions?: readonly unknown[];
  onBack?: (data: Fields) => void;
  /** May return a promise. The step can't be changed until it has settled. */
  onCreate?: (data: Fields) => unknown;
}

declare global {
  interface Window {
    /**
     * Optional, as nothing is there until simplePersonality has run.
     */
    RerozoraPersonaSimplePersonality?: Mountable<SimplePersonalityOptions, StepController>;
  }
}

export function simplePersonality(): void {
  publish("RerozoraPersonaSimplePersonality", { mount });
}

const mount = step<SimplePersonalityOptions>({
  rootClass: "spp-root",
  refusal: "A DOM Element is required.",
  emptiesRoot: false,
  whole: withAllFields([TRAITS, ...ENTRIES]),
  draw(root, { record, change, getData }, options, signal) {
    let isBusy = false;

    // An empty text clears and hides the message. Once the signal is aborted, a late answer must
    // not write into the root, which may show something else by then.
    function say(failure: string): void {
      if (signal.aborted) return;
      const fault = partOf(root, "#spp-create-error");
      fault.textContent = failure;
      fault.hidden = !failure;
    }

    function setBusy(isNowBusy: boolean): void {
      if (signal.aborted) return;
      isBusy = isNowBusy;
      root.classList.toggle("spp-pending", isNowBusy);
      root.setAttribute("aria-busy", String(isNowBusy));
      partOf<HTMLButtonElement>(root, '[data-action="create"]').disabled = isNowBusy;
    }

    async function create(): Promise<void> {
      const button = partOf(root, '[data-action="create"]');
      // Read before the button is disabled, since that takes the focus away and leaves nothing to
      // tell by.
      const isFocused = document.activeElement === button;
      say("");
      if (!options.onCreate) return say("Creation is not connected yet. Connect the app’s save handler.");
      try {
        const answer = options.onCreate(getData());
        // An answer that is no promise ends the call without ever locking the step. The finally
        // block still runs.
        if (!(answer instanceof Promise)) return;
        setBusy(true);
        await answer;
      } catch (failure) {
        say(messageOf(failure, "Could not create persona. Try again."));
      } finally {
        // isBusy is still false when onCreate threw at once or gave no promise.
        if (isBusy) setBusy(false);
        // A disabled button loses the focus. Members at the keyboard need it back.
        if (isFocused && document.activeElement === document.body) button.focus();
      }
    }

    // Comes first, as the picker's place is looked up in what is drawn here. Inside this method
    // draw still means the imported function, because a method's name isn't a variable in its own
    // body.
    draw(root, screen(options.isEdited));
    const form = recordForm(root, signal, { entries: ENTRIES, record, changed: change });
    // Given traitOptions replace the presets, even when the list is empty, since an empty array is
    // truthy.
    const picker = traitPicker(partOf(root, ".spp-traits"), signal, {
      presets: options.traitOptions ? exactTraits(options.traitOptions) : TRAIT_PRESETS,
      chosen: exactTraits(factIn(record, TRAITS)),
      label: "Personality Traits",
      add: "Add Custom",
      placeholder: "Custom trait…",
      tooLong: "Keep traits under 32 characters.",
      // A function rather than a value, so that the picker learns of a save that began after it
      // was made.
      isDisabled: () => isBusy,
      changed: (chosen) => change(changesOf(TRAITS, chosen)),
    });
    // Leaving by the browser's own controls presses no button here, so a trait that is typed but
    // not yet added is taken in on these events.
    for (const leaving of ["popstate", "pagehide"]) {
      window.addEventListener(leaving, picker.takeTyped, { signal });
    }
    onAction(root, signal, "data-action", (action) => {
      if (isBusy) return;
      // Has to happen before getData is read below, or the trait still being typed would be left
      // out.
      if (action === "back" || action === "create") picker.takeTyped();
      if (action === "back") options.onBack?.(getData());
      // Texts that don't fit stop a save, but not the way back.
      if (action === "create" && allFit(root)) void create();
    });

    return {
      show(now) {
        form.show(now);
        picker.show(exactTraits(factIn(now, TRAITS)));
      },
    };
  },
});

/**
 * An edited persona changes the words to "Save Persona", but data-action stays "create", so both
 * cases run the same code. The mount code finds the button, the message and the place of the
 * traits by the names used here.
 */
const screen = (isEdited?: boolean): Markup => html`
  ${simpleHead("spp", "Back to Appearance", isEdited)}
  ${simpleProgress("spp", 3)}
  <section class="card step-card spp-panel">
    ${cardHead({
      prefix: "spp",
      head: "card-head",
      symbol: "symbol",
      icon: "personality_traits",
      title: withPlace("3. ", "Personality"),
      lead: "Define who they are and how they act.",
    })}
    <div class="step-field step-field-wide spp-content-field">
      <h3>Personality Traits</h3>
      <p class="step-hint">Select a few traits that describe them.</p>
      <div class="spp-traits"></div>
    </div>
    ${longText({
      prefix: "spp",
      place: "spp-content-field",
      name: "backstory",
      label: "Backstory",
      placeholder: "Their history, important events, and background...",
      optional: true,
    })}
    ${longText({
      prefix: "spp",
      place: "spp-content-field",
      name: "additionalNotes",
      label: "Additional Notes",
      placeholder: "Anything else to keep in mind...",
      optional: true,
    })}
    <p class="step-fault" id="spp-create-error" role="alert" hidden></p>
  </section>
  ${simpleFooter(
    "spp",
    html`<button type="button" class="button spp-create" data-action="create">
      ${isEdited ? "Save" : "Create"} Persona
    </button>`,
  )}
`;
