/*
 * Adapts markup functions to hosts that work with DOM elements. The builders for chips, buttons,
 * rows and cards turn markup into an element and return it, while the two list builders fill a
 * `place` that the host supplies and return the promise of the wrapped call. Callbacks from the
 * host are attached to the new element itself.
 */
import { elementOf, html } from "../../kit/html";
import { type Chip, chips, onChip } from "../kit/chips";
import { creationCard } from "../kit/creations";
import { followButton, onFollow } from "../kit/follow-button";
import { personRow } from "../kit/people";
import type { FollowState, ProfileSummary, PublicCreation } from "../records";
import { activityList } from "./activity";
import { likesAndComments } from "./likes-and-comments";

/**
 * The components of the hub's own views, as elements for views that a host adds. Rows, cards and follow buttons work by
 * themselves inside the hub, so none of them uses the `_context` that hosts pass.
 */
export const VIEW_BUILDERS = {
  chips(items: readonly Chip[], active: string, pick: (key: string) => unknown, testid?: string): HTMLElement {
    const row = elementOf(chips(items, active));
    if (testid) row.dataset.testid = testid;
    onChip(row, pick);
    return row;
  },

  followButton(
    person: Pick<ProfileSummary, "id" | "handle" | "following">,
    _context?: unknown,
    changed?: (status: FollowState) => unknown,
  ): HTMLElement {
    const control = elementOf(followButton(person));
    // Hands on just the new status. `changed` may be left out, since the button does its work
    // without it.
    onFollow(control, ({ status }) => changed?.(status));
    return control;
  },

  personRow(
    person: ProfileSummary,
    _context?: unknown,
    { trailing, testid }: { trailing?: Element | null; testid?: string } = {},
  ): HTMLElement {
    // The empty span is there to make `personRow` draw its trailing slot. The next line swaps it
    // for the host's own element, which is moved and not copied, so its listeners stay.
    const row = elementOf(personRow(person, { testid, trailing: trailing && html`<span></span>` }));
    if (trailing) row.querySelector(".social-person-trailing")?.replaceChildren(trailing);
    return row;
  },

  creationCard: (creation: PublicCreation, _context?: unknown): HTMLElement => elementOf(creationCard(creation)),

  // The scope's type isn't exported by its module, so it is taken from the function's signature
  // and follows any change there.
  activityList: (place: HTMLElement, scope: Parameters<typeof activityList>[1], _context?: unknown): Promise<void> =>
    activityList(place, scope),

  likesAndComments: (
    place: HTMLElement,
    of: Parameters<typeof likesAndComments>[1],
    _context?: unknown,
  ): Promise<void> => likesAndComments(place, of),
};
