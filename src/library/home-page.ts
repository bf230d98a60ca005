/*
 * Draws the library grid on Home and leaves the loading to `loadLibrary`. Both work on the same
 * `loaded` object: the loader fills in its items and kinds, and the `render` set here reads them
 * to draw cards or a message. The select decides the category, which is read afresh at each use.
 */
import type { Backend } from "../backend/client";
import { insideApp } from "../backend/transport/calls";
import { keepListPosition } from "../chrome/back/list-position";
import { pageAddress } from "../kit/address";
import { showInstead } from "../kit/card-list";
import { chooseOption } from "../kit/choose-option";
import { elementOf, html } from "../kit/html";
import { askedView, keepView } from "../kit/kept-view";
import { continuePanel } from "./continue-panel";
import "./home-page.css";
import { filtered, hasLoaded, type LoadedItems, loadLibrary } from "./library-loader";
import { storyCards } from "./story-card";

/** Home: a greeting, the story to continue, and the library below. */
export async function homePage(backend: Backend, loaded: LoadedItems, grid: HTMLElement): Promise<void> {
  const welcome = continuePanel(backend);
  // A rejected `ready` counts as having no session, so it leads to the sign-in page too.
  if (insideApp() && !(await backend.ready.catch(() => null))) {
    location.replace(pageAddress("account-sign-in"));
    return;
  }
  keepListPosition(grid);
  const select = document.querySelector<HTMLSelectElement>("#home-filter");
  const asked = askedView().get("kind") ?? "";
  // Escaping keeps a quote in the asked value from breaking the selector. A value without an
  // option leaves the select alone.
  if (select?.querySelector(`[value="${CSS.escape(asked)}"]`)) chooseOption(select, asked);
  const category = () => select?.value ?? "all";
  const showMessage = (text: string) =>
    showInstead(grid, elementOf(html`<p class="home-live-empty" role="status">${text}</p>`));

  loaded.render = () => {
    // Without this check, a category that is still loading would be reported as having no stories.
    if (!hasLoaded(loaded, category())) return;
    const shown = filtered(loaded.items.filter(({ kind }) => category() === "all" || kind === category()));
    if (shown.length > 0) storyCards.show(grid, shown);
    else showMessage(loaded.items.length > 0 ? "No stories match these filters." : NOTHING_YET);
    welcome.cardsShown();
  };
  const stories = loadLibrary({
    backend,
    loaded,
    grid,
    category,
    loading: () => showMessage("Loading your Library…"),
    above: welcome.load,
    failureMessage: "Your Library could not be loaded.",
  });
  select?.addEventListener("change", () => {
    // The first option is kept as an empty value.
    keepView({ kind: select.selectedIndex > 0 ? select.value : "" });
    stories.show();
  });
}

const NOTHING_YET = "New stories are on their way. Explore the Library or create your own.";
