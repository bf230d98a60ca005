import { accountStore } from "../../backend/account-store";
import { storedMemberId } from "../../backend/transport/session-storage";
import type { Changes } from "../../creators/shared/changes";
import { clearOnSignOut } from "../../creators/shared/clear-on-sign-out";
import type { Method } from "../../creators/shared/methods";
import { isSignInNeeded, readyBackend, whyNotSaved } from "../../creators/shared/save-button";
import { signedOutMessage } from "../../creators/shared/signed-out";
import { PERSONAS_KEY, type PersonaId } from "../../device/personas";
import { pageAddress } from "../../kit/address";
import { draw, html } from "../../kit/html";
import { markFieldsSaved } from "../../kit/mark-fields-saved";
import { findPublished } from "../../kit/publish";
import { say } from "../../kit/status";
import { whenPageIsSetUp, whenPageRestored, withTimeout } from "../../kit/wait";
import { showChoice } from "./choice";
import { chosenPicture } from "./chosen-picture";
import { findDraft, isCreatorKey, makeRoomForNewPersona, moveOlderEdit, takeOverTexts } from "./drafts";
import { countSteps, leaveSteps } from "./history";
import { nextOf, openRoute, previousOf, type Route, routeOf } from "./routes";
import { findUnconfirmedSave, type SaveTools, savePersona } from "./save";
import { advancedScreen, type CreatorHost, type CurrentStep, simpleScreen } from "./screens";
import "../../creators/shared/review.css";
import "../../creators/shared/steps.css";
import "../../creators/shared/creator-frame.css";
import "./creator.css";

/**
 * The persona creator. It keeps the draft, opens the step that the page's address names, and saves. The steps only draw
 * themselves and report changes.
 */
