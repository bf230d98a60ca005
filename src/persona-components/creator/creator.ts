/*
 * Runs the page on which a persona is written. The fragment of the address decides whether the
 * choice of a method or one step is drawn, and each hashchange draws anew. What a step reports
 * passes through `enteredNow`, which holds back untouched fields, and then through `keep`, which
 * replaces `draft` and writes it to the device. Leaving a step by its own controls and saving both
 * begin with `capture`, so the last words and a picture still being read are in the draft first.
 */
import { pageAddress } from "../../kit/address";
import { elementOf, html } from "../../kit/html";
import { partner } from "../../kit/publish";
import { type Fields, messageOf, textOf } from "../../kit/read";
import { say } from "../../kit/status";
import { deviceStore, readJson } from "../../kit/storage";
import { whenBroughtBack } from "../../kit/wait";
import { PERSONAS_KEY, personaOfAddress, readPersonaStore } from "../store/personas";
import { chosenPicture } from "./chosen-picture";
import {
  asNewPersona,
  DRAFT_KEY,
  dataForSteps,
  editOf,
  type PersonaCreatorDraft,
  readDraft,
  withEntered,
  withPicture,
} from "./draft";
import { enteredIn, showsLess } from "./entered";
import { letWait, otherDraft, takeOther } from "./other-draft";
import { nextOf, openRoute, previousOf, type Route, routeOf } from "./routes";
import { savePersona } from "./save";
import { advancedScreen, type CurrentStep, simpleScreen } from "./screens";
import "../steps/steps.css";
import "./creator.css";

/**
 * The persona creator: keeps the one draft, leads through its steps by the page's address, and saves. The steps
 * themselves only draw and report.
 */
