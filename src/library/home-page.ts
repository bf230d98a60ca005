import { type Backend, currentMemberId } from "../backend/client";
import { insideApp } from "../backend/transport/calls";
import { pageAddress } from "../kit/address";
import { hear } from "../kit/events";
import { elementOf, html } from "../kit/html";
import { latest } from "../kit/latest";
import { reasonOf } from "../kit/reason";
import { withTimeout } from "../kit/wait";
import { showInstead } from "./card-list";
import { continuePanel } from "./continue-panel";
import { notice } from "./notice";
import "./home-page.css";
import { filtered, restock, type Shelf } from "./shelf";
import { storyCards } from "./story-card";

/** Home: a greeting, the story left off, and the library right below. */
export async function homePage(backend: Backend, shelf: Shelf, grid: HTMLElement): Promise<void> {
  const welcome = continuePanel(backend);
  const member = await backend.ready.catch(() => null);
  if (insideApp() && !member) {
    location.replace(pageAddress("account-sign-in"));
    return;
  }
  const select = document.querySelector<HTMLSelectElement>("#home-filter");

  shelf.render = () => {
    if (!shelf.loaded) return;
    const category = select?.value ?? "all";
    const shown = filtered(shelf.items.filter((item) => category === "all" || item.kind === category));
    if (shown.length > 0) storyCards.show(grid, shown);
    else say(shelf.items.length > 0 ? "No stories match these filters." : NOTHING_YET);
  };
  const say = (text: string) =>
    showInstead(grid, elementOf(html`<p class="home-live-empty" role="status">${text}</p>`));

  const loads = latest(currentMemberId);
  const load = async () => {
    const current = loads.start();
    shelf.loaded = false;
    say("Loading your Library…");
    grid.ariaBusy = "true";
    const greet = welcome.load();
    try {
      const items = await backend.publicLibrary();
      // The story to continue stands above the cards: coming later, it would push them down.
      await withTimeout(greet, 400, () => null);
      if (!current()) return;
      grid.ariaBusy = null;
      restock(shelf, items);
    } catch (failure) {
      if (!current()) return;
      grid.ariaBusy = null;
      shelf.items = [];
      notice(grid, reasonOf(failure, "Your Library could not be loaded."), load);
    }
    const show = await greet;
    if (current()) show(shelf.items);
  };

  select?.addEventListener("change", () => shelf.render());
  hear("rerozora:session", () => void load());
  void load();
}

const NOTHING_YET = "New stories are on their way. Explore the Library or create your own.";
