import "./back.css";
import { STUDIO_KEY } from "../../backend/transport/studio-visit";
import { appRoot, pageAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import { publish } from "../../kit/publish";
import { recordOf, textOf } from "../../kit/read";
import { tabStore } from "../../kit/storage";
import { exitAddress } from "./rp-exit";
import { isInsideRp, isRpPage } from "./rp-folder";
import { withoutSecrets } from "./without-secrets";

declare global {
  interface Window {
    /** Leaves the RP for the page from which it was entered, however many of its screens were opened since. */
    rerozoraExitRP?: () => void;
  }
}

const ENTRY_KEY = "rerozora.rp.entry";
/** Pages that are opened as files share no storage, only the tab's `window.name`. */
const NAME_PREFIX = "rerozora-rp-entry:";
const pagesAreFiles = (): boolean => location.protocol === "file:";

/** Outside an RP, each page stores its own address as the place to return to. Inside an RP, the exit leads there. */
export function rpEntryAndExit(): void {
  if (isInsideRp()) offerExit();
  else rememberEntry();
}

function rememberEntry(): void {
  /** A member who edits a character for a story has entered that story from another page. */
  const isEntered = () => tabStore.read(STUDIO_KEY) !== null;
  const remember = () => {
    if (isEntered()) return;
    const address = withoutSecrets(location.href);
    tabStore.write(ENTRY_KEY, address);
    if (pagesAreFiles()) window.name = NAME_PREFIX + address;
  };
  remember();
  // Again when the page is left: Back may have restored it, or its address may have changed.
  window.addEventListener("pagehide", remember);
  document.addEventListener(
    "click",
    (event) => {
      const link = closestTo<HTMLAnchorElement>(event, "a[href]");
      if (!link || !isRpPage(link.href) || isEntered()) return;
      const address = new URL(link.href);
      address.searchParams.set("returnTo", withoutSecrets(location.href));
      link.href = address.href;
    },
    { capture: true },
  );
}

function offerExit(): void {
  const named = pagesAreFiles() && window.name.startsWith(NAME_PREFIX);
  const stored = named ? window.name.slice(NAME_PREFIX.length) : tabStore.read(ENTRY_KEY);
  const exit = exitAddress({
    page: location.href,
    root: appRoot().href,
    // The history entry knows the exit when the member comes back from a page that was opened out of the story.
    from: [
      new URLSearchParams(location.search).get("returnTo"),
      textOf(recordOf(history.state).rerozoraRpExit),
      stored,
      document.referrer,
    ],
    otherwise: pageAddress("rps"),
  });
  history.replaceState({ ...recordOf(history.state), rerozoraRpExit: exit }, "");
  publish("rerozoraExitRP", () => location.assign(exit));
  document.documentElement.dataset.insideRp = "";
  document.addEventListener(
    "click",
    (event) => {
      if (!closestTo(event, '[data-action="leave-chat"]')) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      location.assign(exit);
    },
    { capture: true },
  );
}
