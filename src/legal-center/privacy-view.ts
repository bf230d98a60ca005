/*
 * Draws the privacy page as one list of links, collecting pairs of title and address first and
 * then drawing them in that order.
 */
import { draw, html } from "../kit/html";
import { centreLink, type Translations, translate } from "./language";
import { REQUEST_KINDS } from "./request-kinds";

/** Links to everything that members can request or read about their data. */
export function privacyView(main: HTMLElement): void {
  // Without a title of its own, a link takes the title of its kind of request. A kind that
  // REQUEST_KINDS lacks would give a link without words, so the keys used below must exist there.
  const form = (kind: string, title = REQUEST_KINDS.get(kind)?.title ?? ["", ""]): readonly [Translations, string] => [
    title,
    centreLink({ request: kind }),
  ];
  // The kind "privacy" appears twice on purpose of wording: both links open the same form, but the
  // second is titled as a correction.
  const links: readonly (readonly [Translations, string])[] = [
    form("privacy"),
    form("export"),
    form("deletion"),
    form("recovery"),
    form("privacy", ["Correct my information", "Corrigir as minhas informações"]),
    [["Consent preferences", "Preferências de consentimento"], centreLink({ view: "cookies" })],
    [["Privacy Policy", "Política de Privacidade"], centreLink({ doc: "privacy" })],
    [
      ["AI providers & data processing", "Prestadores de IA e tratamento de dados"],
      centreLink({ doc: "13_Subprocessors_and_Service_Providers" }),
    ],
  ];
  draw(
    main,
    html`
      <h1>${translate(["Privacy & Data", "Privacidade e dados"])}</h1>
      <p class="centre-lead">
        ${translate([
          "Read your rights without signing in. Personal account actions require authentication and authoritative confirmation.",
          "Consulte os seus direitos sem iniciar sessão. As ações pessoais de conta exigem autenticação e confirmação do serviço responsável.",
        ])}
      </p>
      <ul class="centre-requests">
        ${links.map(([title, address]) => html`<li><a href="${address}">${translate(title)}</a></li>`)}
      </ul>
    `,
  );
}
