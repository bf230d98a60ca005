import "./text-limits.css";
import { elementOf, html } from "./html";
import { toastLine } from "./toast";

type TextField = HTMLInputElement | HTMLTextAreaElement;

const isTextField = (target: unknown): target is TextField =>
  target instanceof HTMLTextAreaElement || target instanceof HTMLInputElement;

/**
 * Browsers silently cut a pasted text at the field's `maxlength`. Here the text stays whole: the field says by how much
 * it is too long, and its form can't be submitted until it fits. A stored text that is already too long may stay so.
 */
export function textLimits(): void {
  for (const name of ["focusin", "beforeinput"]) {
    document.addEventListener(name, ({ target }) => isTextField(target) && takeOverLimit(target), true);
  }
  document.addEventListener("input", ({ target }) => isTextField(target) && showLength(target), true);
  // After these events a screen may trim or empty the field itself, so all lengths are checked again.
  for (const name of ["input", "click"]) window.addEventListener(name, () => [...lines.keys()].forEach(showLength));
  document.addEventListener(
    "submit",
    (event) => {
      if (!(event.target instanceof Element) || allFit(event.target)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    true,
  );
  // The fields get their first values back only after this event.
  document.addEventListener("reset", () => queueMicrotask(() => [...lines.keys()].forEach(showLength)));
}

const limits = new WeakMap<TextField, number>();

/**
 * Takes the limit over from the browser before anything is typed. Afterwards, a redraw may have made the typed text the
 * field's default, which `limitOf` takes for the stored text.
 */
function takeOverLimit(field: TextField): void {
  if (field.maxLength >= 0) limitText(field, limitOf(field));
}

/** Sets the limit of a field that is filled with another record's text. */
export function limitText(field: TextField, limit: number): void {
  limits.set(field, limit);
  field.removeAttribute("maxlength");
}

/** How many letters the field accepts. A stored text that is longer may stay so, but a draft (`data-draft`) may not. */
export const limitOf = (field: TextField): number =>
  limits.get(field) ??
  (field.maxLength < 0
    ? Number.POSITIVE_INFINITY
    : Math.max(field.maxLength, "draft" in field.dataset ? 0 : field.defaultValue.length));

const excessOf = (field: TextField): number => field.value.length - limitOf(field);

/**
 * Whether the field's text may be saved. If it is too long, the field says so and gets the focus. Forms check this when
 * they are submitted; a button that saves without submitting has to call it.
 */
export function fits(field: TextField): boolean {
  showLength(field);
  if (excessOf(field) <= 0) return true;
  if (field.getClientRects().length > 0) field.focus();
  // The field may be in a part of the form that is hidden now.
  else {
    // A label may contain its field and the message below that, so only the first words in it are the field's name.
    const name = [...(field.labels?.[0]?.childNodes ?? [])].map((part) => part.textContent?.trim()).find(Boolean);
    showToast(`${name ?? "A text"}: ${lines.get(field)?.textContent}`, "error");
  }
  return false;
}
const showToast = toastLine({ "data-too-long": "" });

/** The same for all fields in `place`. The first one that is too long gets the focus. */
export const allFit = (place: ParentNode): boolean =>
  [...place.querySelectorAll("input, textarea")].filter(isTextField).every(fits);

/** The message below each field whose text is too long. */
const lines = new Map<TextField, HTMLElement>();

function showLength(field: TextField): void {
  const excess = excessOf(field);
  const before = lines.get(field);
  if (excess <= 0 || !field.isConnected) {
    before?.remove();
    if (before) field.removeAttribute("aria-invalid");
    lines.delete(field);
    return;
  }
  const line = before ?? elementOf(html`<p class="too-long" role="alert"></p>`);
  const words = `${excess.toLocaleString("en-US")} ${excess === 1 ? "character" : "characters"} too long`;
  if (line.textContent !== words) line.textContent = words;
  if (!line.isConnected) place(line, field);
  lines.set(field, line);
  field.setAttribute("aria-invalid", "true");
}

/** Puts the message below the field or its row. A composer is at the foot of the screen, so there it goes above. */
function place(line: HTMLElement, field: TextField): void {
  let beside: Element = field;
  while (beside.parentElement && isRow(beside.parentElement)) beside = beside.parentElement;
  if (beside instanceof HTMLFormElement) beside.before(line);
  else beside.after(line);
}

function isRow(element: Element): boolean {
  const { display, flexDirection, gridTemplateColumns } = getComputedStyle(element);
  if (display.endsWith("flex")) return flexDirection.startsWith("row");
  return display.endsWith("grid") && gridTemplateColumns.split(" ").length > 1;
}
