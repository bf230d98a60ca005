/*
 * Fills the page of a single favourite, chosen by the `key` parameter of the address, from the
 * list that favouriteItems puts together. A key that isn't in that list gets a short notice with a
 * link back. For a known one, the star, the note and the tags are each written to the device when
 * they change, and the page is then drawn from what was stored. The same drawing runs again when
 * the stars or details change on the device, so `show` may come at any moment, even while a note
 * is being typed.
 */
import { unsavedChanges } from "../../backend/unsaved-changes";
import { favouriteStar } from "../../chrome/controls/star";
import { whenDeviceChanges, whenOwnerChanges } from "../../device/device-changes";
import { isolateBidi } from "../../kit/bidi";
import { closestTo } from "../../kit/closest-to";
import { guardRowRemoval, isByKeyboard } from "../../kit/double-taps";
import { draw, elementOf, html } from "../../kit/html";
import { markFieldsSaved } from "../../kit/mark-fields-saved";
import { partOf } from "../../kit/part-of";
import { findPublished } from "../../kit/publish";
import { portraitStyle } from "../../kit/sample-portrait";
import { say } from "../../kit/status";
import { fits, limitText } from "../../kit/text-limits";
import { type FavouriteItem, favouriteItems } from "./favourite-items";
import {
  changeDetails,
  DETAILS_KEY,
  FAVOURITES_KEY,
  type FavouriteDetails,
  favouriteDetails,
  favouriteKeys,
  setFavourite,
  withoutTag,
  withTag,
} from "./favourites";
import "../about.css";
import "./favourite-detail.css";

/** The page of one favourite: its description, a link to it, and the member's own note and tags. */
export function favouriteDetail(): void {
  const hero = document.getElementById("fav-detail-hero");
  if (!hero) return;
  // Without the parameter the key is empty. This matches nothing, since the keys in the list start
  // with a kind and a colon.
  const key = new URLSearchParams(location.search).get("key") ?? "";
  const item = favouriteItems().find((each) => each.key === key);
  if (item) showItem(hero, item);
  else showNothing(hero);
  whenOwnerChanges(() => location.reload());
}

function showNothing(hero: HTMLElement): void {
  partOf(hero, "#favorite-title").textContent = "Favorite not found";
  for (const part of hero.querySelectorAll<HTMLElement>(".favorite-art, #favorite-subtitle, #favorite-open")) {
    part.hidden = true;
  }
  draw(
    partOf(document, "#favorite-body"),
    html`<div class="empty-state"><p>Return to Favorites to choose an item.</p>
      <a class="button quiet" href="./favorites-page.html">Favorites</a></div>`,
  );
}

