/*
 * Lists the kinds of request with their titles, introductions, policies and desks. The keys of the
 * map are what ties the centre together: links carry them as the request parameter, requestForm
 * looks them up, and the request fields choose themselves by them. Renaming a key therefore means
 * changing the field rules, the links and the test as well. Two keys have a fixed role in
 * requestForm: "support" is the fallback for unknown kinds, and "tickets" shows a link instead of
 * a form.
 */
import type { Translations } from "./language";

/** What a member or a guest can ask for, in the order in which the centre lists it. */
export interface RequestKind {
  /**
   * Serves as the heading of the form, as the title passed on to the email link, and as the words
   * of links on the privacy page.
   */
  title: Translations;
  /**
   * Introduces the form, above the link to the policy. A kind without it starts with the policy
   * link or, if it has none, with what follows.
   */
  about?: Translations;
  /** Which policy to read first. */
  policy?: "refunds" | "privacy";
  /** Who answers. Without this, the support team does. */
  desk?: "legal";
}

/**
 * Spread into the kinds that concern a purchase. Without "as const" the policy would have the type
 * string, which RequestKind does not accept. The object sets nothing but the policy, so its place
 * among the other properties of a kind makes no difference.
 */
const PURCHASE = { policy: "refunds" } as const;
/**
 * Sets the policy but not the desk, because the two do not always go together: "export" and
 * "deletion" add the legal desk themselves, while "recovery" has the same policy and is answered
 * by support.
 */
const PERSONAL = { policy: "privacy" } as const;

/**
 * A Map keeps the order of its entries, so moving an entry changes the order for code that goes
 * through the list. A new kind gets the contact and description fields without further work, and
 * it goes to the support address unless it names the legal desk. The test of the request fields
 * then needs an entry for it. The type is read-only, so that modules importing the map cannot add
 * to it or remove from it without a type error.
 */
export const REQUEST_KINDS: ReadonlyMap<string, RequestKind> = new Map<string, RequestKind>([
  ["support", { title: ["General Support", "Apoio geral"] }],
  ["complaint", { title: ["Formal Complaint", "Reclamação formal"] }],
  [
    "copyright",
    {
      title: ["Copyright & IP Report", "Denúncia de direitos de autor e propriedade intelectual"],
      desk: "legal",
      about: [
        "Reports receive Founder/Admin review. Content remains published by default; urgent temporary hiding and legally required expedited restrictions remain available through authorized procedures. A report alone never automatically removes content.",
        "As denúncias são analisadas pela Fundadora/Administração. O conteúdo permanece publicado por defeito; a ocultação temporária urgente e as restrições céleres legalmente exigidas continuam disponíveis através de procedimentos autorizados. Uma denúncia, por si só, nunca remove automaticamente conteúdo.",
      ],
    },
  ],
  ["content", { title: ["Report Character or Scenario", "Denunciar personagem ou cenário"] }],
  ["privacy", { title: ["Privacy / GDPR Request", "Pedido de privacidade / RGPD"], desk: "legal", ...PERSONAL }],
  [
    "export",
    {
      title: ["Download My Data", "Descarregar os meus dados"],
      desk: "legal",
      ...PERSONAL,
      about: [
        "Request an authenticated export of your eligible personal data. Exports must exclude other users’ data, internal prompts, credentials and confidential records. This is separate from a local workspace backup.",
        "Solicite uma exportação autenticada dos seus dados pessoais elegíveis. As exportações devem excluir dados de outros utilizadores, instruções internas, credenciais e registos confidenciais. É distinto de uma cópia de segurança local do espaço de trabalho.",
      ],
    },
  ],
  [
    "deletion",
    {
      title: ["Delete My Account", "Eliminar a minha conta"],
      desk: "legal",
      ...PERSONAL,
      about: [
        "Account deletion normally includes a 30-day recovery period. Eligible private RPs and account content are erased after that process, subject to lawful retention. Approved public creations may remain as Deleted Creator. GDPR erasure remains an independent request and is not automatically delayed by this recovery window. Account deletion is separate from subscription cancellation.",
        "A eliminação da conta inclui normalmente um período de recuperação de 30 dias. Os RPs privados e o conteúdo da conta elegíveis são apagados após esse processo, sujeitos à conservação lícita. As criações públicas aprovadas podem permanecer como Criador Eliminado. O apagamento ao abrigo do RGPD é um pedido independente e não é automaticamente adiado por este período. Eliminar a conta é distinto de cancelar a subscrição.",
      ],
    },
  ],
  [
    "recovery",
    {
      title: ["Recover My Account", "Recuperar a minha conta"],
      ...PERSONAL,
      about: [
        "Recovery is available during the ordinary 30-day period where eligible. Only the authenticated service can confirm eligibility and restore an account.",
        "A recuperação está disponível durante o período normal de 30 dias quando elegível. Apenas o serviço autenticado pode confirmar a elegibilidade e recuperar uma conta.",
      ],
    },
  ],
  [
    "cancel",
    {
      title: ["Cancel Subscription", "Cancelar subscrição"],
      ...PURCHASE,
      about: [
        "Cancellation normally stops future renewal; already-paid access continues until the end of the applicable paid period, subject to actual account state and mandatory rights. Cancellation, refund and statutory withdrawal are separate processes.",
        "O cancelamento normalmente impede a renovação futura; o acesso já pago mantém-se até ao fim do período pago aplicável, sujeito ao estado efetivo da conta e aos direitos imperativos. Cancelamento, reembolso e livre resolução são processos separados.",
      ],
    },
  ],
  ["refund", { title: ["Refund Request", "Pedido de reembolso"], ...PURCHASE }],
  [
    "withdrawal",
    {
      title: ["Withdraw from Contract", "Livre resolução do contrato"],
      ...PURCHASE,
      about: [
        "This is a statutory withdrawal declaration, separate from a goodwill refund request. Read the approved policy for applicable eligibility, periods and consequences. A valid right is not conditional on discretionary Founder approval.",
        "Esta é uma declaração de livre resolução legal, distinta de um pedido de reembolso de cortesia. Leia a política aprovada para elegibilidade, prazos e consequências aplicáveis. Um direito válido não depende de aprovação discricionária da Fundadora.",
      ],
    },
  ],
  ["billing", { title: ["Billing Dispute", "Litígio de faturação"], ...PURCHASE }],
  [
    "appeal",
    {
      title: ["Moderation / Suspension Appeal", "Recurso de moderação / suspensão"],
      about: [
        "Ordinary Play SFW restrictions are separate from GLOBAL HARD Strikes. Three active qualifying HARD Strikes may lead to provisional suspension and human review; an overturned strike no longer counts as active.",
        "As restrições normais SFW de Play são distintas dos HARD Strikes GLOBAL HARD. Três HARD Strikes ativos que reúnam os requisitos podem levar a suspensão provisória e análise humana; uma infração anulada deixa de contar como ativa.",
      ],
    },
  ],
  ["accessibility", { title: ["Accessibility Report", "Comunicar problema de acessibilidade"] }],
  ["tickets", { title: ["My Tickets & Correspondence", "Os meus pedidos e correspondência"] }],
]);
