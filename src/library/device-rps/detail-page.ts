/*
 * Shows one story from this device, chosen by the `id` in the address, and lets its synopsis be
 * edited. `show` reads the story and its conversations from storage and draws the hero and the
 * body anew; it runs at the start, after a saved edit and when the stored data may have changed.
 * Buttons name an action in data-story, and one click listener on the document looks it up in
 * `actions`, so buttons drawn later work too. `found` stays the story as it was when the page
 * opened.
 */
import { accountStore } from "../../backend/account-store";
import { unsavedChanges } from "../../backend/unsaved-changes";
import type { IconKey } from "../../chrome/icons/keys";
import { icon } from "../../chrome/icons/registry";
import { whenDeviceChanges, whenOwnerChanges } from "../../device/device-changes";
import { assetAddress, cssAddress, cssPicture, pageAddress } from "../../kit/address";
import { isolateBidi } from "../../kit/bidi";
import { closestTo } from "../../kit/closest-to";
import { draw, html, type Markup } from "../../kit/html";
import { capitalise } from "../../kit/initial";
import { pageDialog } from "../../kit/page-dialog";
import { partOf } from "../../kit/part-of";
import { recordOf } from "../../kit/read";
import { portraitStyle } from "../../kit/sample-portrait";
import { changeJson } from "../../kit/storage";
import { seedDemoChat } from "./demo-chat";
import {
  type Background,
  hasId,
  LOCAL_RPS_KEY,
  type LocalRp,
  localRps,
  newestChat,
  SAVED_CHATS_KEY,
  savedChatsOf,
  storedRows,
} from "./device-rps";
import { messageList } from "./message-list";
import { openSavedChat, savedChatsDialog } from "./saved-chats";
import { type StoryTexts, storyTextsOf } from "./story-texts";
import "../library-page.css";
import "../about.css";
import "../story-card.css";
import "./detail-page.css";

