/*
 * Mounts the last step of the simple creator, with trait picker, backstory and notes, and
 * publishes it on window. Typed texts and the picker's choice are stored in data and reported by
 * onDraftChange as a trimmed copy. Create hands that copy to the host; if a promise comes back,
 * the step rests until it settles and shows a message if it fails. The variable isBusy is what the
 * buttons and the picker consult meanwhile.
 */
import { draw, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { publish } from "../../kit/publish";
import { type Fields, messageOf, wordOf } from "../../kit/read";
import { longText, simpleFooter, simpleHead, simpleProgress } from "./simple-frame";
import { type Mountable, mountable, onAction, onEntry, type StepOptions } from "./step-kit";
import { traitPicker } from "./trait-picker";
import { exactTraits, TRAIT_PRESETS } from "./traits";

const TEXT_LIMIT = 500;

export interface Character extends Fields {
  personalityTraits: string[];
  backstory: string;
  additionalNotes: string;
}

export interface SimplePersonalityStep {
  getData(): Character;
  setData(data: Fields): void;
}

interface SimplePersonalityOptions extends StepOptions {
  traitOptions?: readonly unknown[];
  onDraftChange?: (data: Character) => void;
  onBack?: (data: Character) => void;
  /** May take its time; the step rests until it is over. */
  onCreate?: (data: Character) => unknown;
}

declare global {
  interface Window {
    RerozoraPersonaSimplePersonality?: Mountable<SimplePersonalityOptions, SimplePersonalityStep>;
  }
}

export function simplePersonality(): void {
  publish("RerozoraPersonaSimplePersonality", { mount });
}

const mount = mountable<SimplePersonalityOptions, SimplePersonalityStep>({
  rootClass: "spp-root",
  refusal: "A DOM Element is required.",
  emptiesRoot: false,
  draw(root, options, life) {
    const { initialData = {}, traitOptions, onDraftChange } = options;
    let data = characterFrom(initialData);
    let isBusy = false;

    // Copies the list as well, so the host never holds the array that this step works with.
    const getData = (): Character => ({
      personalityTraits: [...data.personalityTraits],
      backstory: data.backstory.trim(),
      additionalNotes: data.additionalNotes.trim(),
    });
    const tell = () => onDraftChange?.(getData());

    // Serves both setData and typing. During typing the field already has the right value, so only
    // the counter changes.
    function showTexts(): void {
      for (const name of ["backstory", "additionalNotes"] as const) {
        const field = partOf<HTMLTextAreaElement>(root, `#spp-${name}`);
        if (field.value !== data[name]) field.value = data[name];
        partOf(root, `#spp-${name}-count`).textContent = `${data[name].length}/${TEXT_LIMIT}`;
      }
    }

    function say(failure: string): void {
      // The host's answer can arrive after the step was taken down; then there is nobody left to
      // tell.
      if (life.aborted) return;
      const fault = partOf(root, "#spp-create-error");
      fault.textContent = failure;
      fault.hidden = !failure;
    }

    function rest(isResting: boolean): void {
      if (life.aborted) return;
      isBusy = isResting;
      root.classList.toggle("spp-pending", isResting);
      root.setAttribute("aria-busy", String(isResting));
      partOf<HTMLButtonElement>(root, '[data-action="create"]').disabled = isResting;
    }

    // Clears an earlier message, then calls the host with the character as it is at this moment. A
    // plain answer ends the matter without any rest, and a thrown error is treated like a rejected
    // promise.
    async function create(): Promise<void> {
      say("");
      if (!options.onCreate) return say("Creation is not connected yet. Connect the app’s save handler.");
      try {
        const answer = options.onCreate(getData());
        if (!(answer instanceof Promise)) return;
        rest(true);
        await answer;
      } catch (failure) {
        say(messageOf(failure, "Could not create persona. Try again."));
      } finally {
        // Runs after the early return too, where isBusy is still false and nothing has to be
        // undone.
        if (isBusy) rest(false);
      }
    }

    // The picker is built into the empty .spp-traits element, so the screen must be drawn before
    // it.
    draw(root, screen());
    showTexts();
    const picker = traitPicker(partOf(root, ".spp-traits"), life, {
      presets: traitOptions ? exactTraits(traitOptions) : TRAIT_PRESETS,
      chosen: data.personalityTraits,
      label: "Personality Traits",
      add: "Add Custom",
      placeholder: "Custom trait…",
      tooLong: "Keep traits under 32 characters.",
      // A function, since isBusy changes after the picker has been made.
      resting: () => isBusy,
      changed(chosen) {
        // data is looked up at the time of the change, so this still reaches the right object
        // after setData has replaced it.
        data.personalityTraits = chosen;
        tell();
      },
    });
    onEntry(root, life, (field) => {
      if (field.name === "backstory") data.backstory = field.value;
      if (field.name === "additionalNotes") data.additionalNotes = field.value;
      showTexts();
      tell();
    });
    onAction(root, life, "data-action", (action) => {
      // Holds back both Back and Create, so a second click can't start another creation while one
      // is running.
      if (isBusy) return;
      if (action === "back") options.onBack?.(getData());
      // Nothing waits for the promise, which is fine because create deals with the host's failures
      // itself.
      if (action === "create") void create();
    });

    return {
      getData,
      // Replaces the whole character, so a missing key empties its field. The closing tell reports
      // to onDraftChange, and a host that calls setData from there without a condition would go
      // round in circles.
      setData(given) {
        data = characterFrom(given);
        showTexts();
        picker.show(data.personalityTraits);
        tell();
      },
    };
  },
});

/**
 * Accepts two spellings of the keys. An empty list in personalityTraits is truthy and therefore
 * stands, and so does an empty additionalNotes, as ?? passes over null and undefined only. With
 * notes "x" and additionalNotes "" the result is "".
 */
const characterFrom = (given: Fields): Character => ({
  personalityTraits: exactTraits(given.personalityTraits || given.traits),
  backstory: wordOf(given.backstory).slice(0, TEXT_LIMIT),
  additionalNotes: wordOf(given.additionalNotes ?? given.notes).slice(0, TEXT_LIMIT),
});

/**
 * Takes no data: showTexts and the picker fill in the fields, the counters and the traits after
 * drawing.
 */
const screen = (): Markup => html`
  ${simpleHead("spp", "Back to Appearance")}
  ${simpleProgress("spp", 3)}
  <section class="card step-card spp-panel">
    <h2>3. Personality</h2>
    <p class="step-caption">Define who they are and how they act.</p>
    <div class="step-field step-field-wide spp-content-field">
      <h3>Personality Traits</h3>
      <p class="step-hint">Select a few traits that describe them.</p>
      <div class="spp-traits"></div>
    </div>
    ${longText({ prefix: "spp", place: "spp-content-field", name: "backstory", label: "Backstory", placeholder: "Their history, important events, and background...", limit: TEXT_LIMIT, optional: true })}
    ${longText({ prefix: "spp", place: "spp-content-field", name: "additionalNotes", label: "Additional Notes", placeholder: "Anything else to keep in mind...", limit: TEXT_LIMIT, optional: true })}
    <p class="step-fault" id="spp-create-error" role="alert" hidden></p>
  </section>
  ${simpleFooter("spp", html`<button type="button" class="button spp-create" data-action="create"><span aria-hidden="true">✓</span> Create Persona</button>`)}`;
