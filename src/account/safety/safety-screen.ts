/*
 * Publishes a screen that shows members their strikes and lets them appeal. Mounting draws the
 * heading first, then asks for the account: a visitor gets a sign-in link, a member the loaded
 * record with a form under each strike that may be appealed. The appeal forms and the notice after
 * a failed load can mount the screen again. The map of unsent appeals is handed on each time, so
 * begun texts survive that.
 */
import "./safety.css";
import { pageAddress } from "../../kit/address";
import { draw, elementOf, html, type Markup } from "../../kit/html";
import { notLoaded } from "../../kit/not-loaded";
import { publish } from "../../kit/publish";
import { say } from "../../kit/status";
import { loadSafetyState, type SafetyState, type Strike } from "../../service/safety";
import { accountService } from "../account-service";
import { accountProblem } from "../failure-text";
import { wasRefused } from "../refused";
import { timeElement } from "../time-element";
import { answerAppeal, appealForm, RELOAD, type UnsentAppeals } from "./appeal";
import { mayAppeal, safetySummary } from "./state";

/** A member's own safety record, and their appeals against it. */
export interface SafetyUI {
  /**
   * Does nothing without a root element.
   */
  mount(root: HTMLElement | null, links?: SafetyLinks): Promise<void>;
}

export interface SafetyLinks {
  /** Where visitors sign in. */
  signIn?: string;
  /** The address of the safety policy. */
  rules?: string;
}

declare global {
  interface Window {
    RerozoraSafetyUI?: SafetyUI;
  }
}

/**
 * Shown in place of the record, so that a failed load can't be mistaken for an account without
 * strikes.
 */
const UNVERIFIED = "Your safety status could not be verified.";

export function safetyScreen(): void {
  publish("RerozoraSafetyUI", {
    mount: async (root, links = {}) => {
      // A mount from outside starts with an empty map, while a reload from within the screen
      // passes on the one it has.
      if (root) await mount(root, links, new Map());
    },
  });
}

async function mount(root: HTMLElement, links: SafetyLinks, unsent: UnsentAppeals): Promise<void> {
  const { signIn = "#/auth/login", rules = pageAddress("legal-center/index", { doc: "safety" }) } = links;
  root.classList.add("safety-account");
  draw(
    root,
    html`
      <header>
        <h1>Rules, strikes &amp; appeals</h1>
        <p class="safety-lead">Read the safety rules, check your account’s recorded decisions and submit an appeal.</p>
        <a href="${rules}">Read the safety and appeals policy</a>
      </header>
      <p class="status-line safety-standing" role="status"></p>`,
  );
  // Also marks this particular drawing: a later one replaces the root's content, so this element
  // is then no longer connected and the older call knows to stop.
  const status = root.querySelector<HTMLElement>(".safety-standing");
  const reload = () => void mount(root, links, unsent);
  try {
    const backend = await accountService();
    // Kept to compare after the wait, since the backend's user can change while the record loads.
    const member = backend.user()?.id;
    if (!member) {
      root.append(
        elementOf(
          html`<div class="empty-state">
            <a class="button" href="${signIn}">Sign in to view your private safety status</a>
          </div>`,
        ),
      );
      return;
    }
    say(status, "Loading your account’s safety status…", "running");
    const state = await loadSafetyState(backend);
    // The screen may have been drawn again since, or another member may have signed in.
    if (!status?.isConnected || backend.user()?.id !== member) return;
    // Comes after the check for an outdated drawing, so that an old call ends quietly. The error
    // has no status or code, so it doesn't count as a refusal and is shown as unverified.
    if (!state) throw new Error(UNVERIFIED);
    say(status, safetySummary(state));
    root.append(elementOf(html`<div class="safety-decisions">${decisions(state, unsent)}</div>`));
    // The forms exist only once the decisions have been added, so they are connected last.
    for (const form of root.querySelectorAll("form")) answerAppeal(form, unsent, reload);
  } catch (failure) {
    if (!status?.isConnected) return;
    // Clears the loading text, which would otherwise stay above the notice. Only a refusal by the
    // service is explained in its own words.
    say(status, "");
    root.append(notLoaded(wasRefused(failure) ? accountProblem(failure) : UNVERIFIED, reload, RELOAD));
  }
}

/**
 * A suspension only adds a notice. The strikes and their forms are drawn as usual, and a suspended
 * account without strikes shows both messages.
 */
const decisions = ({ accountStatus, strikes }: SafetyState, unsent: UnsentAppeals): Markup => html`
  ${
    accountStatus === "suspended" &&
    html`<p class="safety-suspended">
      Your account is suspended pending review. You can still appeal the recorded decisions below.
    </p>`
  }
  ${strikes.length === 0 && html`<p class="empty-state">No safety strikes are recorded for your account.</p>`}
  ${strikes.map((strike) => decision(strike, unsent))}
`;

/**
 * Whether there is a form depends on mayAppeal alone. The strike's id is both the reference that
 * the member sees and the key of their draft.
 */
const decision = (strike: Strike, unsent: UnsentAppeals): Markup => html`
  <article class="safety-decision card" data-status="${strike.status}">
    <h2>Strike ${strike.number} · ${strike.status}</h2>
    <p class="safety-category">${strike.category}</p>
    ${timeElement(strike.at)}
    <small>Decision reference: ${strike.id}</small>
    ${
      strike.appeal &&
      html`<p>Appeal: ${strike.appeal.status}${strike.appeal.decision && html` · ${strike.appeal.decision}`}</p>`
    }
    ${mayAppeal(strike) && appealForm(strike.id, unsent)}
  </article>`;
