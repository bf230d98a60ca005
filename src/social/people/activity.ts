/*
 * Fills an element with a paged list of publications, either of one member or of everybody whom
 * the viewer follows. `pagedList` gets the request for a page, the filter and `activityCard` as
 * the way to draw a row. The cards are plain markup without listeners: likes are handled on the
 * list's element, and the profile buttons carry their destination in `data-opens`.
 */
import "./activity.css";
import { icon } from "../../chrome/icons/registry";
import { pictureAddress } from "../../kit/address";
import { html, type Markup } from "../../kit/html";
import { socialLayer } from "../data";
import { hubQuery } from "../hub/address";
import { avatar, empty } from "../kit/controls";
import { creationLink } from "../kit/creations";
import { count, kindOf, rel } from "../kit/format";
import { pagedList } from "../kit/paged-list";
import { onPress } from "../kit/press";
import type { ActivityEvent, ActivityType } from "../records";
import { filterActivity } from "../safety";
import { changeLike, likeButton } from "./likes";

type ActivityScope = { userId: string } | { scope: "following" };

/** The publications of one member, or of everybody whom the viewer follows. */
export async function activityList(place: HTMLElement, scope: ActivityScope): Promise<void> {
  // Registered on the container before the first page is asked for, so that it can also serve rows
  // that are added later.
  onPress(place, { like: changeLike });
  await pagedList<ActivityEvent>(place, {
    // The scope goes out with each cursor, so that a later page continues the same list.
    ask: (cursor) => socialLayer().listActivity(scope, cursor),
    keep: filterActivity,
    row: activityCard,
    none:
      "userId" in scope
        ? empty("No public activity yet", "Published characters and scenarios appear here.")
        : empty(
            "Nothing new from creators you follow",
            "Follow creators in Discover to see their new characters and scenarios here.",
            html`<button type="button" class="button" data-opens="${hubQuery("discover")}">Discover creators</button>`,
          ),
  });
}

/**
 * The `Record` type makes the compiler demand a phrase for each activity type, so a new type can't
 * reach a card without one.
 */
const DONE: Record<ActivityType, string> = {
  published_character: "published a new character",
  published_scenario: "published a new scenario",
  updated_character: "updated a character",
  updated_scenario: "updated a scenario",
};

/**
 * The footer appears if there are likes or a comment count, and each of its two parts can be left
 * out alone. With no `likes` and a `commentCount` of 3, it holds just the link to the comments.
 */
export function activityCard({ id, type, actor, creation, createdAt, likes, commentCount }: ActivityEvent): Markup {
  const artwork = pictureAddress(creation.artworkUrl);
  // Null means that there is no count to show, while 0 is a count. The test is against null
  // because 0 is falsy: a card with 0 comments still gets its link, labelled "0 comments", which
  // leads to the place to write the first one.
  const hasComments = commentCount !== null;
  return html`<article class="card social-event" data-key="${id}">
    <button type="button" class="social-event-actor" aria-label="Open profile of ${actor.displayName}"
        data-opens="${hubQuery("profile", { user: actor.id })}">
      ${avatar(actor, "sm")}
      <span>
        <strong>${actor.displayName}</strong> <small>@${actor.handle}</small>
        <br>
        <small>${DONE[type]} · ${rel(createdAt)}</small>
      </span>
    </button>
    ${creationLink(
      { id: creation.id, label: `Open ${creation.title}`, className: "social-event-creation" },
      html`
        ${artwork && html`<img src="${artwork}" alt="" loading="lazy" decoding="async">`}
        <span>
          <small>${kindOf(creation.type)}</small>
          <strong>${creation.title}</strong>
          ${creation.summary && html`<span>${creation.summary}</span>`}
        </span>
      `,
    )}
    ${
      (likes || hasComments) &&
      html`<footer>
        ${likes && likeButton(likes)}
        ${
          hasComments &&
          creationLink(
            { id: creation.id, label: `${commentCount} comments`, className: "social-like", focus: "comments" },
            html`${icon("notification_comments")}<span>${count(commentCount)}</span>`,
          )
        }
      </footer>`
    }
  </article>`;
}
