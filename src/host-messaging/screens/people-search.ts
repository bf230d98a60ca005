/*
 * Pairs a text field with a result list that follows it. Each input event sends its own search,
 * and the caller decides who is offered and how a row looks.
 */
import type { ProfileRow } from "../../social/transport/client";
import { avatar, box, type Stage, textField } from "./stage";

/** A search field for members, and its results without those who can't be chosen. */
export function peopleSearch(
  stage: Stage,
  label: string,
  isWanted: (person: ProfileRow) => boolean,
  row: (person: ProfileRow) => HTMLElement,
): { field: HTMLInputElement; found: HTMLElement } {
  const field = textField(stage, label);
  const found = box("member-list");
  field.addEventListener("input", () =>
    stage.act(async () => {
      const typed = field.value;
      const people = await stage.api.searchProfiles(typed);
      // Answers can arrive out of order. If "an" is answered after the field has changed to "ann",
      // its people are dropped.
      if (!stage.isShown() || field.value !== typed) return;
      found.replaceChildren(...people.filter((each) => each.user_id !== stage.me && isWanted(each)).map(row));
    }),
  );
  return { field, found };
}

export const personLine = (stage: Stage, person: ProfileRow, name: string, ...controls: HTMLElement[]): HTMLElement =>
  box("member-row", avatar(stage, person), box("member-words", name), ...controls);
