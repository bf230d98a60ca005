/*
 * Keeps one list of stories and one view of it, and draws the page from the two. `load` runs at
 * the start and on each session event: it clears the list, fetches the stories, renders them and
 * then adds missing pictures. Typing, a tab or the sort button goes through `change`, which keeps
 * the view and renders the same stories without a new request. Archiving swaps one story in the
 * list and renders again. Once the service has answered, `current` decides whether a load may
 * still touch the page.
 */
import { signInLink } from "../account/sign-in-link";
import { type Backend, currentMemberId } from "../backend/client";
import { keepListPosition } from "../chrome/back/list-position";
import { reloadAfterSignOut } from "../device/device-changes";
import { knownPictures, loadMissingPictures } from "../device/scenario-pictures";
import { showInstead } from "../kit/card-list";
import { onPageEvent } from "../kit/events";
import { elementOf, html } from "../kit/html";
import { askedView, keepView } from "../kit/kept-view";
import { latest } from "../kit/latest";
import { markChosen } from "../kit/mark-chosen";
import { partOf } from "../kit/part-of";
import { pluralize } from "../kit/pluralize";
import { reasonOf } from "../kit/reason";
import { say } from "../kit/status";
import { listRps, type SavedRp } from "../service/stories";
import { showNotice } from "./notice";
import { openRpOptions } from "./rp-options";
import { rpRows, showPicture } from "./rp-row";
import { type RpView, rpsToShow } from "./rps-to-show";
import { rememberStoryToContinue } from "./story-to-continue";

/** My RPs: all stories that the member plays. They can be searched, sorted, opened and archived here. */
export function myRpsPage(backend: Backend, list: HTMLElement): void {
  const empty = document.getElementById("rp-empty");
  const search = document.querySelector<HTMLInputElement>("#rp-search");
  const sort = document.getElementById("rp-sort");
  const tabs = document.querySelectorAll<HTMLElement>("[data-status]");
  const status = document.querySelector<HTMLElement>(".library-status");

  let rps: SavedRp[] = [];
  let loaded = false;
  const asked = askedView();
  // Read under the same names that `change` keeps: status, q and sort. Any sort other than "title"
  // leaves the stories in the order in which the service lists them.
  const view: RpView = {
    status: asked.get("status") ?? "all",
    search: asked.get("q") ?? "",
    byTitle: asked.get("sort") === "title",
  };

  const render = () => {
    // Nothing can be filtered before the stories are loaded. What is typed until then is used afterwards.
    if (!loaded) return;
    const shown = rpsToShow(rps, view);
    rows.show(list, shown);
    // `shown` is empty both for a member without stories and for a view that matches none, so the
    // text depends on `rps`.
    if (empty) {
      empty.hidden = shown.length > 0;
      partOf(empty, "p").textContent =
        rps.length > 0 ? "No saved stories match this view." : "You have no stories yet.";
    }
    say(status, pluralize(shown.length, "story", "stories"));
  };
  // Replaced as a whole after more pictures have loaded. `pictureOf` reads the variable at each
  // call, so rows drawn later use the newer map.
  let pictures = knownPictures();
  const rows = rpRows({
    pictureOf: ({ scenarioId }) => pictures.get(scenarioId),
    openOptions: (rp) =>
      openRpOptions({
        backend,
        rp,
        status,
        archived(isArchived) {
          const changed = { ...rp, archived: isArchived };
          // Looked up before `rps` is replaced, because afterwards the old object is no longer in
          // it.
          const place = rpsToShow(rps, view).indexOf(rp);
          rps = rps.map((each) => (each === rp ? changed : each));
          rememberStoryToContinue(rps);
          render();
          // The row has been redrawn or is no longer in this view, so its button or that of the next row gets the
          // focus.
          const shown = rpsToShow(rps, view);
          // A story that is still in view keeps the focus. With A, B and C in view, archiving B
          // out of it gives place 1, which is now C. Archiving C gives place 2, which no longer
          // exists, so the last row, B, is taken. If no row is left, the search field gets the
          // focus.
          const next = shown.includes(changed) ? changed : (shown[place] ?? shown.at(-1));
          const row = next && rows.cardOf(next);
          (row?.querySelector<HTMLElement>(".rp-archive") ?? search)?.focus({ preventScroll: true });
        },
      }),
  });

  // A failed request is ignored, since the rows work without pictures. Stories outside the view
  // have no row to update and get their picture when they are drawn.
  const showPictures = async (current: () => boolean) => {
    await loadMissingPictures(backend, rps).catch(() => null);
    if (!current()) return;
    pictures = knownPictures();
    for (const rp of rps) {
      const row = rows.cardOf(rp);
      if (row) showPicture(row, rp, pictures.get(rp.scenarioId));
    }
  };

  const loads = latest(currentMemberId);
  const load = async () => {
    // Emptied first, so that the previous member's stories can't be drawn while the next ones
    // load.
    rps = [];
    loaded = false;
    showInstead(list);
    if (empty) empty.hidden = true;
    say(status, "Loading your saved stories…");
    // The stories are requested while the service is still confirming who the member is.
    const coming = listRps(backend);
    // A rejection during the wait for `ready` would otherwise be reported as unhandled. Awaiting
    // `coming` below still throws it.
    coming.catch(() => {});
    // `loads` compares members, so it can start only when the member is known.
    await backend.ready.catch(() => null);
    const current = loads.start();
    try {
      const answer = await coming;
      if (!current()) return;
      rps = answer;
      loaded = true;
      rememberStoryToContinue(rps);
      render();
      void showPictures(current);
    } catch (failure) {
      if (!current()) return;
      const reason = reasonOf(failure, "Your saved stories could not be loaded.");
      say(status, "");
      // With nobody signed in, a link to sign in takes the place of the retry.
      if (backend.user()) showNotice(list, reason, () => void load());
      else
        showInstead(
          list,
          elementOf(
            html`<div class="empty-state library-live-state" role="status"><p>${reason}</p>${signInLink()}</div>`,
          ),
        );
    }
  };

  /** Makes the controls show the current view. */
  const showView = () => {
    markChosen(tabs, (tab) => tab.dataset.status === view.status);
    if (!sort) return;
    sort.ariaPressed = String(view.byTitle);
    sort.title = view.byTitle ? "Sorted by title A to Z" : "Sorted by latest update";
  };
  // `view` is changed in place, because `render` and the row callbacks read the same object.
  const change = (changes: Partial<RpView>) => {
    Object.assign(view, changes);
    keepView({ status: view.status, q: view.search, sort: view.byTitle ? "title" : "" });
    showView();
    render();
  };

  keepListPosition(list);
  reloadAfterSignOut();
  // Setting the value from code fires no input event, so this doesn't go through `change`.
  if (search) search.value = view.search;
  showView();
  search?.addEventListener("input", () => change({ search: search.value }));
  for (const tab of tabs) tab.addEventListener("click", () => change({ status: tab.dataset.status ?? "all" }));
  sort?.addEventListener("click", () => change({ byTitle: !view.byTitle }));
  onPageEvent("rerozora:session", () => void load());
  void load();
}
