import { savedTextList } from "../../chat-ui/ui-components";
import { askFirst } from "../../kit/dialog";
import { rebase } from "../../kit/rebase";
import type { RpChatApp } from "./app-types";
import { type FormChanges, fieldGroupOf, fieldsCalled, valuesOf } from "./form-values";

/**
 * Reads the story again before an editor is saved, since another device may have changed the same record. Without a
 * connection, or while the page is being closed, it doesn't wait: the change is then kept on this device.
 */
export async function refreshBeforeSave({ model }: Pick<RpChatApp, "model">): Promise<void> {
  const waiting = new AbortController();
  const { signal } = waiting;
  const closed = new Promise((left) => window.addEventListener("pagehide", left, { signal }));
  await Promise.race([model.refresh().catch(() => {}), closed]);
  waiting.abort();
}

/**
 * Asks before the member's text replaces what another device has saved since they began to type. `now` is the form
 * filled from the story as it is now. Returns false if they would rather keep editing.
 */
export async function confirmReplace({ changes, original }: FormChanges, now: HTMLFormElement): Promise<boolean> {
  const currentValues = valuesOf(now);
  const hasConflict = (name: string) => currentValues[name] !== original[name] && currentValues[name] !== changes[name];
  // A number is quickly typed again, so a conflict in one isn't worth a question.
  const isAsked = (name: string) =>
    fieldsCalled(now, name).every(({ type }) => type !== "number") && !isList(now, name);
  const answers = new Map(
    Object.keys(changes)
      .filter((name) => Object.hasOwn(currentValues, name) && isAsked(name) && hasConflict(name))
      .map((name) => fieldGroupOf(now, name))
      .map((names) => [names.join(), names]),
  );
  if (answers.size === 0) return true;
  return askFirst({
    title: "Replace the newer version?",
    text: "A different version was saved while you were writing. It now says:",
    about: savedTextList(
      [...answers.values()].map((names) => ({ label: labelIn(now, names), text: wordsIn(now, names) || "Nothing" })),
    ),
    confirm: "Save mine instead",
    cancel: "Keep editing",
    danger: true,
  });
}

/** Merges lists: in a field with one item a line, the lines of both sides are kept. */
export function mergeLists(now: HTMLFormElement, { changes, original }: FormChanges): FormChanges {
  const currentValues = valuesOf(now);
  const joined = Object.entries(changes).map(([name, mine]) => [
    name,
    isList(now, name) ? mergeLines(original[name] ?? "", mine, currentValues[name] ?? "") : mine,
  ]);
  return { changes: Object.fromEntries(joined), original };
}

const isList = (form: HTMLFormElement, name: string): boolean =>
  fieldsCalled(form, name).some((field) => field.hasAttribute("data-lines"));

const linesOf = (text: string): string[] => text.split("\n");

const mergeLines = (original: string, mine: string, now: string): string =>
  rebase(linesOf(original), linesOf(now), linesOf(mine)).join("\n");

function labelIn(form: HTMLFormElement, [name = ""]: readonly string[]): string {
  const [field] = fieldsCalled(form, name);
  const label = field?.closest("fieldset")?.querySelector("legend") ?? field?.closest("label")?.querySelector("span");
  return label?.textContent ?? "";
}

const wordsIn = (form: HTMLFormElement, names: readonly string[]): string =>
  names
    .map((name) => {
      const [field] = fieldsCalled(form, name);
      return field instanceof HTMLSelectElement ? field.selectedOptions[0]?.text : valuesOf(form)[name];
    })
    .filter(Boolean)
    .join(" · ");