function showItem(hero: HTMLElement, item: FavouriteItem): void {
  const { key, kind, title } = item;
  const body = partOf(document, "#favorite-body");
  const status = partOf(body, "#favorite-save-status");
  const note = partOf<HTMLTextAreaElement>(body, "#favorite-note");
  const tags = partOf(body, "#favorite-tags");
  const toggle = partOf(body, "#remove-favorite");
  // It can start as pressed because the item came from the list of favourites. From then on,
  // showStar sets it from the stored list.
  const star = elementOf(favouriteStar({ id: "detail-favorite", label: "Toggle favorite", pressed: true }));

  document.title = `${isolateBidi(title)} · ZeduzuruRizi`;
  partOf(hero, "#favorite-title").textContent = title;
  partOf(hero, "#favorite-subtitle").textContent = item.subtitle ?? "";
  partOf(hero, ".favorite-art").setAttribute("style", portraitStyle(item));
  const open = partOf<HTMLAnchorElement>(hero, "#favorite-open");
  open.href = item.url;
  open.textContent = { rp: "▶ Open RP", scenario: "▶ View scenario", character: "View character" }[kind];
  partOf(body, "#favorite-about-title").textContent = kind === "rp" ? "About this RP" : `About ${isolateBidi(title)}`;
  partOf(body, "#favorite-about").textContent = item.description;
  findPublished("RerozoraContentReporting")?.attach(body.querySelector("section"), item);
  hero.append(star);

  const showTags = (details: FavouriteDetails) =>
    draw(
      tags,
      html`${details.tags.map(
        (tag) => html`<button type="button" class="chip" data-tag="${tag}" aria-label="Remove tag ${tag}">
          ${tag} ×
        </button>`,
      )}`,
    );
  // `wanted` receives the details as they are stored at that moment, not as they are drawn here,
  // so a tag that another tab has added isn't lost. If the device refuses, the drawn tags stay as
  // they were, and false tells the caller to keep what was typed.
  const change = (wanted: (details: FavouriteDetails) => FavouriteDetails) => {
    const details = changeDetails(key, wanted);
    if (details) showTags(details);
    say(status, details ? "Saved on this device." : "Could not save on this device.", details ? "done" : "failed");
    return details !== null;
  };

  const showStar = () => {
    const isFavourite = favouriteKeys().includes(key);
    star.ariaPressed = String(isFavourite);
    toggle.textContent = isFavourite ? "★ Remove from Favorites" : "☆ Add to Favorites";
  };
  for (const control of [star, toggle]) {
    control.addEventListener("click", () => {
      // Both controls take their direction from the star: while it is pressed, a click on either
      // removes the favourite. The page stays open after that, with its note and tags, so the same
      // click can bring the star back.
      if (setFavourite(key, star.ariaPressed !== "true")) showStar();
      else say(status, "Could not save favorites.", "failed");
    });
  }

  // Read before the first call of limitText, so that a raised limit doesn't become the normal one.
  // With a limit of 500, a merged note of 620 characters gets 620, and a later one of 300 gets 500
  // again.
  const longest = note.maxLength;
  // The note as the device was last known to hold it. A field that differs from it contains text
  // that isn't stored. unsavedChanges gets the same object, so its `note` is set in place and the
  // object is not replaced.
  const stored = { note: note.value };
  const showDetails = () => {
    const details = favouriteDetails()(key);
    showTags(details);
    // If the device has refused the typed note, it exists only in this field and must not be replaced.
    if (note.value === stored.note && note.value !== details.note) {
      note.value = details.note;
      // The notes of two devices may have been merged into one that is longer than the limit.
      limitText(note, Math.max(longest, details.note.length));
    }
    // This is also set when the field was left alone. If "ab" was refused and another tab has
    // stored "c", the field keeps "ab", still differs from `stored.note`, and so is spared the
    // next time too.
    stored.note = details.note;
  };
  const unsaved = unsavedChanges(`favorite-note.${key}`, partOf(body, "#favorite-note-form"), stored);
  note.addEventListener("input", () => {
    const { value } = note;
    if (!fits(note)) say(status, "Not saved: this note is too long.", "failed");
    else if (change((details) => ({ ...details, note: value }))) stored.note = value;
    // Called in each case, whether the note was stored, refused or too long, and only after
    // `stored.note` has been brought up to date.
    unsaved.keep();
  });
  const newTag = partOf<HTMLInputElement>(body, "#favorite-tag-input");
  const press = guardRowRemoval(tags, "[data-tag]");
  tags.addEventListener("click", (event) => {
    const chip = closestTo(event, "[data-tag]");
    if (!chip) return;
    void press(event, chip, () => {
      // The position is taken before the change, which draws the tags again. Of the tags A, B and
      // C, removing B (1) moves the focus to C, which is now at 1. Removing C (2) finds no button
      // there, so the focus goes to the input.
      const at = Array.from(tags.children).indexOf(chip);
      const isGone = change(withoutTag(chip.dataset.tag ?? ""));
      if (isGone && isByKeyboard(event)) (tags.querySelectorAll("button")[at] ?? newTag).focus();
    });
  });
  partOf(body, "#favorite-tag-form").addEventListener("submit", (event) => {
    event.preventDefault();
    // A refused tag stays in the field for another attempt. Blank input is simply cleared, and so
    // is a tag that the favourite has already, as withTag then leaves the tags as they are.
    if (newTag.value.trim() && !change(withTag(newTag.value))) return;
    newTag.value = "";
    markFieldsSaved(partOf(body, "#favorite-tag-form"));
  });

  const show = () => {
    showStar();
    showDetails();
  };
  whenDeviceChanges([FAVOURITES_KEY, DETAILS_KEY], show);
  show();
  // The event sends the text through the input listener above, which checks its length and tries
  // to store it as if it had just been typed.
  if (unsaved.bringBack()) note.dispatchEvent(new Event("input", { bubbles: true }));
}
