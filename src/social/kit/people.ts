import "./people.css";
import { attributes, html, type Markup } from "../../kit/html";
import { hubQuery } from "../hub/address";
import type { ProfileSummary } from "../records";
import { avatar } from "./controls";

export interface PersonRowOptions {
  /** Shown at the end of the row: a follow button or a tag. */
  trailing?: Markup | null | false;
  testid?: string;
  /** What a press does instead of opening the profile. Its `data-value` is the member's id. */
  action?: string;
  /** What a screen reader says for that action. */
  label?: string;
}

/** A member in a list. */
export const personRow = (person: ProfileSummary, { trailing, testid, action, label }: PersonRowOptions = {}): Markup =>
  html`<div class="social-person" data-key="${person.id}" ${attributes({ "data-testid": testid })}>
    <button type="button" class="social-person-main" aria-label="${label ?? `Open profile of ${person.displayName}`}"
        ${attributes(
          action
            ? { "data-action": action, "data-value": person.id }
            : { "data-opens": hubQuery("profile", { user: person.id }) },
        )}>
      ${avatar(person)}
      <span class="social-person-words">
        <strong>${person.displayName}</strong>
        <small>@${person.handle}${person.isCreator && " · Creator"}</small>
      </span>
    </button>
    ${trailing && html`<div class="social-person-trailing">${trailing}</div>`}
  </div>`;
