/*
 * Fills the page of one persona, found by the id in the address, and wires its buttons to changes
 * of the stored personas. `show` and the button handlers look the persona up again each time, so
 * they act on what is stored now and not on what was first drawn. Writes go through `change`,
 * which reports a failure and tells its caller whether to go on. The member's own texts and the
 * played stories are set up once and redrawn through the functions that they return.
 */
import { accountStore } from "../../backend/account-store";
import type { IconKey } from "../../chrome/icons/keys";
import { icon } from "../../chrome/icons/registry";
import { type LocalPersona, looksOf, personaOfAddress, tagsOf } from "../../device/personas";
import { cssPicture, pageAddress } from "../../kit/address";
import { isolateBidi } from "../../kit/bidi";
import { askFirst } from "../../kit/dialog";
import { draw, html, type Markup } from "../../kit/html";
import { markChosen } from "../../kit/mark-chosen";
import { looseTextOf, recordOf, textOf } from "../../kit/read";
import { portraitStyle } from "../../kit/sample-portrait";
import { say } from "../../kit/status";
import { whenPageRestored } from "../../kit/wait";
import { leaveFor } from "../../start-story/open-chat";
import { findDraft } from "../creator/drafts";
import { editAddress } from "../edit-mode";
import { GENDERS, labelOf, ROLES } from "../steps/options";
import { type Change, duplicate, makeDefault, remove } from "../store/changes";
import { isExample } from "../store/samples";
import { storedPersonas } from "../store/stored-personas";
import { ownTexts } from "./own-texts";
import { playedStories } from "./played-stories";
import "./persona-detail.css";

/** The page of one persona: who they are, the member's notes about them, and what can be done with them. */
export function personaDetail(): void {
  const part = (id: string) => document.getElementById(id);
  const body = part("detail-body");
  if (!body) return;
  const kept = storedPersonas(null);
  const idInAddress = new URLSearchParams(location.search).get("id") ?? "";

  function persona(): LocalPersona | undefined {
    const store = kept.now();
    // An address without an id shows the first stored persona. An id that matches nothing doesn't
    // fall back to it: `show` then draws the not-found text.
    return idInAddress ? personaOfAddress(store, idInAddress) : store?.personas[0];
  }

  const showStatus = (text: string, state: "done" | "failed" = "done") => say(part("detail-message"), text, state);

  /** Returns whether the change was stored. If not, the page says so, and stores it with the next change. */
  function change(wanted: Change, keep = kept.change): boolean {
    // Only the duplicate button passes `kept.add` as `keep`. The other buttons and `ownTexts`
    // leave it out and get `kept.change`.
    const isKept = keep(wanted);
    if (!isKept) showStatus("Could not save changes on this device.", "failed");
    return isKept;
  }

  function show(): void {
    const shown = persona();
    if (shown) {
      showPersona(shown, shown.id === kept.now()?.defaultId);
      showStories();
      // Repeating this doesn't wipe what the member is typing: a field with unsaved text is
      // skipped.
      showTexts();
    } else showNotFound();
  }

  /** While the copy's page opens, a second press must not make a second copy. */
  let isLeaving = false;
  // Each key is the id of a button, and the loop below connects the two.
  const actions: Record<string, (shown: LocalPersona) => void> = {
    "detail-edit": ({ id }) => location.assign(editAddress(id)),
    "set-default"({ id }) {
      const isKept = change(makeDefault(id));
      // The redraw runs whether or not the write succeeded. Only the success text depends on it,
      // so that it can't cover the failure that `change` has just shown.
      show();
      if (isKept) showStatus("Default persona updated.");
    },
    async duplicate({ id }) {
      // One clock reading serves both the copy and the address, which names the copy by these
      // milliseconds. A second reading could differ and lead to a persona that doesn't exist.
      const now = new Date();
      if (isLeaving || !change(duplicate(id, now), kept.add)) return;
      isLeaving = true;
      await leaveFor(pageAddress("persona-detail", { id: now.getTime() }));
      isLeaving = false;
    },
    async "delete-persona"({ id, name }) {
      // A numeric id marks a persona that isn't in the account, so for those the text leaves out
      // the sentence about staying there.
      const isSure = await askFirst({
        title: "Delete persona?",
        text: `Delete ${isolateBidi(name)} from this device? This cannot be undone.${typeof id === "string" ? STAYS_PLAYABLE : ""}`,
        confirm: "Delete persona",
        danger: true,
      });
      const draft = findDraft(accountStore, String(id));
      if (!isSure || !change(remove(id))) return;
      // Reached only after the removal was stored, so a cancelled or failed deletion keeps the
      // draft.
      draft.discard();
      location.assign(pageAddress("personas"));
    },
  };
  for (const [id, act] of Object.entries(actions)) {
    part(id)?.addEventListener("click", () => {
      // Looked up at the press, since the persona may have been deleted in another tab. Then the
      // not-found text is drawn instead.
      const shown = persona();
      if (shown) act(shown);
      else show();
    });
  }
  const tabs = document.querySelectorAll<HTMLElement>("[data-tab]");
  for (const tab of tabs) tab.addEventListener("click", () => openTab(tabs, tab));

  // Both look up their elements in the body at once, so they must run before the first `show()`,
  // which may replace the body's content. `show` also calls the two functions returned here.
  const showStories = playedStories(body, persona);
  const showTexts = ownTexts(body, { persona, change, showStatus });
  // Browsers send `storage` to the other tabs and not to the one that wrote, which is why
  // `set-default` redraws by itself.
  window.addEventListener("storage", show);
  whenPageRestored(show);
  show();
}

