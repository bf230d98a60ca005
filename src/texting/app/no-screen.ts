import { html } from "../../kit/html";
import { causeOf, isUnanswered } from "../../kit/reason";
import { head } from "./head";
import type { Screen } from "./shell";

/** Shown in place of a screen whose conversation or scenario was deleted. */
export const deleted = (back: string, unsent: readonly string[]): Screen => ({
  draw: () =>
    html`
      ${head({ back, title: "No longer here" })}
      <p data-testid="texting-error" role="alert">This was deleted, perhaps on another of your devices.</p>
      ${
        unsent.length > 0 &&
        html`
          <p class="muted">What you had written and not sent:</p>
          ${unsent.map((text) => html`<p class="tile tx-unsent" dir="auto">${text}</p>`)}
        `
      }
    `,
});

/** Shown in place of a screen that couldn't be opened. */
export const unavailable = (failure: unknown, back: string): Screen => ({
  draw: () =>
    html`
      ${head({ back, title: "Unavailable" })}
      <p data-testid="texting-error" role="alert">${causeOf(failure, "Something went wrong.")}</p>
      ${isUnanswered(failure) && html`<p class="muted">This opens by itself as soon as the service answers.</p>`}
    `,
});
