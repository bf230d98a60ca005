import "./followed-creators.css";
import { icon } from "../chrome/icons/registry";
import { pageAddress, pictureAddress } from "../kit/address";
import { elementOf, html, type Markup } from "../kit/html";
import { latest } from "../kit/latest";
import { noticeUse } from "../kit/page-use";
import { partOf } from "../kit/part-of";
import { partner } from "../kit/publish";
import { redraw } from "../kit/redraw";
import { deviceStore } from "../kit/storage";
import { hostsTurn } from "./hosts-turn";
import { kindOf } from "./kit/format";
import type { ActivityEvent, ProfileSummary } from "./records";

const MOST = 12;
const TITLE = "New from creators you follow";

/** Home's strip of what followed creators have just published. It is there while the social layer is connected. */
export function followedCreators(): void {
  const data = partner("RerozoraSocialData");
  const safety = partner("RerozoraSocialSafety");
  const welcome = document.querySelector<HTMLElement>(".home-welcome");
  if (!data || !safety || !welcome) return;
  const strip = elementOf(html`<section class="home-highlights" aria-label="${TITLE}" hidden>
    <header class="home-highlights-head"><h2>${TITLE}</h2><a class="see-all home-highlights-all" href="${pageAddress("social", { view: "feed" })}">See all</a></header>
    <div class="home-highlights-row"></div></section>`);
  const row = partOf(strip, ".home-highlights-row");
  const loads = latest();
  welcome.after(strip);
  const place = placeFor(strip, welcome);

  const load = async () => {
    const current = loads.start();
    if (data.mode() === "disconnected" || !data.supports("listActivity")) {
      strip.hidden = true;
      return;
    }
    try {
      const { items } = await data.listActivity({ scope: "following" });
      if (!current()) return;
      const published = safety.filterActivity(items).filter(({ type }) => type.startsWith("published_"));
      const shown = published.slice(0, MOST);
      partOf(strip, ".home-highlights-all").hidden = shown.length === 0;
      if (shown.length > 0) row.role = "list";
      else row.removeAttribute("role");
      const opens = (id: string) =>
        data.supports("getCreation")
          ? pageAddress("social", { view: "creation", id })
          : pageAddress("community", { content: id });
      redraw(
        row,
        shown.length > 0 ? html`${shown.map((event) => card(event, opens(event.creation.id)))}` : nothingYet(),
      );
      place.show();
    } catch {
      if (current()) place.hide();
    }
  };

  data.onChange(() => void load());
  document.addEventListener("visibilitychange", () => {
    if (document.visibilityState === "visible") void load();
  });
  void load();
  void hostsTurn().then(() => {
    if (data.mode() === "disconnected") place.hide();
  });
}

const HEIGHT = "rerozora.home.highlights-height";

/**
 * The strip comes a while after the page, and finds the place that it had last time. Without one it would push away what
 * the member reads or is about to press: once something stands below, or the page is in use, it waits for the next visit.
 */
function placeFor(strip: HTMLElement, above: HTMLElement) {
  const isUsed = noticeUse();
  const isRead = () => isUsed() || document.querySelector(".home-continue:not([hidden]), .home-library .story-card");
  let kept = Number(deviceStore.read(HEIGHT));
  if (kept > 0) above.style.marginBlockEnd = `${kept}px`;
  const free = () => {
    above.style.marginBlockEnd = "";
  };
  return {
    show() {
      const wasShown = !strip.hidden;
      strip.hidden = false;
      const height = strip.getBoundingClientRect().height + 2 * Number.parseFloat(getComputedStyle(strip).marginBottom);
      deviceStore.write(HEIGHT, String(height));
      strip.hidden = !wasShown && !(kept > 0) && Boolean(isRead());
      if (!strip.hidden) kept = height;
      free();
    },
    hide() {
      strip.hidden = true;
      deviceStore.remove(HEIGHT);
      if (!isUsed()) free();
    },
  };
}

const nothingYet =
  (): Markup => html`<p class="home-highlights-empty">Follow creators to see their newest characters and scenarios here.
  <a class="home-highlights-discover" href="${pageAddress("social", { view: "discover" })}">Discover creators</a></p>`;

function card({ creation, actor, createdAt }: ActivityEvent, address: string): Markup {
  const { id, type, title, artworkUrl } = creation;
  const kind = kindOf(type);
  const since = age(createdAt);
  const artwork = pictureAddress(artworkUrl);
  return html`<div role="listitem" data-key="${id}"><a class="home-highlight" href="${address}" aria-label="New ${kind.toLowerCase()} ${title} by ${actor.displayName}">
    ${artwork && html`<img class="home-highlight-art" src="${artwork}" alt="" loading="lazy" decoding="async">`}
    <span class="home-highlight-meta"><small class="home-highlight-kind">${kind}</small><strong class="home-highlight-title">${title}</strong>
      <span class="home-highlight-by">${face(actor)}<span>@${actor.handle}${since && ` · ${since}`}</span></span></span></a></div>`;
}

function face({ avatarUrl }: ProfileSummary): Markup {
  const picture = pictureAddress(avatarUrl);
  return html`<span class="home-highlight-avatar" aria-hidden="true">${
    picture ? html`<img src="${picture}" alt="" loading="lazy">` : icon("default_avatar")
  }</span>`;
}

const DAY = new Intl.DateTimeFormat(undefined, { day: "numeric", month: "short" });

export function age(time: string, now = Date.now()): string {
  const seconds = (now - Date.parse(time)) / 1000;
  if (!(seconds >= 0)) return "";
  if (seconds < 3600) return `${Math.max(1, Math.floor(seconds / 60))}m`;
  if (seconds < 86_400) return `${Math.floor(seconds / 3600)}h`;
  return seconds < 604_800 ? `${Math.floor(seconds / 86_400)}d` : DAY.format(Date.parse(time));
}