/** A deletion only concerns this device. */
const STAYS_PLAYABLE = " They stay in your account, so you can still start new stories with them.";

function openTab(tabs: NodeListOf<HTMLElement>, chosen: HTMLElement): void {
  markChosen(tabs, (tab) => tab === chosen);
  for (const tab of tabs) {
    // For `data-tab="details"` this gives `details-panel`, which `showPersona` fills.
    const panel = document.getElementById(`${tab.dataset.tab}-panel`);
    if (panel) panel.hidden = tab !== chosen;
  }
}

function fill(id: string, markup: Markup): void {
  const element = document.getElementById(id);
  if (element) draw(element, markup);
}

function showNotFound(): void {
  fill(
    "detail-body",
    html`<section class="card empty-state"><h1>Persona not found</h1>
      <p>Return to Personas and choose a persona to view.</p>
      <a class="button quiet" href="${pageAddress("personas")}">Personas</a></section>`,
  );
  document.getElementById("detail-hero")?.setAttribute("hidden", "");
}

function showPersona(persona: LocalPersona, isDefault: boolean): void {
  const { name, description, traits } = persona;
  const identity = recordOf(recordOf(persona.profile).identity);
  // A title holds plain text only, so `isolateBidi` does here what the `<bdi>` element does in the
  // heading below.
  document.title = `${isolateBidi(name)} · ZeduzuruRizi`;
  fill("detail-name", html`${name}`);
  const status = isDefault ? "Main Persona" : "Persona";
  // A default persona with a numeric id gets "Main Persona · Only on this device: edit and save to
  // play as them". An empty reason is filtered out, so no separator is left hanging.
  fill("detail-status", html`${[status, whyNotPlayed(persona)].filter(Boolean).join(" · ")}`);
  fill("about-title", html`About <bdi>${name}</bdi>`);
  fill("about-text", html`${description || "No description yet."}`);
  // Traits come before tags, and a word that is in both is shown once, in its place among the
  // traits.
  fill(
    "detail-traits",
    html`${[...new Set([...traits, ...tagsOf(persona, isDefault)])].map((each) => html`<span class="chip">${each}</span>`)}`,
  );
  showLooks(persona);
  document.getElementById("set-default")?.toggleAttribute("disabled", isDefault);

  // The label of a chosen option counts first. If it is empty, the role gives way to the
  // occupation, and the gender to the one in the profile.
  fill(
    "detail-facts",
    html`${fact("role", "Role", labelOf(ROLES, textOf(persona.role)) || textOf(persona.occupation))}
      ${fact("gender", "Gender", labelOf(GENDERS, textOf(persona.gender)) || textOf(identity.gender))}
      ${fact("age", "Age", looseTextOf(persona.age))}
      ${fact("pronouns", "Pronouns", textOf(persona.pronouns))}`,
  );
  fill(
    "details-panel",
    html`${(["appearance", "style", "backstory"] as const).map(
      (field) => html`<section class="card"><h2>${TITLES[field]}</h2>
        <p class="detail-long">${textOf(persona[field]) || "Not specified yet."}</p></section>`,
    )}`,
  );
}

/** The service can only start stories with personas that are in the account. */
function whyNotPlayed(persona: LocalPersona): string {
  // Examples are tested first, so that one with a numeric id still gets the text for examples.
  if (isExample(persona)) return "Example: edit it to make it yours";
  return typeof persona.id === "number" ? "Only on this device: edit and save to play as them" : "";
}

/** The persona's own picture fills the head. */
function showLooks(persona: LocalPersona): void {
  const [head, portrait] = ["detail-hero", "detail-portrait"].map((id) => document.getElementById(id));
  const picture = cssPicture(persona.image);
  // `cssPicture` gives "none" if there is no picture to use. The drawn portrait then stays
  // visible, and otherwise the picture behind the head takes its place.
  const isOwn = picture !== "none";
  head?.classList.toggle("on-picture", isOwn);
  head?.style.setProperty("--persona-picture", picture);
  portrait?.toggleAttribute("hidden", isOwn);
  portrait?.setAttribute("style", portraitStyle(looksOf(persona)));
}

/**
 * `showPersona` looks its headings up here, so a field added to its list needs a title too.
 */
const TITLES = { appearance: "Appearance", style: "Style", backstory: "Backstory" };

const fact = (key: IconKey, label: string, value: string): Markup =>
  html`<div class="fact"><span data-icon="${key}" aria-hidden="true">${icon(key)}</span>
    <span class="fact-label">${label}</span><strong>${value || "Not specified"}</strong></div>`;
