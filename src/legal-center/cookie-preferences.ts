/*
 * Draws the cookie screen in two forms: a disabled placeholder, and a working form where a consent
 * service is published. Both take their checkboxes from the same list of optional technologies. In
 * the working form, the stored record decides what is ticked at first and after a change event,
 * and the submit button and the two buttons for all choices go through one save function. That
 * function reports the outcome in the status line, and after a failure reads the record again to
 * say what still applies.
 */
import { onPageEvent } from "../kit/events";
import { attributes, draw, html, type Markup } from "../kit/html";
import { partOf } from "../kit/part-of";
import { findPublished } from "../kit/publish";
import { say } from "../kit/status";
import { centreLink, type Translations, translate } from "./language";

const TITLE: Translations = ["Cookie preferences", "Preferências de cookies"];
const ACCEPT: Translations = ["Accept optional", "Aceitar opcionais"];

/**
 * Each name is the checkbox's name, the key read from the stored record and the key that is saved,
 * so the three can't drift apart. `as const` keeps the names as literal types, which lets
 * `stored[name]` be checked.
 */
const OPTIONAL = [
  ["analytics", ["Analytics", "Análise estatística"]],
  ["advertising", ["Advertising", "Publicidade"]],
  ["marketing", ["Marketing", "Marketing"]],
] as const satisfies readonly (readonly [string, Translations])[];

/**
 * The label encloses its checkbox, so a click on the words ticks it and no id is needed.
 */
const box = (name: string, label: Translations, given: { checked?: boolean; disabled?: boolean } = {}): Markup =>
  html`<label class="request-check"><input type="checkbox" ${attributes({ name, ...given })}> ${translate(label)}</label>`;

/** Shown on pages that can't store the device's consent. On others, `cookiePreferences` replaces it. */
export function cookiePlaceholder(main: HTMLElement): void {
  const disabledButton = (label: Translations) =>
    html`<button type="button" class="button quiet" disabled>${translate(label)}</button>`;
  draw(
    main,
    html`
      <h1>${translate(TITLE)}</h1>
      <p>
        ${translate([
          "Strictly necessary operations are separate from optional analytics, advertising and marketing. No optional technology is activated by this interface.",
          "As operações estritamente necessárias são separadas da análise estatística, publicidade e marketing opcionais. Esta interface não ativa qualquer tecnologia opcional.",
        ])}
      </p>
      ${OPTIONAL.map(([name, label]) => box(name, label, { disabled: true }))}
      <p class="centre-notice">
        ${translate([
          "Optional technologies remain off. Consent management becomes available when the verified inventory and authorized consent service are connected. No consent is saved here.",
          "As tecnologias opcionais permanecem desativadas. A gestão do consentimento ficará disponível quando o inventário verificado e o serviço autorizado estiverem ligados. Não é guardado consentimento aqui.",
        ])}
      </p>
      <div class="centre-buttons">
        ${disabledButton(ACCEPT)}
        ${disabledButton(["Reject optional", "Rejeitar opcionais"])}
        ${disabledButton(["Customise / Withdraw", "Personalizar / Retirar"])}
      </div>
      <a href="${centreLink({ doc: "02_Cookies_and_Similar_Technologies" })}">
        ${translate(["Cookie policy", "Política de cookies"])}
      </a>
    `,
  );
}

