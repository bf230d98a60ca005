import "./followed-creators.css";
import { installation } from "../backend/frontend-config";
import { storedMemberId } from "../backend/transport/session-storage";
import { icon } from "../chrome/icons/registry";
import { pageAddress, pictureAddress } from "../kit/address";
import { elementOf, html, type Markup } from "../kit/html";
import { latest } from "../kit/latest";
import { noticeUse } from "../kit/page-use";
import { partOf } from "../kit/part-of";
import { findPublished } from "../kit/publish";
import { redraw } from "../kit/redraw";
import { whenPageVisible } from "../kit/wait";
import { kindOf, rel } from "./kit/format";
import type { ActivityEvent, ProfileSummary } from "./records";
import { waitForHost } from "./wait-for-host";

const MAX_SHOWN = 12;
const TITLE = "New from creators you follow";

/**
 * Home's strip of what followed creators have just published, shown while the social layer is connected. Its height
 * never depends on its content. Where a host will connect a signed-in member, its space is reserved from the start.
 */
export function followedCreators(): void {
  const data = findPublished("RerozoraSocialData");
  const safety = findPublished("RerozoraSocialSafety");
  const welcome = document.querySelector(".home-welcome");
  if (!data || !safety || !welcome) return;
  const strip = elementOf(html`<section class="home-highlights" aria-label="${TITLE}" data-waits>
    <header class="home-highlights-head">
      <h2>${TITLE}</h2>
      <a class="see-all home-highlights-all" href="${pageAddress("social", { view: "feed" })}">See all</a>
    </header>
    <div class="home-highlights-row"></div>
  </section>`);
  strip.hidden = !(installation().socialHost === true && storedMemberId());
  const row = partOf(strip, ".home-highlights-row");
  const loads = latest();
  const isUsed = noticeUse();
  welcome.after(strip);

  /**
   * Once the member has begun to use the page, only the strip's visibility changes. It keeps its space, so that nothing
   * moves.
   */
  function setHidden(isHidden: boolean): void {
    strip.toggleAttribute("data-waits", isHidden);
    if (!isUsed()) strip.hidden = isHidden;
  }

  // An operation that the social layer doesn't offer also ends in the `catch` below.
  const load = async () => {
    const current = loads.start();
    try {
      const { items } = await data.listActivity({ scope: "following" });
      if (!current()) return;
      const published = safety.filterActivity(items).filter(({ type }) => type.startsWith("published_"));
      const shown = published.slice(0, MAX_SHOWN);
      partOf(strip, ".home-highlights-all").hidden = shown.length === 0;
      if (shown.length > 0) row.role = "list";
      else row.removeAttribute("role");
      const addressOf = (id: string) =>
        data.supports("getCreation")
          ? pageAddress("social", { view: "creation", id })
          : pageAddress("community", { content: id });
      redraw(
        row,
        shown.length > 0 ? html`${shown.map((event) => card(event, addressOf(event.creation.id)))}` : nothingYet(),
      );
      setHidden(false);
    } catch {
      // Keeps the cards if loading them again fails, as it may when a device has just woken up.
      if (current() && strip.hasAttribute("data-waits")) setHidden(true);
    }
  };

  data.onChange(() => {
    // Another member may be signed in now, who must not see the old cards.
    strip.toggleAttribute("data-waits", true);
    void load();
  });
  whenPageVisible(() => void load());
  if (data.mode() !== "disconnected") void load();
  // With a signed-in member the space stays reserved, since a late host may still connect them.
  void waitForHost().then(() => storedMemberId() || setHidden(true));
}

const nothingYet = (): Markup =>
  html`<div class="home-highlights-empty">
    <p>Follow creators to see their newest characters and scenarios here.</p>
    ${" "}
    <a class="home-highlights-discover" href="${pageAddress("social", { view: "discover" })}">Discover creators</a>
  </div>`;

function card({ creation, actor, createdAt }: ActivityEvent, address: string): Markup {
  const { id, type, title, artworkUrl } = creation;
  const kind = kindOf(type);
  const since = age(createdAt);
  const artwork = pictureAddress(artworkUrl);
  return html`<div role="listitem" data-key="${id}">
    <a class="home-highlight" href="${address}" aria-label="New ${kind.toLowerCase()} ${title} by ${actor.displayName}">
      ${artwork && html`<img class="home-highlight-art" src="${artwork}" alt="" loading="lazy" decoding="async">`}
      <span class="home-highlight-meta">
        <small class="home-highlight-kind">${kind}</small>
        <strong class="home-highlight-title">${title}</strong>
        <span class="home-highlight-by">${avatar(actor)}<span>@${actor.handle}${since && ` · ${since}`}</span></span>
      </span>
    </a>
  </div>`;
}

function avatar({ avatarUrl }: ProfileSummary): Markup {
  const picture = pictureAddress(avatarUrl);
  return html`<span class="home-highlight-avatar" aria-hidden="true">${
    picture ? html`<img src="${picture}" alt="" loading="lazy">` : icon("default_avatar")
  }</span>`;
}

/** At least one minute. Nothing for a time in the future, which means that the device's clock is slow. */
const age = (time: string, now = Date.now()): string =>
  Date.parse(time) <= now ? rel(time, now).replace("now", "1m") : "";