/** The page of a story that is stored on this device: its synopsis, its progress and its conversations. */
export function detailPage(): void {
  const hero = document.getElementById("rp-hero");
  if (!hero) return;
  const body = partOf(document, "#rp-body");
  const id = new URLSearchParams(location.search).get("id") ?? "";
  // Reads storage at each call, as another tab may have changed or deleted the story.
  const storyNow = () => localRps().find((rp) => rp.id === id);
  const found = storyNow();
  // Comes before the check for a missing story, so that page reloads too: the next owner may have
  // a story with this id.
  whenOwnerChanges(() => location.reload());
  if (!found) {
    partOf(hero, "#rp-title").textContent = "Roleplay not found";
    for (const part of hero.querySelectorAll<HTMLElement>(".rp-art, #rp-detail-options")) part.hidden = true;
    draw(
      body,
      html`<div class="empty-state">
        <p>Return to My RPs and choose a story.</p>
        <a class="button quiet" href="${pageAddress("rps")}">My RPs</a>
      </div>`,
    );
    return;
  }

  // Before the first `show`, so that a sample conversation is already among those it reads.
  seedDemoChat(accountStore, found);
  const dialog = pageDialog();
  const show = () => {
    // If the story has been deleted meanwhile, the page goes on showing the one it found at first.
    const rp = storyNow() ?? found;
    showHero(hero, rp);
    draw(body, bodyMarkup(rp, storyTextsOf(rp, savedChatsOf(id))));
  };
  const showSavedChats = () => savedChatsDialog(dialog, id);

  const editSynopsis = () => {
    const synopsis = storyTextsOf(storyNow() ?? found, []).editable;
    const element = dialog.show(
      "Edit synopsis",
      html`<form>
        <textarea name="synopsis" autofocus rows="8" maxlength="2000" aria-label="Synopsis">
          ${synopsis}
        </textarea>
        <button type="submit" class="button wide">${icon("save")} Save</button>
      </form>`,
    );
    const form = partOf<HTMLFormElement>(element, "form");
    const unsaved = unsavedChanges(`synopsis.${id}`, form, { synopsis });
    // Added before the event below is sent, so that restored text is kept again as well.
    form.addEventListener("input", unsaved.keep);
    // The dialog asks before it discards text, but only if it has had an `input` event.
    if (unsaved.bringBack()) form.dispatchEvent(new Event("input", { bubbles: true }));
    // Forgets the draft only if the element has left the page by then. While it is still
    // connected, `||` stops and the draft stays.
    element.addEventListener("close", () => element.isConnected || unsaved.forget());
    form.addEventListener("submit", (event) => {
      event.preventDefault();
      const typed = partOf<HTMLTextAreaElement>(form, "textarea").value;
      const isOwn = hasId(id);
      // Changes the rows as they are stored now, not as they were when the dialog opened. Rows of
      // other stories are passed on as they are, and in this story only `synopsis` is replaced.
      const kept = changeJson(accountStore, LOCAL_RPS_KEY, storedRows, (rows) =>
        rows.map((row) => (isOwn(row) ? { ...recordOf(row), synopsis: typed } : row)),
      );
      // Returns before the dialog is closed, so the typed text isn't thrown away when it can't be
      // stored.
      if (!kept) {
        dialog.refuse("Storage unavailable", "Changes could not be saved on this device.");
        return;
      }
      dialog.close();
      // Storage events reach only other tabs, so this page has to redraw itself.
      show();
    });
  };

  const actions: Record<string, () => void> = {
    read() {
      const newest = newestChat(savedChatsOf(id));
      if (newest) openSavedChat(dialog, newest);
      else showSavedChats();
    },
    chats: showSavedChats,
    progress: () => dialog.show("Progress", html`<p>${storyTextsOf(found, savedChatsOf(id)).progress}</p>`),
    synopsis: editSynopsis,
    details: () => dialog.show("RP Details", html`<p>${storyTextsOf(storyNow() ?? found, []).details}</p>`),
    bible: () => dialog.show("World Bible", html`<p class="story-text">${storyTextsOf(found, []).bible}</p>`),
  };
  const act = (event: Event) => {
    const action = closestTo(event, "[data-story]")?.dataset.story;
    // hasOwn keeps out names that objects inherit, such as "toString". A click outside the buttons
    // has no action and does nothing.
    if (action && Object.hasOwn(actions, action)) actions[action]?.();
  };
  // The menu is outside the page's content, so this listens to the whole document.
  document.addEventListener("click", act);
  whenDeviceChanges([LOCAL_RPS_KEY, SAVED_CHATS_KEY], show);
  show();
}

function showHero(hero: HTMLElement, rp: LocalRp): void {
  document.title = `${isolateBidi(rp.title)} · ZeduzuruRizi`;
  partOf(hero, "#rp-title").textContent = rp.pinned ? `${rp.title} ⚑` : rp.title;
  partOf(hero, "#rp-character").textContent = rp.character;
  partOf(hero, ".rp-art").setAttribute("style", portraitStyle(rp));
  draw(partOf(hero, "#rp-detail-options"), icon("header_app_options"));
  // The genres of an imported story are unknown.
  const genres = rp.imported ? [] : ["Romance", "Slow Burn", "Drama", "Adventure"];
  draw(partOf(hero, "#rp-genres"), html`${genres.map((genre) => html`<span class="genre-tag">${genre}</span>`)}`);
  if (rp.background) document.body.style.background = backgroundStyle(rp.background);
}

/**
 * Returns a CSS background. The empty string, for an "image" without its picture for example,
 * removes the inline style, so that the style sheet's background applies.
 */
