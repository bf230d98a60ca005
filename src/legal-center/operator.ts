/**
 * Facts that only the operator knows. The legal texts use them as `{{name}}`; the forms and the support page read them
 * from here. Text in square brackets and addresses under `.example` are placeholders that must be replaced before a
 * release. A fact that differs in Portuguese has a text for each language.
 */
export const OPERATOR = {
  name: { en: "[operator’s name]", pt: "[nome do operador]" },
  taxNumber: { en: "[tax number]", pt: "[número de identificação fiscal]" },
  address: { en: "[registered address]", pt: "[morada registada]" },
  country: { en: "[operator’s country]", pt: "[país do operador]" },

  support: "support@rerozora.example",
  legal: "legal@rerozora.example",
  website: "https://www.rerozora.example",
  community: "https://community.rerozora.example",

  complaintsBook: "https://complaints-book.example",
  dataProtectionAuthority: {
    en: "[national data-protection authority]",
    pt: "[autoridade nacional de proteção de dados]",
  },
  dataProtectionAuthorityAddress: "https://data-protection-authority.example",
  arbitrationCentre: { en: "[consumer arbitration centre]", pt: "[centro de arbitragem de conflitos de consumo]" },
  arbitrationCentreAddress: "https://arbitration-centre.example",
  consumerDirectorate: { en: "[national consumer directorate]", pt: "[direção nacional do consumidor]" },
  disputeBodies: "https://dispute-bodies.example",

  ownModels: { en: "[name of our own models]", pt: "[nome dos nossos próprios modelos]" },
  training: {
    en: "[whether private stories are used for that, and how members are asked]",
    pt: "[se as histórias privadas são usadas para isso e como se pergunta aos membros]",
  },
  aiProviders: { en: "[AI providers]", pt: "[prestadores de IA]" },
  hostingProvider: { en: "[hosting provider]", pt: "[prestador de alojamento]" },
  mailProvider: { en: "[e-mail provider]", pt: "[prestador de email]" },
  paymentProvider: { en: "[payment provider]", pt: "[prestador de pagamentos]" },

  offer1: { en: "[offer 1]", pt: "[oferta 1]" },
  offer2: { en: "[offer 2]", pt: "[oferta 2]" },
  offer3: { en: "[offer 3]", pt: "[oferta 3]" },
  offer4: { en: "[offer 4]", pt: "[oferta 4]" },
  price: { en: "[price]", pt: "[preço]" },
  messages: { en: "[messages]", pt: "[mensagens]" },
  tier: { en: "[tier]", pt: "[nível]" },
  autofills: { en: "[autofills]", pt: "[preenchimentos]" },

  keptAfterDeletion: { en: "[retention period for account data]", pt: "[prazo de conservação dos dados da conta]" },
  keptTickets: { en: "[retention period for support tickets]", pt: "[prazo de conservação dos pedidos de apoio]" },
  keptSafety: { en: "[retention period for safety records]", pt: "[prazo de conservação dos registos de segurança]" },
  keptPurchases: { en: "[retention period for invoices]", pt: "[prazo de conservação das faturas]" },
  keptLogs: { en: "[retention period for logs and backups]", pt: "[prazo de conservação de registos e cópias]" },
} as const satisfies Record<string, string | Readonly<Record<Language, string>>>;

export type Language = "en" | "pt";

/** Fills the facts into a text. An unknown fact stops the build. */
export const withFacts = (text: string, language: Language): string =>
  text.replace(/\{\{(\w+)\}\}/g, (_, name: string) => {
    if (!Object.hasOwn(OPERATOR, name)) throw new Error(`The operator's facts have no "${name}".`);
    const fact = OPERATOR[name as keyof typeof OPERATOR];
    return typeof fact === "string" ? fact : fact[language];
  });