export function personaCreator(): void {
  const root = document.getElementById("creator-root");
  const status = document.getElementById("creator-status");
  if (!root || !status) return;

  moveOlderEdit(accountStore);
  const draft = findDraft(accountStore, new URLSearchParams(location.search).get("id") ?? "");
  const route = (): Route => routeOf(location.hash) ?? { mode: "simple", step: 0 };
  const picture = chosenPicture(draft, {
    changed(isKept) {
      enter(new Map());
      if (!isKept) showSaveStatus(false);
    },
    failed: fail,
  });
  let step: CurrentStep | null = null;
  let saving: Promise<void> | null = null;
  let isSafe = true;
  let isLeaving = false;
  /** When the draft on the page was last changed, and whose it is. */
  let seen = "";
  let owner = storedMemberId();

  function fail(failure: unknown): void {
    if (!status) return;
    say(status, "", "failed");
    draw(status, html`${whyNotSaved(failure)}`);
  }

  function showSaveStatus(isKept: boolean): void {
    isSafe = isKept;
    if (root && isKept) markFieldsSaved(root);
    const text = isKept ? KEPT : NOT_KEPT;
    // Said only once, not at every key press, since screen readers read it aloud.
    if (status?.textContent !== text) say(status, text, isKept ? "" : "failed");
  }

  function enter(changes: Changes): void {
    if (isLeaving) return;
    showSaveStatus(draft.enter(changes, route()));
    seen = draft.now().updated;
  }

  const toolsWith = (backend: SaveTools["backend"]): SaveTools => ({
    backend,
    draft,
    device: accountStore,
    mode: route().mode,
    now: () => new Date(),
  });

  async function save(): Promise<void> {
    // Until the save has ended, newer data from other devices doesn't reload the page.
    const endWork = findPublished("RerozoraInfrastructure")?.work.begin();
    try {
      await picture.settled();
      showPersona(await savePersona(toolsWith(await readyBackend())));
    } catch (failure) {
      endWork?.();
      throw failure;
    }
  }

  function showPersona(id: PersonaId): void {
    isLeaving = true;
    // The draft is saved, so what is typed now would be lost.
    root?.toggleAttribute("inert", true);
    leaveSteps(pageAddress("persona-detail", { id }));
  }

  const host: CreatorHost = {
    changed: enter,
    choosePicture: picture.choose,
    removePicture: picture.remove,
    async leaveFor(next) {
      await picture.settled();
      openRoute(next);
    },
    /** After a successful save the page is about to close, so a second press doesn't save again. */
    save() {
      saving ??= save().catch((failure) => {
        saving = null;
        if (isSignInNeeded(failure)) fail(failure);
        throw failure;
      });
      return saving;
    },
    fail,
    openDrafts: () => location.assign(pageAddress("drafts")),
  };

  /**
   * Finds out whether a new persona whose save got no answer is in the account. Until then, no other new persona takes
   * the place of its draft.
   */
  async function findLostSave(): Promise<void> {
    const backend = findPublished("RerozoraBackend");
    if (!backend || !draft.now().sent) return;
    await backend.ready;
    const id = await findUnconfirmedSave(toolsWith(backend));
    if (id === null) return;
    if (routeOf(location.hash)) showPersona(id);
    else render();
  }
  let lookup: Promise<void> = Promise.resolve();
  whenPageIsSetUp(() => {
    lookup = withTimeout(findLostSave(), 10_000, () => {}).catch(() => {});
  });

  async function begin(mode: Method): Promise<void> {
    if (draft.now().sent) say(status, "Looking for the Persona you last saved…", "running");
    await lookup;
    if (!draft.place) {
      if (draft.now().sent && !makeRoomForNewPersona(accountStore)) return showSaveStatus(false);
      if (!draft.now().mode) takeOverTexts(accountStore, draft, mode);
    }
    openRoute({ mode, step: 0 });
  }

  function render(): void {
    if (!root || isLeaving) return;
    step?.destroy();
    step = null;
    root.replaceChildren();
    seen = draft.now().updated;
    const shown = routeOf(location.hash);
    if (shown) showStep(root, shown);
    else showChoice(root, begin);
  }

  /** The draft stores the step, so that it opens there again. */
  function openStep(): void {
    const here = routeOf(location.hash);
    if (here && draft.now().mode && !isLeaving) showSaveStatus(draft.update({ ...here }));
    render();
  }

  function showStep(area: HTMLElement, shown: Route): void {
    area.dataset.sorCreator = "persona";
    const address = draft.picture();
    const given = { ...draft.data(), imageUrl: address, image_url: address };
    const screen = shown.mode === "simple" ? simpleScreen : advancedScreen;
    const isEdited = draft.edited() !== undefined;
    step = screen(area, { route: shown, given, previous: previousOf(shown), next: nextOf(shown), isEdited }, host);
  }

  const edited = draft.edited();
  if (edited && !location.hash) {
    const mode = draft.now().mode || (edited.creationMode === "advanced" ? "advanced" : "simple");
    history.replaceState(history.state, "", `#${mode}/0`);
  }
  countSteps();
  openStep();

  clearOnSignOut(root);
  // Another tab may have changed or saved the draft. When a member signs out, their draft leaves the device.
  window.addEventListener("storage", ({ key }) => {
    if (key !== null && !isCreatorKey(key)) return;
    const isOutdated = draft.now().updated !== seen || (key === PERSONAS_KEY && draft.edited() !== undefined);
    const hasLeft = owner !== null && storedMemberId() === null && seen !== "";
    owner = storedMemberId();
    if (isOutdated || !routeOf(location.hash)) render();
    if (!hasLeft) return;
    say(status, "");
    draw(status, signedOutMessage());
  });
  // After a Back, the page would still have a draft that was saved long ago.
  whenPageRestored(() => location.reload());
  window.addEventListener("beforeunload", (event) => {
    if (!isSafe && !isLeaving) event.preventDefault();
  });
  window.addEventListener("hashchange", () => {
    openStep();
    window.scrollTo({ top: 0 });
    const heading = root.querySelector("h1");
    heading?.setAttribute("tabindex", "-1");
    heading?.focus({ preventScroll: true });
  });
}

const KEPT = "Draft saved on this device.";
const NOT_KEPT = "Unable to save this draft. Try a smaller image or free device storage.";