/** The form for this device's choices about optional technologies, if the address asks for it. */
export function cookiePreferences(): void {
  // Has to run after the centre has drawn its placeholder, which would otherwise replace this
  // form. On other views, or without a consent service, it leaves the page as it is.
  const main = document.getElementById("content");
  const consent = findPublished("RerozoraConsent");
  if (!main || !consent || new URLSearchParams(location.search).get("view") !== "cookies") return;
  draw(
    main,
    html`
      <h1>${translate(TITLE)}</h1>
      <p>
        ${translate([
          "Choose which optional technologies may run on this device. Necessary storage for sign-in, security and your saved preferences stays enabled.",
          "Escolha as tecnologias opcionais permitidas neste dispositivo. O armazenamento necessário para iniciar sessão, para segurança e para guardar as suas preferências permanece ativo.",
        ])}
      </p>
      <p>
        ${translate([
          "Optional technical error reporting uses your authenticated account ID and limited error metadata to help diagnose failures. Reports are deleted after 14 days. No roleplay text, email, raw error messages, stack traces or page URLs are sent. Turn Analytics off to stop reporting.",
          "Os relatórios técnicos opcionais utilizam o identificador da conta autenticada e metadados limitados para diagnosticar falhas. Os relatórios são eliminados após 14 dias. Não são enviados textos de roleplay, emails, mensagens de erro completas, rastreios de execução ou endereços das páginas. Desative a análise estatística para interromper os relatórios.",
        ])}
      </p>
      <form class="request-form card">
        ${box("necessary", ["Strictly necessary", "Estritamente necessários"], { checked: true, disabled: true })}
        ${OPTIONAL.map(([name, label]) => box(name, label))}
        <div class="centre-buttons">
          <button type="submit" class="button">${translate(["Save choices", "Guardar escolhas"])}</button>
          <button type="button" class="button quiet" data-all="true">${translate(ACCEPT)}</button>
          <button type="button" class="button quiet" data-all="false">
            ${translate(["Reject optional / Withdraw consent", "Rejeitar opcionais / Retirar consentimento"])}
          </button>
        </div>
      </form>
      <p class="status-line" role="status"></p>
    `,
  );
  const form = partOf<HTMLFormElement>(main, "form");
  const status = partOf(main, ".status-line");
  // Looks within the form by name, so it depends on `box` writing the names of OPTIONAL unchanged.
  const boxOf = (name: string) => partOf<HTMLInputElement>(form, `[name="${name}"]`);

  // Overwrites the ticks with the stored record, including any that were changed here but not
  // saved yet.
  const showStored = () => {
    const stored = consent.read();
    for (const [name] of OPTIONAL) boxOf(name).checked = stored[name];
  };
  showStored();
  // Shows choices from another tab. Otherwise, saving here would restore the old ones.
  onPageEvent("rerozora:consent-changed", () => {
    // The message goes too, since it spoke of the choices before this change.
    showStored();
    say(status, "");
  });

  // Asks `choose` for every optional name, so the same steps serve the ticked boxes and the
  // buttons that answer alike for all. It doesn't touch the checkboxes itself; only showStored
  // does.
  async function save(choose: (name: string) => boolean): Promise<void> {
    // Taken before the first await, so ticks changed while saving don't count. It holds a value
    // for each name: with only Analytics ticked, that is analytics true, advertising false and
    // marketing false. Unticking a box therefore withdraws an earlier consent.
    const chosen = Object.fromEntries(OPTIONAL.map(([name]) => [name, choose(name)]));
    try {
      // `consent` was checked above, but TypeScript doesn't carry that into a hoisted function
      // declaration, hence the `?.`.
      await consent?.save({ ...chosen, diagnosticsNoticeVersion: 1 });
      // Said only after the await, so a change event that arrives during saving can't clear it.
      say(status, translate(SAVED), "done");
    } catch {
      // What applies now is what the record still holds, not what was chosen. If analytics was
      // allowed and rejecting it fails, it is still true here, and the member must not read that
      // everything is off.
      const record = consent?.read();
      say(status, translate(OPTIONAL.some(([name]) => record?.[name]) ? STILL_ALLOWED : STILL_OFF), "failed");
    }
  }
  form.addEventListener("submit", (event) => {
    // Without this the browser would send the form itself and load the page again, before the
    // outcome could be shown.
    event.preventDefault();
    void save((name) => boxOf(name).checked);
  });
  for (const button of form.querySelectorAll<HTMLElement>("[data-all]")) {
    // Data attributes are strings, and "false" would count as true, so the value is compared.
    // These buttons have the type "button" and don't submit the form as well.
    button.addEventListener("click", () => void save(() => button.dataset.all === "true"));
  }
}

const SAVED: Translations = [
  "Your preferences have been saved. You can change or withdraw them here at any time.",
  "As suas preferências foram guardadas. Pode alterá-las ou retirar o consentimento aqui a qualquer momento.",
];
/**
 * For a failed save when the record allows none of the optional technologies, or can't be found.
 */
const STILL_OFF: Translations = [
  "Your browser could not save these preferences. Optional technologies remain off.",
  "O navegador não conseguiu guardar estas preferências. As tecnologias opcionais permanecem desativadas.",
];
/**
 * For a failed save when at least one optional technology is still allowed. It also fits a failed
 * attempt to withdraw, where the earlier consent stays in force.
 */
const STILL_ALLOWED: Translations = [
  "Your browser could not save these preferences. Your earlier choices still apply.",
  "O navegador não conseguiu guardar estas preferências. As suas escolhas anteriores continuam a aplicar-se.",
];
