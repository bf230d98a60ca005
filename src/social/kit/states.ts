import { signInAddress } from "../../account/sign-in-addresses";
import { draw, elementOf, html, Markup } from "../../kit/html";
import { findPublished } from "../../kit/publish";
import { forgetMarkup } from "../../kit/redraw";
import { friendly, normalizeError, type SocialCode, type SocialError } from "../contracts";
import { button, loading } from "./controls";
import { runPress } from "./press";

const HEADINGS: Partial<Record<SocialCode, string>> = {
  AWAITING_INTEGRATION: "Coming soon",
  OFFLINE: "You’re offline",
  NOT_FOUND: "Not available",
  FORBIDDEN: "Not available to you",
};
/** Failures that a second try wouldn't change. */
const FINAL = new Set<SocialCode>(["AWAITING_INTEGRATION", "NOT_FOUND"]);

const UNCONNECTED =
  "Your REROZORA account is signed in, but Social could not establish a verified connection. " +
  "Your messages have not been deleted. Try again later or contact Support.";

/** Says why something can't be shown, and what the member can do about it. */
export function errorState(failure: unknown, retry?: () => unknown): HTMLElement {
  const problem = normalizeError(failure);
  const block = elementOf(
    html`<div class="social-state social-error empty-state" role="status" data-code="${problem.code}">
      ${messageFor(problem, retry !== undefined)}
    </div>`,
  );
  const again = block.querySelector<HTMLElement>('[data-action="retry"]');
  again?.addEventListener("click", (event) => {
    event.stopPropagation();
    if (retry) void runPress(again, retry);
  });
  return block;
}

function messageFor(problem: SocialError, mayRetry: boolean): Markup {
  const { code, meta } = problem;
  const again = (label: string) => mayRetry && button(label, { action: "retry" });
  if (code === "NOT_CONNECTED") {
    return findPublished("RerozoraBackend")?.user()
      ? html`<h2>Social is not connected</h2><p>${UNCONNECTED}</p>${again("Retry Social connection")}`
      : html`<h2>Sign in to use Social</h2><p>${friendly(problem)}</p>
          <a class="button" href="${signInAddress()}">Log In / Sign Up</a>`;
  }
  if (code === "AWAITING_INTEGRATION" && meta.op) console.info("[social] awaiting integration:", meta.op);
  return html`<h2>${HEADINGS[code] ?? "Something went wrong"}</h2><p>${friendly(problem)}</p>${
    !FINAL.has(code) && again("Try again")
  }`;
}

const newest = new WeakMap<Element, object>();

/**
 * Shows a spinner in a place, then what `produce` returns, or its error. Of two loads into the same place only the
 * later one is shown. If `produce` draws into the place itself, it returns nothing.
 */
export async function load<Answer>(
  place: HTMLElement,
  produce: () => Answer | Promise<Answer>,
  { retryable = true, text }: { retryable?: boolean; text?: string } = {},
): Promise<Answer | undefined> {
  const mine = {};
  newest.set(place, mine);
  fill(place, loading(text));
  try {
    const answer = await produce();
    if (newest.get(place) !== mine) return undefined;
    if (answer instanceof Element || answer instanceof Markup) fill(place, answer);
    return answer;
  } catch (failure) {
    if (newest.get(place) !== mine) return undefined;
    const retry = () => load(place, produce, { retryable, text });
    fill(place, errorState(failure, retryable ? retry : undefined));
    return undefined;
  }
}

/** Replaces everything in a place, however it was drawn. */
export function fill(place: HTMLElement, content: Markup | Element): void {
  forgetMarkup(place);
  if (content instanceof Markup) draw(place, content);
  else place.replaceChildren(content);
}
