/*
 * Draws the three screens for making a group. Each screen builder passes its name, body and foot
 * to one shared frame, which adds the progress list and returns a detached element. Nothing here
 * keeps state or listens for events: the draft comes in as an argument, and the view reacts to the
 * action names on the buttons.
 */
import { backArrow } from "../../kit/control-art";
import { attributes, elementOf, html, type Markup } from "../../kit/html";
import { PICTURE_KINDS } from "../../kit/picture-file";
import { socialLayer } from "../data";
import { button } from "../kit/controls";
import { personRow } from "../kit/people";
import type { ProfileSummary } from "../records";
import { conversationPicture } from "./picture";

/**
 * The order matters, since a step's position decides whether it counts as done. The same strings
 * serve as visible labels and as the action names that switch screens.
 */
const STEPS = ["People", "Details", "Review"] as const;
export type Step = (typeof STEPS)[number];

/** What the member has entered for the new group. */
export interface GroupDraft {
  /**
   * Kept exactly as typed, spaces included, and trimmed only where it is shown or sent.
   */
  name: string;
  /**
   * An address that an image can load, or null while no picture is chosen.
   */
  picture: string | null;
  /**
   * The keys are the member ids that are sent when the group is created.
   */
  chosen: ReadonlyMap<string, ProfileSummary>;
}

/** The step without its list of people and its foot: the view adds both. */
export const peopleStep = (): HTMLElement => step("People", html`<div class="group-people"></div>`, html``);

/**
 * The field starts with the untrimmed name, so coming back from the review shows what was typed.
 */
export const detailsStep = (group: GroupDraft): HTMLElement =>
  step(
    "Details",
    html`
      <div class="group-picture">
        <div class="group-picture-now">${groupPicture(group, "xl")}</div>
        ${
          socialLayer().supports("setGroupAvatar") &&
          html`
            ${button("Choose picture", { action: "choose" })}
            <small>Optional</small>
            <input type="file" accept="${PICTURE_KINDS.join()}" aria-label="Choose group picture" hidden>
          `
        }
      </div>
      <label class="field">
        <span class="field-label">Group name</span>
        <input type="text" name="name" data-draft maxlength="80" autocomplete="off" enterkeyhint="next"
          value="${group.name}">
      </label>
    `,
    html`${stepBack("People")}${button("Review", { look: "primary", action: "Review" })}`,
  );

/**
 * Shows the trimmed name, which is also the title that the view sends.
 */
export const reviewStep = (group: GroupDraft): HTMLElement =>
  step(
    "Review",
    html`
      <div class="group-picture">
        ${groupPicture(group, "lg")}
        <h2>${group.name.trim()}</h2>
        <p>${group.chosen.size} invited · you are the owner</p>
      </div>
      <section><h2>Participants</h2>${[...group.chosen.values()].map((person) => personRow(person))}</section>
      <p class="social-note">Invited people join when they accept your invitation.</p>
    `,
    html`${stepBack("Details")}${button("Create group", { look: "primary", action: "create" })}`,
  );

/**
 * A name of only spaces trims to an empty string, so the picture falls back to the title "Group".
 */
export const groupPicture = ({ name, picture }: Omit<GroupDraft, "chosen">, size: "lg" | "xl"): Markup =>
  conversationPicture({ kind: "group", title: name.trim() || "Group", avatarUrl: picture }, size);

/**
 * For "Details", at position 1, "People" at 0 is done, "Details" is now, and "Review" at 2 has no
 * state. The tabindex of -1 lets the view focus the current step by script without adding a stop
 * to the Tab order.
 */
const step = (shown: Step, body: Markup, foot: Markup): HTMLElement =>
  elementOf(
    html`<section class="group-new">
      <ol class="group-steps">
        ${STEPS.map((each, at) => {
          const state = each === shown ? "now" : at < STEPS.indexOf(shown) ? "done" : null;
          return html`<li ${attributes({
            "data-state": state,
            "aria-current": state === "now" && "step",
            tabindex: state === "now" && -1,
          })}>${each}</li>`;
        })}
      </ol>
      ${body}
      <footer class="group-foot">${foot}</footer>
    </section>`,
  );

/**
 * The view finds this button by its data-control and disables it while the group is being made.
 * The action is the name of the step to return to.
 */
const stepBack = (to: Step): Markup =>
  html`<button type="button" data-control="step-back" data-action="${to}" aria-label="Back" title="Back">
    ${backArrow()}
  </button>`;
