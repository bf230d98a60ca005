import { html } from "../../kit/html";
import { causeOf, isUnanswered } from "../../kit/reason";
import { head } from "./head";
import type { Screen } from "./shell";

/** Shown in place of a screen whose conversation or scenario was deleted. */
export const deletedScreen = (back: string, unsent: readonly string[]): Screen => ({
  draw: () =>
    html`
      ${head({ back, title: "No longer here" })}
      <p data-testid="texting-error" role="alert">This was deleted, possibly on another device.</p>
      ${
        unsent.length > 0 &&
        html`
          <p class="muted">What you wrote but didn’t send:</p>
          ${unsent.map((text) => html`<p class="tile tx-unsent" dir="auto">${text}</p>`)}
        `
      }
    `,
});

/** Shown in place of a screen that couldn't be opened. */
export const unavailableScreen = (failure: unknown, back: string): Screen => ({
  draw: () =>
    html`
      ${head({ back, title: "Unavailable" })}
      <p data-testid="texting-error" role="alert">${causeOf(failure, "Something went wrong.")}</p>
      ${isUnanswered(failure) && html`<p class="muted">This will open as soon as the service responds.</p>`}
    `,
});
