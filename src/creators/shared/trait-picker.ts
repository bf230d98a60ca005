import { attributes, draw, html } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { onAction } from "./controls";
import { addTrait, hasTrait, TRAIT_LIMIT, toggleTrait, traitChoices, withoutExtraSpaces } from "./traits";

/** The traits as buttons, and a small form for one that isn't among them. */
export interface TraitPickerOptions {
  presets: readonly string[];
  chosen: readonly string[];
  /** The list's label for screen readers. */
  label: string;
  add: string;
  placeholder: string;
  tooLong?: string;
  /** How long a trait can be, and how many there can be. */
  longest?: number;
  limit?: { count: number; text: string };
  none?: string;
  /** Always shows the field for another trait. Traits added with it have a “×”, since a press removes them for good. */
  showsOwn?: boolean;
  changed(chosen: string[]): void;
  added?(trait: string): void;
  /** While true, its buttons do nothing. */
  isDisabled?(): boolean;
}

export interface TraitPicker {
  show(chosen: readonly string[]): void;
  /** Adds the trait that is still in the field when the member goes on. */
  takeTyped(): void;
}

export function traitPicker(root: HTMLElement, signal: AbortSignal, options: TraitPickerOptions): TraitPicker {
  const { presets, changed, isDisabled = () => false, longest = TRAIT_LIMIT, limit, showsOwn = false } = options;
  let chosen = [...options.chosen];

  draw(
    root,
    html`
      <div class="step-traits" role="group" aria-label="${options.label}"></div>
      <button type="button" class="button quiet step-trait-add" data-action="custom-open" aria-expanded="false"
        ${attributes({ hidden: showsOwn })}><span aria-hidden="true">+</span> ${options.add}</button>
      <form class="step-trait-form" ${attributes({ hidden: !showsOwn })} novalidate>
        <input type="text" maxlength="${longest}" aria-label="Custom personality trait"
          placeholder="${options.placeholder}" autocomplete="off">
        <button type="submit" class="button ${showsOwn && "quiet"}">${showsOwn ? `+ ${options.add}` : "Add"}</button>
        ${!showsOwn && html`<button type="button" class="button quiet" data-action="custom-cancel">Cancel</button>`}
      </form>
      <p class="step-fault" role="alert" hidden></p>
    `,
  );
  const list = partOf(root, ".step-traits");
  const opener = partOf(root, ".step-trait-add");
  const form = partOf<HTMLFormElement>(root, "form");
  const input = partOf<HTMLInputElement>(root, "input");
  const fault = partOf(root, ".step-fault");

  function show(): void {
    const focused = list.contains(document.activeElement) ? document.activeElement?.textContent : null;
    draw(
      list,
      html`${traitChoices(presets, chosen).map((trait) => {
        const isOwn = showsOwn && !hasTrait(presets, trait);
        const label = showsOwn ? `Toggle ${isOwn ? "or remove custom " : ""}trait ${trait}` : null;
        const marks = { "data-trait": trait, "aria-pressed": String(hasTrait(chosen, trait)), "aria-label": label };
        return html`<button type="button" class="step-trait" data-action="toggle-trait" ${attributes(marks)}>
          ${trait}
          ${isOwn && html` <span aria-hidden="true">×</span>`}
        </button>`;
      })}`,
    );
    const buttons = [...list.querySelectorAll("button")];
    // When the focused trait was removed, the last one gets the focus.
    if (focused) (buttons.find((button) => button.textContent === focused) ?? buttons.at(-1))?.focus();
  }

  function say(text: string): void {
    fault.textContent = text;
    fault.hidden = !text;
  }

  function open(isOpen: boolean): void {
    form.hidden = !isOpen;
    opener.setAttribute("aria-expanded", String(isOpen));
    input.value = "";
    say("");
    (isOpen ? input : opener).focus();
  }

  function choose(next: string[]): void {
    chosen = next;
    show();
    changed([...chosen]);
  }

  onAction(root, signal, "data-action", (action, control) => {
    if (isDisabled()) return;
    if (action === "toggle-trait") choose(toggleTrait(chosen, control.dataset.trait ?? ""));
    if (action === "custom-open") open(form.hidden !== false);
    if (action === "custom-cancel") open(false);
  });
  form.addEventListener(
    "submit",
    (event) => {
      event.preventDefault();
      const trait = withoutExtraSpaces(input.value);
      if (!trait) {
        say(options.none ?? "Enter a trait first.");
        input.focus();
      } else if (trait.length > longest) {
        say(options.tooLong ?? "");
      } else if (limit && chosen.length >= limit.count && !hasTrait(chosen, trait)) {
        say(limit.text);
      } else {
        open(showsOwn);
        choose(addTrait(chosen, presets, trait));
        options.added?.(chosen.find((each) => hasTrait([each], trait)) ?? trait);
      }
    },
    { signal },
  );
  // A trait isn't part of the step until it is added.
  form.addEventListener("input", (event) => event.stopPropagation(), { signal });

  show();
  return {
    show(next) {
      chosen = [...next];
      show();
    },
    takeTyped: () => void (input.value.trim() && form.requestSubmit()),
  };
}
