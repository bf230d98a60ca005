import "./people.css";
import { icon } from "../../chrome/icons/registry";
import { pictureAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import { attributes, html, type Markup } from "../../kit/html";
import { socialLayer } from "../data";
import { hubQuery } from "../hub/address";
import { communityPage, hasCreationView } from "../hub/creation-place";
import type { FollowState, ProfileSummary, PublicCreation } from "../records";
import { avatar, badgeMarkup } from "./controls";
import { kindOf } from "./format";
import { runPress, tellFailure } from "./press";
import { confirm } from "./sheet";
import { toast } from "./toast";

export type Chip = readonly [key: string, label: string, badge?: string | number | null];

/** One of a few things to look at, in one row. `onChip` hears which. */
export const chips = (items: readonly Chip[], active: string, label = "Show"): Markup =>
  html`<div class="social-chips" role="tablist" aria-label="${label}">
    ${items.map(
      ([key, words, badge]) =>
        html`<button type="button" class="chip" role="tab" data-chip="${key}" aria-selected="${String(key === active)}">
          ${words}
          ${badgeMarkup(String(badge ?? ""))}
        </button>`,
    )}
  </div>`;

/**
 * Once for a place, however often its chips are drawn again. The chosen one is marked already when it is told, and told
 * also while an earlier choice of it still loads: the latest counts.
 */
export function onChip(place: HTMLElement, pick: (key: string) => unknown): void {
  place.addEventListener("click", async (event) => {
    const chip = closestTo(event, "[data-chip]");
    if (!chip) return;
    for (const each of chip.parentElement?.children ?? []) each.ariaSelected = String(each === chip);
    try {
      await pick(chip.dataset.chip ?? "");
    } catch (failure) {
      tellFailure(failure);
    }
  });
}

export interface PersonRowOptions {
  /** What stands at the row's end: a follow button, a tag. */
  trailing?: Markup | null | false;
  testid?: string;
  /** What a press does, in place of opening the profile; its `data-value` is the member's id. */
  action?: string;
  /** What is heard of that. */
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

/** A character or scenario that a member has published. */
export function creationCard(creation: PublicCreation): Markup {
  const { id, type, title, artworkUrl } = creation;
  const kind = kindOf(type);
  const artwork = pictureAddress(artworkUrl);
  return opensCreation(
    { id, label: `${kind}: ${title}`, className: "social-creation" },
    html`<span class="social-creation-art">${
      artwork
        ? html`<img src="${artwork}" alt="" loading="lazy" decoding="async">`
        : icon(type === "scenario" ? "create_scenario" : "create_character", true)
    }</span><span class="social-creation-kind">${kind}</span><strong>${title}</strong>`,
  );
}

/** Leads to a creation: to the hub's view of it, or to its community page where there is none. */
export function opensCreation(
  { id, label, className, focus }: { id: string; label: string; className: string; focus?: string },
  content: Markup,
): Markup {
  const marks = attributes({ class: className, "aria-label": label, "data-key": id });
  return hasCreationView()
    ? html`<button type="button" ${marks} data-opens="${hubQuery("creation", { id, focus })}">${content}</button>`
    : html`<a ${marks} href="${communityPage(id)}">${content}</a>`;
}

const FOLLOW_LABELS: Record<FollowState, string> = { none: "Follow", requested: "Requested", following: "Following" };

type Followed = Pick<ProfileSummary, "id" | "handle" | "following">;

/** Works by itself wherever the hub shows it; `onFollow` hears what came of a press. */
export const followButton = ({ id, handle, following = "none" }: Followed): Markup =>
  html`<button type="button" class="${following === "none" ? "button" : "button quiet"}" data-follow="${id}"
    data-handle="${handle}" data-state="${following}" ${attributes({
      "aria-pressed": following === "none" ? null : "true",
    })}>${FOLLOW_LABELS[following]}</button>`;

export interface FollowChange {
  memberId: string;
  status: FollowState;
}

export function onFollow(place: HTMLElement, hear: (change: FollowChange) => void): void {
  place.addEventListener("social-follow", (event) => hear((event as CustomEvent<FollowChange>).detail));
}

/** Every follow button below the place, those that are still to be drawn included. */
export function answerFollowButtons(place: HTMLElement): void {
  place.addEventListener("click", (event) => {
    const control = closestTo<HTMLButtonElement>(event, "[data-follow]");
    if (control) void runPress(control, () => changeFollow(control));
  });
}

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
  if (before !== "none" && !(await confirm(QUESTIONS[before](handle)))) return;
  control.disabled = true;
  control.textContent = before === "none" ? "Following…" : "Updating…";
  let now = before;
  try {
    const { status } = await (before === "none" ? socialLayer().follow(memberId) : socialLayer().unfollow(memberId));
    now = status;
  } finally {
    control.disabled = false;
    control.dataset.state = now;
    control.textContent = FOLLOW_LABELS[now];
    control.classList.toggle("quiet", now !== "none");
    control.ariaPressed = now === "none" ? null : "true";
    // A disabled control loses the focus; a member at the keyboard goes on from where they were.
    if (document.activeElement === document.body) control.focus({ preventScroll: true });
  }
  const detail: FollowChange = { memberId, status: now };
  control.dispatchEvent(new CustomEvent("social-follow", { bubbles: true, detail }));
  if (now === "requested") toast("Follow request sent.");
}

const stateOf = ({ dataset: { state } }: HTMLElement): FollowState =>
  state === "following" || state === "requested" ? state : "none";