function backgroundStyle({ kind, image }: Background): string {
  // The layers from top to bottom are the veil, the picture and `--room`. A gradient between two
  // equal colours is a flat tint, needed because CSS takes a plain colour only as the lowest
  // layer. At 76% the castle shows through less than a chosen image at 62%.
  const under = (picture: string, veil: string) =>
    `linear-gradient(${veil}, ${veil}), ${picture} center / cover fixed no-repeat, var(--room)`;
  if (kind === "gradient") return "radial-gradient(circle at 50% 0, var(--plum), var(--room) 70%) fixed";
  if (kind === "image" && image) return under(cssPicture(image), "rgb(10 5 17 / 62%)");
  if (kind === "default") return under(cssAddress(assetAddress("moonlit-castle.png")), "rgb(10 5 17 / 76%)");
  return kind === "none" ? "var(--room)" : "";
}

const panel = (title: string, key: IconKey, content: Markup, control: Markup | null = null): Markup => html`
  <section class="card">
    <header><h2>${icon(key)}${title}</h2>${control}</header>
    ${content}
  </section>
`;

const fact = (title: string, key: IconKey, value: Markup): Markup =>
  html`<div><dt>${icon(key)}${title}</dt><dd>${value}</dd></div>`;

/**
 * `action` must be a key of `actions` in detailPage, or pressing the button does nothing.
 */
const shortcut = (title: string, key: IconKey, action: string): Markup =>
  html`<button type="button" data-story="${action}">${icon(key)}${title}</button>`;

/**
 * A plain link without data-story, so the document's click listener ignores it.
 */
const placeLink = (title: string, key: IconKey, page: string, id: string): Markup =>
  html`<a href="${pageAddress(page, { id })}">${icon(key)}${title}</a>`;

/**
 * Draws the story and texts it is given, so `show` must pass fresh ones. For an imported story,
 * "Read story" is a link to another page; otherwise it is a button for the `read` action.
 */
function bodyMarkup({ id, status, imported }: LocalRp, texts: StoryTexts): Markup {
  // Only the label is capitalised; data-status keeps the stored spelling.
  const state = capitalise(status);
  // An imported story is only text: it has no sample characters and no chat with settings.
  return html`
    <div class="rp-ways">
      ${
        imported
          ? html`<a class="button primary" href="${pageAddress("rp-history", { id })}">
            ${icon("history_backstory")}Read story
          </a>`
          : html`<button type="button" class="button primary" data-story="read">
            ${icon("history_backstory")}Read story
          </button>`
      }
      <button type="button" class="button quiet" data-story="chats">${icon("imported_rp_history")}Saved Chats</button>
    </div>
    <nav class="rp-shortcuts" aria-label="Story">
      ${shortcut("Details", "overview", "details")}
      ${!imported && placeLink("Characters", "cast_characters", "rp-characters", id)}
      ${shortcut("World Bible", "world_bible", "bible")}
      ${!imported && placeLink("Settings", "settings", "rp-settings", id)}
    </nav>
    ${panel(
      "Progress",
      "story_progression",
      html`<dl class="rp-progress">
        ${fact("Messages", "notification_comments", html`${texts.messageCount}`)}
        ${fact("Scenes", "on_scene", html`0`)}
        ${fact("Timeline", "date_timeline", html`—`)}
        ${fact("Status", "current_state", html`<span data-status="${status}">● ${state}</span>`)}
      </dl>`,
      html`<button type="button" class="see-all" data-story="progress">View all ›</button>`,
    )}
    ${panel(
      "Synopsis",
      "scenario_description",
      html`<p class="rp-synopsis">${texts.synopsis}</p>`,
      html`<button type="button" class="rp-edit" data-control="edit" data-story="synopsis" aria-label="Edit synopsis">
        ${icon("edit")}
      </button>`,
    )}
    ${panel(
      "Recent Messages",
      "notification_comments",
      texts.recent.length > 0 ? messageList(texts.recent) : html`<p>${texts.noMessages}</p>`,
      html`<button type="button" class="see-all" data-story="chats">See all ›</button>`,
    )}
  `;
}
