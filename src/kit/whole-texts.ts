import "./whole-texts.css";
import { elementOf, html } from "./html";
import { toastLine } from "./toast";

type TextField = HTMLInputElement | HTMLTextAreaElement;

const isTextField = (target: unknown): target is TextField =>
  target instanceof HTMLTextAreaElement || target instanceof HTMLInputElement;

/**
 * A field says with `maxlength` how long its text may get, and browsers cut what is longer without a word. Here it
 * stays whole: the field says by how much it is too long, and its form waits until it fits. What was stored longer
 * may stay so.
 */
export function wholeTexts(): void {
  for (const name of ["focusin", "beforeinput"]) {
    document.addEventListener(name, ({ target }) => isTextField(target) && letIn(target), true);
  }
  document.addEventListener("input", ({ target }) => isTextField(target) && tellLength(target), true);
  // A screen may tidy or empty a field by itself once it has heard of it.
  for (const name of ["input", "click"]) window.addEventListener(name, () => [...lines.keys()].forEach(tellLength));
  document.addEventListener(
    "submit",
    (event) => {
      if (!(event.target instanceof Element) || allFit(event.target)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    true,
  );
  // The fields have their first values again once everybody has heard of it.
  document.addEventListener("reset", () => queueMicrotask(() => [...lines.keys()].forEach(tellLength)));
}

const limits = new WeakMap<TextField, number>();

/**
 * From now on the limit is minded here, as it was before anything was typed: screens may draw what is typed as stored.
 */
function letIn(field: TextField): void {
  if (field.maxLength >= 0) limitText(field, limitOf(field));
}

/** For a field that is filled with another record's text. */
export function limitText(field: TextField, limit: number): void {
  limits.set(field, limit);
  field.removeAttribute("maxlength");
}

/** How many letters the field takes. A text that was stored longer may stay so, a draft (`data-draft`) may not. */
export const limitOf = (field: TextField): number =>
  limits.get(field) ??
  (field.maxLength < 0
    ? Number.POSITIVE_INFINITY
    : Math.max(field.maxLength, "draft" in field.dataset ? 0 : field.defaultValue.length));

const excessOf = (field: TextField): number => field.value.length - limitOf(field);

/**
 * Whether what stands in the field may be saved. If not, the field says so and has the focus. Forms are asked by
 * themselves when they are submitted; a button that saves without that asks here.
 */
export function fits(field: TextField): boolean {
  tellLength(field);
  if (excessOf(field) <= 0) return true;
  if (field.getClientRects().length > 0) field.focus();
  // It may stand in a part of the form that isn't shown now.
  else {
    // A label may stand around its field, and around what is said below it.
    const name = [...(field.labels?.[0]?.childNodes ?? [])].map((part) => part.textContent?.trim()).find(Boolean);
    sayInPassing(`${name ?? "A text"}: ${lines.get(field)?.textContent}`, "error");
  }
  return false;
}
const sayInPassing = toastLine({ "data-too-long": "" });

/** The same for all fields in there; the first that doesn't fit has the focus. */
export const allFit = (place: ParentNode): boolean =>
  [...place.querySelectorAll("input, textarea")].filter(isTextField).every(fits);

/** What is said of fields that hold too much. */
const lines = new Map<TextField, HTMLElement>();

function tellLength(field: TextField): void {
  const excess = excessOf(field);
  const before = lines.get(field);
  if (excess <= 0 || !field.isConnected) {
    before?.remove();
    if (before) field.removeAttribute("aria-invalid");
    lines.delete(field);
    return;
  }
  const line = before ?? elementOf(html`<p class="too-long" role="alert"></p>`);
  const words = `${excess.toLocaleString("en-US")} ${excess === 1 ? "letter" : "letters"} too long`;
  if (line.textContent !== words) line.textContent = words;
  if (!line.isConnected) place(line, field);
  lines.set(field, line);
  field.setAttribute("aria-invalid", "true");
}

/** Below the field, or below whatever stands around it in a row; above a composer, which ends the screen. */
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
