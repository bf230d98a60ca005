import { type Backend, currentMemberId } from "../backend/client";
import { hear } from "../kit/events";
import { elementOf, html } from "../kit/html";
import { latest } from "../kit/latest";
import { markChosen } from "../kit/mark-chosen";
import { reasonOf } from "../kit/reason";
import { showInstead } from "./card-list";
import { openRpOptions } from "./rp-options";
import { type RpView, readSavedRps, rpsToShow, type SavedRp } from "./rp-records";
import { rpRows, showPicture } from "./rp-row";
import { scenarioPictures } from "./scenario-pictures";
import { signInLink } from "./sign-in-link";

/** My RPs: every story the member plays, to be found, sorted, opened and put away. */
export function myRpsPage(backend: Backend, list: HTMLElement): void {
  const empty = document.getElementById("rp-empty");
  const search = document.querySelector<HTMLInputElement>("#rp-search");
  const sort = document.getElementById("rp-sort");
  const tabs = document.querySelectorAll<HTMLElement>("[data-status]");
  const status = elementOf(html`<p class="library-status" role="status"></p>`);
  const signIn = elementOf(signInLink());
  signIn.hidden = true;
  list.before(status, signIn);

  let rps: SavedRp[] = [];
  let loaded = false;
  let pictures: ReadonlyMap<string, string> = new Map();
  const view: RpView = { status: "all", search: "", byTitle: false };

  const render = () => {
    // What is typed while the stories are on their way counts once they are there.
    if (!loaded) return;
    const shown = rpsToShow(rps, { ...view, search: search?.value ?? "" });
    rows.show(list, shown);
    if (empty) {
      empty.hidden = shown.length > 0;
      empty.textContent = "No saved stories match this view.";
    }
    status.textContent = `${shown.length} stories`;
  };
  const pictureOf = ({ scenarioId }: SavedRp) => pictures.get(scenarioId);
  const rows = rpRows({
    pictureOf,
    openOptions: (rp) =>
      openRpOptions({
        backend,
        rp,
        status,
        archived(archived) {
          rps = rps.map((each) => (each === rp ? { ...rp, archived } : each));
          render();
        },
      }),
  });

  const loads = latest(currentMemberId);
  const load = async () => {
    rps = [];
    loaded = false;
    showInstead(list);
    status.textContent = "Loading your saved stories…";
    signIn.hidden = true;
    // Who the member is shows only now; until then no load could tell whose it is.
    await backend.ready.catch(() => null);
    const current = loads.start();
    try {
      await backend.requireUser();
      const answer = await backend.edge("zeduzururizi-core", "list_rps");
      if (!current()) return;
      rps = readSavedRps(answer);
      loaded = true;
      render();
    } catch (failure) {
      if (!current()) return;
      status.textContent = reasonOf(failure, "Your saved stories could not be loaded.");
      signIn.hidden = backend.user() !== null;
      return;
    }
    if (!rps.some(({ scenarioId }) => scenarioId)) return;
    // A list without pictures is whole too.
    pictures = await scenarioPictures(backend).catch(() => pictures);
    if (!current()) return;
    for (const rp of rps) {
      const row = rows.drawn(rp);
      if (row) showPicture(row, pictureOf(rp));
    }
  };

  search?.addEventListener("input", render);
  for (const tab of tabs) {
    tab.addEventListener("click", () => {
      view.status = tab.dataset.status ?? "all";
      markChosen(tabs, (each) => each === tab);
      render();
    });
  }
  document.getElementById("focus-search")?.addEventListener("click", () => search?.focus());
  sort?.addEventListener("click", () => {
    view.byTitle = !view.byTitle;
    sort.ariaPressed = String(view.byTitle);
    sort.title = view.byTitle ? "Sorted by title A to Z" : "Sorted by latest update";
    render();
  });
  hear("rerozora:session", () => void load());
  void load();
}
