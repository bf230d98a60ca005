/** The legal documents in the order in which members see them. */
export interface DocumentFacts {
  /**
   * In English only. The catalogue holds no Portuguese titles, although each document has a text
   * in both languages.
   */
  title: string;
  /** "core" for terms and policies, "notice" for notices and rights. */
  category: "core" | "notice";
  /** The distribution that the document governs. */
  distribution: "all" | "direct" | "play";
  /** Whether members accept the document as a contract. */
  contractualAcceptance: boolean;
  /**
   * Set together with `effectiveDate` by `inForce`; entries that don't use it keep null for both.
   */
  version: string | null;
  /** Year-month-day. */
  effectiveDate: string | null;
}

/**
 * Fills in what an entry doesn't say: a notice for all distributions, not accepted as a contract,
 * with no version or date. `others` is spread last, so its values win. Within this module the name
 * hides the browser's global `document`.
 */
const document = (title: string, others: Partial<DocumentFacts> = {}): DocumentFacts => ({
  title,
  category: "notice",
  distribution: "all",
  contractualAcceptance: false,
  version: null,
  effectiveDate: null,
  ...others,
});
/**
 * Differs from `document` only in the category. "direct-terms", for example, comes out as core,
 * "direct" and accepted as a contract, with version and date still null.
 */
const core = (title: string, others: Partial<DocumentFacts> = {}) => document(title, { category: "core", ...others });

/**
 * Marks the four entries that members accept as a contract. It is a shared object, but `core` and
 * `document` only spread it into new ones, so no entry can change another through it.
 */
const CONTRACT = { contractualAcceptance: true };
/**
 * Gives every entry that uses it the same date. A document that takes effect on another day has to
 * state `version` and `effectiveDate` itself.
 */
const inForce = (version: string) => ({ version, effectiveDate: "2026-10-19" });

/** The facts of each document by its key. Addresses use the same keys. */
export const CATALOGUE: Readonly<Record<string, DocumentFacts>> = {
  aup: core("Acceptable Use & AI Policy", CONTRACT),
  "direct-terms": core("Direct Distribution Terms", { ...CONTRACT, distribution: "direct" }),
  "play-terms": core("Google Play / SFW Terms", { ...CONTRACT, distribution: "play" }),
  privacy: core("Privacy Policy"),
  refunds: core("Refunds, Cancellation & Withdrawal"),
  safety: core("Safety, Strikes & Appeals"),
  terms: core("Terms of Service", { ...CONTRACT, ...inForce("2.2") }),
  "01_Legal_Notice_Imprint": document("Legal Notice / Imprint"),
  "02_Cookies_and_Similar_Technologies": document("Cookies, Local Storage and Similar Technologies"),
  "03_Copyright_IP_Notice_and_Takedown": document("Copyright & Intellectual-Property Reporting"),
  "04_Accessibility_Statement": document("Accessibility Statement"),
  "05_AI_Transparency_Notice": document("AI Transparency and Synthetic Roleplay", inForce("1.1")),
  "06_Complaints_and_ADR_RAL": document("Formal Complaints and Consumer Dispute Resolution"),
  "07_Creator_Agreement": document("Creator Agreement — Public Characters and Scenarios"),
  "08_Credits_Allowances_and_Terms_of_Sale": document("Plans, Message Allowances & Terms of Sale", inForce("1.1")),
  "09_Community_Guidelines": document("Community Guidelines"),
  "10_Age_Assurance_Notice": document("Age Eligibility and Assurance Notice"),
  "11_Windows_PWA_End_User_Software_Licence": document("Windows and Web/PWA Software Licence"),
  "12_Third_Party_Open_Source_Notices": document("Third-Party and Open-Source Notices"),
  "13_Subprocessors_and_Service_Providers": document("Service Providers and International Data Transfers"),
  "14_Security_Vulnerability_Disclosure": document("Responsible Security Reporting"),
  "15_Promotions_Referral_and_Contest_Rules": document("Promotions, Referral and Influencer Offers"),
  "16_Law_Enforcement_Request_Guidelines": document("Law-Enforcement and Government Data Requests"),
  "17_Trademark_Brand_Usage_Policy": document("REROZORA Brand and Trademark Usage"),
};
