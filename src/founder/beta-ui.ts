/*
 * Shows and saves two settings forms, one for the beta switches and one for the preferred model.
 * Each form is described by a `Panel`, while `show` does what they share: the loading text, the
 * read, the drawing and the saving. Server calls go through `call`, which requires a signed-in
 * user first. `mount` draws the beta form before the model form, because the first brings the
 * section in which the second is placed.
 */
import { whileBusy } from "../kit/busy";
import { attributes, draw, elementOf, html, type Markup } from "../kit/html";
import { findPublished, publish } from "../kit/publish";
import { looseTextOf, messageOf, recordOf, recordsOf, textOf } from "../kit/read";
import { say } from "../kit/status";

/** The founder's own AI settings. The server stores them and checks the founder's role at each call. */
export interface BetaUI {
  /** Shows the Beta Lab and, below it, the choice of a model. */
  mount(place: Element | null): Promise<void>;
  /**
   * Shows the choice of a model alone. A null place is ignored, here as in `mount`.
   */
  models(place: Element | null): Promise<void>;
}

declare global {
  interface Window {
    RerozoraBetaUI?: BetaUI;
  }
}

const CONTEXTS = ["16K", "32K", "64K"];

/**
 * What `show` needs for one form: it draws `loading`, awaits `read`, hands the result to `form`,
 * and calls `save` at each submit.
 */
interface Panel {
  loading: string;
  /** What members see who aren't founders. */
  refused: string;
  /**
   * If this rejects, `refused` is shown in place of the form.
   */
  read(): Promise<unknown>;
  /**
   * Receives the result of `read` as it came, so it has to check the fields itself.
   */
  form(state: unknown): Markup;
  button: string;
  save(given: FormData): Promise<unknown>;
  saved: string;
  /**
   * Placed after the form and not inside it, since HTML doesn't allow one form within another.
   */
  below?: Markup;
}

async function show(place: Element | null, panel: Panel): Promise<void> {
  if (!place) return;
  draw(place, html`<p role="status">${panel.loading}</p>`);
  let state: unknown;
  try {
    state = await panel.read();
  } catch {
    // Every failure of `read` ends here, a lost connection as well as a refusal. The place may
    // have left the page during the wait, and then nothing is drawn.
    if (place.isConnected) draw(place, html`<p role="alert">${panel.refused}</p>`);
    return;
  }
  if (!place.isConnected) return;
  const form = elementOf<HTMLFormElement>(
    html`<form class="founder-settings">
      ${panel.form(state)}
      <button type="submit" class="btn primary">${panel.button}</button>
      <p role="status"></p>
    </form>`,
  );
  form.addEventListener("submit", async (event) => {
    event.preventDefault();
    // Keeps the event from listeners further up the page, which might handle submits of their own.
    event.stopPropagation();
    const status = form.querySelector<HTMLElement>("[role=status]");
    // Only the buttons are passed as controls. `FormData` leaves out disabled fields, so disabling
    // the inputs as well would lose their values.
    const controls = [...form.querySelectorAll("button")];
    const failed = (failure: unknown) => messageOf(failure, "This could not be saved. Please try again.");
    const outcome = await whileBusy({ controls, status, failed }, () => panel.save(new FormData(form)));
    if (outcome.done) say(status, panel.saved, "done");
  });
  // Takes the place of the loading text, so `below` has to be appended afterwards.
  place.replaceChildren(form);
  if (panel.below) place.append(elementOf(panel.below));
}

async function call(name: string, given?: Record<string, unknown>): Promise<unknown> {
  const backend = findPublished("RerozoraBackend");
  if (!backend) throw new Error("Authentication unavailable.");
  // If this rejects, the call isn't sent.
  await backend.requireUser();
  return backend.rpc(name, given);
}

const betaLab: Panel = {
  loading: "Checking Beta Lab access…",
  refused: "This page is available only to the Founder account.",
  read: () => call("zeduzururizi_founder_beta_state_v2"),
  form(state) {
    // The `=== true` tests below leave a box unticked when its field is missing or isn't a
    // boolean.
    const { beta_enabled, context_mode, diagnostics_enabled } = recordOf(state);
    const tick = (name: string, label: string, checked: boolean) =>
      html`<label class="module-lock"><input type="checkbox" ${attributes({ name, checked })}> ${label}</label>`;
    return html`
      <h2>Beta Lab</h2>
      <p>Private Founder controls. These settings apply only to your account.</p>
      ${tick("enabled", "Enable Beta Lab", beta_enabled === true)}
      <label class="field">
        <span>Experimental context budget</span>
        <select name="context">
          ${CONTEXTS.map((each) => html`<option ${attributes({ selected: each === context_mode })}>${each}</option>`)}
        </select>
      </label>
      ${tick("diagnostics", "Enable experiment diagnostics", diagnostics_enabled === true)}
    `;
  },
  button: "Save Beta Lab settings",
  // An unticked checkbox is absent from `FormData`, so `has` gives the boolean. With only
  // diagnostics ticked, `p_enabled` is false and `p_diagnostics` is true.
  save: (given) =>
    call("zeduzururizi_founder_beta_save_v2", {
      p_enabled: given.has("enabled"),
      p_context_mode: given.get("context"),
      p_diagnostics: given.has("diagnostics"),
    }),
  saved: "Beta Lab settings saved to your account.",
  below: html`<section id="founder-model-settings"></section>`,
};

const modelChoice: Panel = {
  loading: "Loading your model choices…",
  refused: "Model selection is available only to the Founder account.",
  read: () => call("zeduzururizi_founder_models_v2"),
  form(state) {
    const { models, selected_model } = recordOf(state);
    // Automatic routing comes first and has the empty key, which `save` recognises. A model
    // without a label is listed under its key.
    const choices = [
      { key: "", label: "Automatic routing" },
      ...recordsOf(models).map(({ key, label }) => ({
        key: looseTextOf(key),
        label: textOf(label) || looseTextOf(key),
      })),
    ];
    return html`
      <h2>Your RP model</h2>
      <p>Founder-only preference. Automatic routing remains available. Changing this does not generate a reply.</p>
      <label class="field">
        <span>Model</span>
        <select name="model" aria-label="Founder RP model">
          ${choices.map(
            ({ key, label }) =>
              html`<option ${attributes({ value: key, selected: key === looseTextOf(selected_model) })}>${label}</option>`,
          )}
        </select>
      </label>
    `;
  },
  button: "Save model preference",
  // The empty key is sent as null, which stands for automatic routing. A key such as "deep" is
  // sent as it is.
  save: (given) => call("zeduzururizi_founder_set_model_v2", { p_model_key: given.get("model") || null }),
  saved: "Model preference saved. It will be used for your next RP reply.",
};

export function betaUi(): void {
  const models = (place: Element | null) => show(place, modelChoice);
  publish("RerozoraBetaUI", {
    models,
    async mount(place) {
      // Must be awaited, because the section for the models exists only once the beta form is
      // drawn. After a refusal the section is missing, the query gives null, and no second message
      // appears.
      await show(place, betaLab);
      void models(place?.querySelector("#founder-model-settings") ?? null);
    },
  });
}