export function personaCreator(): void {
  const root = document.getElementById("creator-root");
  const status = document.getElementById("creator-status");
  if (!root || !status) return;

  let step: CurrentStep | null = null;
  /** Takes from a step's report what the member has changed in it. */
  let enteredNow: (reported: Fields) => Fields = (reported) => reported;
  let saving: Promise<void> | null = null;

  const fail = (failure: unknown) => say(status, messageOf(failure, "Something went wrong. Try again."), "failed");

  const named = new URLSearchParams(location.search).get("id") ?? "";
  let draft = startingDraft(named);
  // Compared as text because an id can be a number: `?id=5` fits a `personaId` of 5. If the device
  // has no persona with that id, the stored draft stays in use and counts as an edit only when it
  // carries the same id.
  const isEdit = named !== "" && String(draft.personaId) === named;

  /** What the device holds of this page's draft; anything else was written by another tab. */
  let kept = deviceStore.read(DRAFT_KEY);

  // Replaces the draft in memory even if the device refuses the write, so the member can go on.
  // `kept` moves on only with a successful write; otherwise the next call would take this page's
  // own older text for another tab's.
  function keep(next: PersonaCreatorDraft): void {
    draft = next;
    // Puts the other tab's draft aside before the write below replaces it.
    if (deviceStore.read(DRAFT_KEY) !== kept) letWait(deviceStore, readJson(deviceStore, DRAFT_KEY, readDraft));
    const text = JSON.stringify(draft);
    if (deviceStore.write(DRAFT_KEY, text)) {
      kept = text;
      say(status, "Draft saved on this device.");
    } else say(status, "Unable to save this draft. Try a smaller image or free device storage.", "failed");
  }

  const picture = chosenPicture((address) => keep(withPicture(draft, address)), fail);

  const host = {
    update: (reported: Fields) => keep(withEntered(draft, enteredNow(reported))),
    choosePicture: (file: File) => picture.choose(file),
    removePicture() {
      // Both are asked because either can stand alone: a refused file never reached the draft, and
      // a draft opened again has an image but no file.
      if (!picture.file() && !draft.data.image) return;
      // Also resets `settled()`, so a refused file no longer keeps the member in the step.
      picture.drop();
      keep(withPicture(draft, ""));
    },
    /** Leaves the step with all that it holds; what can't be taken along keeps the member there. */
    async leaveFor(route: Route | null) {
      try {
        await capture();
        openRoute(route);
      } catch (failure) {
        fail(failure);
      }
    },
    /** Once saved, the page is about to leave, and nothing can save a second time. */
    save() {
      // A second click gets the promise that is already running. Only a failure clears it, which
      // lets the member try again; the failure still reaches the caller.
      saving ??= save().catch((failure) => {
        saving = null;
        throw failure;
      });
      return saving;
    },
    openDrafts: () => location.assign(pageAddress("drafts")),
    fail,
  };

  async function capture(): Promise<void> {
    const held = step?.getData?.();
    if (held) host.update(held);
    // Rejects when the chosen file was refused or couldn't be read, which stops both leaving and
    // saving.
    await picture.settled();
  }

  async function save(): Promise<void> {
    await capture();
    const backend = partner("RerozoraBackend");
    if (!backend) throw new Error("REROZORA is still connecting. Try again in a moment.");
    await backend.ready;
    const id = await savePersona({
      backend,
      device: deviceStore,
      // Handed over as a function, since each `keep` replaces `draft`; a plain value would miss
      // words entered while the request runs.
      current: () => draft,
      note: (change) => keep(change(draft)),
      forget() {
        // If another tab has written its own draft meanwhile, that one stays on the device.
        if (deviceStore.read(DRAFT_KEY) === kept) deviceStore.remove(DRAFT_KEY);
      },
      now: () => new Date(),
    });
    location.assign(pageAddress("persona-detail", { id }));
  }

  function showChoice(area: HTMLElement): void {
    area.removeAttribute("data-sor-creator");
    partner("RerozoraPersonaSelection")?.mount(area, {
      onSelect(mode) {
        // Only an address that names a persona goes on editing it; a new start is somebody new.
        keep({ ...(isEdit ? draft : asNewPersona(draft)), mode, step: 0 });
        openRoute({ mode, step: 0 });
      },
      onBack() {
        if (history.length > 1) history.back();
        else location.assign(pageAddress("personas"));
      },
    });
    offerToResume(area, draft, () => {});
    // The two drafts change places: the waiting one becomes current, and the current one waits if
    // anything in it was changed.
    offerToResume(area, otherDraft(deviceStore), () => keep(takeOther(deviceStore, draft)));
  }

  function offerToResume(area: HTMLElement, waiting: PersonaCreatorDraft, take: () => void): void {
    const { mode, step: place, data } = waiting;
    // An empty draft has no mode, so nothing is offered when no draft is stored or waiting.
    if (!mode) return;
    const name = textOf(data.name).trim();
    const resume = elementOf(html`<div class="creator-resume">
      <button type="button" class="button quiet wide">Resume saved draft</button>
      ${name && html`<p>${waiting.personaId === undefined ? "New persona" : "Editing"}: ${name}</p>`}</div>`);
    resume.querySelector("button")?.addEventListener("click", () => {
      take();
      openRoute({ mode, step: place });
    });
    area.append(resume);
  }

  function render(): void {
    if (!root) return;
    step?.destroy();
    step = null;
    root.replaceChildren();
    const route = routeOf(location.hash);
    if (route) showStep(root, route);
    else showChoice(root);
  }

  function showStep(root: HTMLElement, route: Route): void {
    root.dataset.sorCreator = "persona";
    // The route goes into the draft so that resuming leads back to this step.
    keep({ ...draft, ...route });
    const given = { ...dataForSteps(draft), imageFile: picture.file() };
    const screen = route.mode === "simple" ? simpleScreen : advancedScreen;
    step = screen(root, { route, given, previous: previousOf(route), next: nextOf(route) }, host);
    // Read straight after drawing, before the member can type: this is the baseline against which
    // later reports are compared.
    const shown = step?.getData?.() ?? {};
    enteredNow = enteredIn(given, shown);
    if (showsLess(given, shown)) root.querySelector(".step-progress")?.after(elementOf(CUT_NOTE));
  }

  // An edit skips the choice of a method and opens at, say, `#simple/0`. `replaceState` adds no
  // entry for Back and fires no hashchange, so `render` has to be called here.
  if (isEdit && !location.hash) history.replaceState(history.state, "", `#${draft.mode}/0`);
  render();
  // A page brought back by the browser would go on with a draft that is long saved.
  whenBroughtBack(() => location.reload());
  window.addEventListener("hashchange", () => {
    render();
    window.scrollTo({ top: 0 });
    const heading = root.querySelector("h1");
    // A heading takes focus from a script only with a tabindex; -1 keeps it out of the Tab order.
    heading?.setAttribute("tabindex", "-1");
    heading?.focus({ preventScroll: true });
  });
}

const CUT_NOTE = html`<p class="step-note">Long texts show only their beginning here. The rest of them stays as it is.</p>`;

/** The stored draft, or an edit of the persona that the address names. */
function startingDraft(id: string): PersonaCreatorDraft {
  const stored = readJson(deviceStore, DRAFT_KEY, readDraft);
  const persona = id && personaOfAddress(readJson(deviceStore, PERSONAS_KEY, readPersonaStore), id);
  if (!persona) return stored;
  // Somebody new would be overwritten by the edit's first `keep`, so they wait. A stored edit
  // doesn't: `editOf` takes over its changes if it is of the same persona and ignores it
  // otherwise.
  if (stored.personaId === undefined) letWait(deviceStore, stored);
  return editOf(persona, stored);
}
