/*
 * Draws follow buttons that carry their whole state in data attributes, and answers presses on
 * them. A press goes through `runPress` to `changeFollow`, which asks before it withdraws
 * anything, calls the social layer and updates the control in place. The result then bubbles up as
 * a `social-follow` event, which `onFollow` passes to its listener.
 */
import { closestTo } from "../../kit/closest-to";
import { attributes, html, type Markup } from "../../kit/html";
import { socialLayer } from "../data";
import type { FollowState, ProfileSummary } from "../records";
import { runPress } from "./press";
import { confirm } from "./sheet";
import { toast } from "./toast";

const FOLLOW_LABELS: Record<FollowState, string> = { none: "Follow", requested: "Requested", following: "Following" };

type FollowTarget = Pick<ProfileSummary, "id" | "handle" | "following">;

/** Needs no handler inside the hub. `onFollow` tells what came of a press. */
export const followButton = ({ id, handle, following = "none" }: FollowTarget): Markup =>
  html`<button type="button" class="${following === "none" ? "button" : "button quiet"}" data-follow="${id}"
    data-handle="${handle}" data-state="${following}"
    ${attributes({ "aria-pressed": following === "none" ? null : "true" })}>${FOLLOW_LABELS[following]}</button>`;

export interface FollowChange {
  memberId: string;
  status: FollowState;
}

export function onFollow(place: HTMLElement, listener: (change: FollowChange) => void): void {
  place.addEventListener("social-follow", (event) => listener((event as CustomEvent<FollowChange>).detail));
}

/** Handles every follow button inside the place, including those drawn later. */
export function answerFollowButtons(place: HTMLElement): void {
  place.addEventListener("click", (event) => {
    const control = closestTo<HTMLButtonElement>(event, "[data-follow]");
    if (control) void runPress(control, () => changeFollow(control));
  });
}

/**
 * Keyed by the state that is being left. There is no entry for "none", because a first follow
 * needs no question.
 */
const QUESTIONS = {
  requested: () => ({
    title: "Cancel follow request?",
    body: "Your request will be withdrawn.",
    confirmLabel: "Cancel request",
  }),
  following: (handle: string) => ({
    title: `Unfollow @${handle}?`,
    body: "Their activity will no longer appear in your Following feed.",
    confirmLabel: "Unfollow",
  }),
};

async function changeFollow(control: HTMLButtonElement): Promise<void> {
  const { follow: memberId = "", handle = "" } = control.dataset;
  const before = stateOf(control);
  // A refusal returns before the control is touched, so nothing has to be restored and no event is
  // sent.
  if (before !== "none" && !(await confirm(QUESTIONS[before](handle)))) return;
  control.disabled = true;
  control.textContent = before === "none" ? "Following…" : "Updating…";
  // Stays at the old state if the request fails, so that the `finally` block puts the old label
  // and look back.
  let now = before;
  try {
    const { status } = await (before === "none" ? socialLayer().follow(memberId) : socialLayer().unfollow(memberId));
    // The answer decides: a follow can end as "requested" instead of "following".
    now = status;
  } finally {
    control.disabled = false;
    control.dataset.state = now;
    control.textContent = FOLLOW_LABELS[now];
    control.classList.toggle("quiet", now !== "none");
    control.ariaPressed = now === "none" ? null : "true";
    // The control lost its focus while it was disabled, and a keyboard user needs it back.
    if (document.activeElement === document.body) control.focus({ preventScroll: true });
  }
  // Reached only after success. A failure leaves through `finally` and is shown by `runPress`, so
  // listeners hear of real changes only.
  const detail: FollowChange = { memberId, status: now };
  control.dispatchEvent(new CustomEvent("social-follow", { bubbles: true, detail }));
  if (now === "requested") toast("Follow request sent.");
}

/**
 * A missing or unknown state counts as "none".
 */
const stateOf = ({ dataset: { state } }: HTMLElement): FollowState =>
  state === "following" || state === "requested" ? state : "none";
