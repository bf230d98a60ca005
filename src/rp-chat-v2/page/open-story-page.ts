import { unsavedKeyPrefix } from "../../device/unsaved-story";
import { onPageEvent } from "../../kit/events";
import { elementOf, html } from "../../kit/html";
import { poll } from "../../kit/poll";
import { findPublished } from "../../kit/publish";
import { whenRevealed } from "../../kit/revealed";
import { tabStore } from "../../kit/storage";
import { pause } from "../../kit/wait";
import { openSavedRp, preloadModules } from "../app/app";
import type { RpChatApp } from "../app/app-types";
import { focusMessageField } from "../app/focus-message-field";
import { showOpeningFailure } from "../app/opening-failure";
import { MAY_STILL_FINISH } from "../model/request-tracker";
import type {} from "../phone/phone";
import { askAboutConflicts } from "./ask-about-conflicts";
import { showOnlyToItsMember } from "./hide-from-others";
import { saveAgain } from "./save-again";
import { turnHealth } from "./turn-health";

/** Opens the RP of this page. */
export function rpChat(): void {
  // The page sets this attribute so that `app/app.ts` doesn't open the RP by itself. It has done its work now.
  document.documentElement.removeAttribute("data-frontend-test");
  const root = document.querySelector<HTMLElement>("#app");
  if (!root) return;
  void open(root);
  if (location.protocol === "file:") document.body.prepend(elementOf(NOT_SERVED_WARNING));
  // Loads the fonts of the story together with it. If they came later, the text would move while it is being read.
  whenRevealed(() => {
    for (const face of ["1em Literata", "italic 1em Literata"]) document.fonts.load(face).catch(() => {});
  });
}

const NOT_SERVED_WARNING = html`<p class="chat-http-warning" role="alert">
  This page must be served over HTTP. Open it through the local preview server.
</p>`;

async function open(root: HTMLElement): Promise<void> {
  const installation = findPublished("RerozoraInfrastructure");
  try {
    const app = await openSavedRp(root, {
      storage: tabStore,
      ...(installation && { health: turnHealth(installation) }),
    });
    showOnlyToItsMember(app.model.memberId);
    findPublished("setupRerozoraRPPhone")?.(app);
    readAgainOnReturn(app);
    void lookForReply(app);
    keepStoryInAddress(app);
    // The founders' tools are closed until the host has answered.
    onPageEvent("rerozora:internal-access-changed", app.render);
    saveAgain(app);
    askAboutConflicts(app);
    whenRevealed(() => {
      if (document.activeElement === document.body) focusMessageField(app);
      void preloadModules();
    });
  } catch (failure) {
    showOpeningFailure(root, failure);
  }
}

const HIDDEN_LIMIT = 10_000;
/** Longer than it takes to read a reply, since reading a long story again can be felt for a moment. */
const IDLE_LIMIT = 300_000;

/**
 * Reads the story again after this tab was hidden or unused for a while: another tab or device may have continued it.
 */
function readAgainOnReturn({ model }: RpChatApp): void {
  let usedAt = Date.now();
  const readAgain = () => {
    usedAt = Date.now();
    // If the connection broke during a request, the reply may be part of the story by now.
    (model.controller.active ? model.reconcile() : model.refresh()).catch(() => {});
  };
  let leftAt = 0;
  document.addEventListener("visibilitychange", () => {
    if (document.visibilityState === "hidden") leftAt = Date.now();
    else if (Date.now() - leftAt > HIDDEN_LIMIT) readAgain();
  });
  const onUse = () => {
    if (Date.now() - usedAt > IDLE_LIMIT) readAgain();
    usedAt = Date.now();
  };
  for (const type of ["pointerdown", "pointermove", "keydown"])
    document.addEventListener(type, onUse, { passive: true });
  // Another tab has saved changes that an earlier page couldn't save, so they are part of the story now.
  window.addEventListener("storage", ({ key, newValue }) => {
    if (newValue === null && key?.startsWith(unsavedKeyPrefix(model.memberId, model.activeId))) readAgain();
  });
}

/** A reply that was requested before a reload may still be written. This looks for it during the next two minutes. */
const lookForReply = ({ model }: RpChatApp) =>
  poll({ times: 24, every: 5000, sleep: pause }, async () => {
    if (model.controller.state.error !== MAY_STILL_FINISH) return true;
    await model.reconcile().catch(() => {});
  });

/**
 * Keeps the id of the open story in the page's address. A copy opens on the same page: without this, a reload would
 * lead back to the original without the member noticing.
 */
function keepStoryInAddress({ model }: RpChatApp): void {
  const updateAddress = () => {
    const address = new URL(location.href);
    if (address.searchParams.get("rp") === model.activeId) return;
    address.searchParams.set("rp", model.activeId);
    history.replaceState(history.state, "", address);
  };
  model.on(updateAddress);
  window.addEventListener("popstate", updateAddress);
}
