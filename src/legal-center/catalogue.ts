/** The legal documents in the order in which members see them. */
export interface LegalDocument {
  title: string;
  /** The distribution that the document governs. */
  distribution: "all" | "direct" | "play";
  version: string | null;
  /** Year-month-day. */
  effectiveDate: string | null;
}

const undated = (title: string, distribution: LegalDocument["distribution"] = "all"): LegalDocument => ({
  title,
  distribution,
  version: null,
  effectiveDate: null,
});

const dated = (title: string, version: string, effectiveDate: string): LegalDocument => ({
  title,
  distribution: "all",
  version,
  effectiveDate,
});

/** By document key, which addresses carry too. */
export const CATALOGUE: Readonly<Record<string, LegalDocument>> = {
  aup: undated("Acceptable Use & AI Policy"),
  "direct-terms": undated("Direct Distribution Terms", "direct"),
  "play-terms": undated("Google Play / SFW Terms", "play"),
  privacy: undated("Privacy Policy"),
  refunds: undated("Refunds, Cancellation & Withdrawal"),
  safety: undated("Safety, Strikes & Appeals"),
  terms: dated("Terms of Service", "2.2", "2026-10-19"),
  "01_Legal_Notice_Imprint": undated("Legal Notice / Imprint"),
  "02_Cookies_and_Similar_Technologies": undated("Cookies, Local Storage and Similar Technologies"),
  "03_Copyright_IP_Notice_and_Takedown": undated("Copyright & Intellectual-Property Reporting"),
  "04_Accessibility_Statement": undated("Accessibility Statement"),
  "05_AI_Transparency_Notice": dated("AI Transparency and Synthetic Roleplay", "1.1", "2026-10-19"),
  "06_Complaints_and_ADR_RAL": undated("Formal Complaints and Consumer Dispute Resolution"),
  "07_Creator_Agreement": undated("Creator Agreement — Public Characters and Scenarios"),
  "08_Credits_Allowances_and_Terms_of_Sale": dated("Plans, Message Allowances & Terms of Sale", "1.1", "2026-10-19"),
  "09_Community_Guidelines": undated("Community Guidelines"),
  "10_Age_Assurance_Notice": undated("Age Eligibility and Assurance Notice"),
  "11_Windows_PWA_End_User_Software_Licence": undated("Windows and Web/PWA Software Licence"),
  "12_Third_Party_Open_Source_Notices": undated("Third-Party and Open-Source Notices"),
  "13_Subprocessors_and_Service_Providers": undated("Service Providers and International Data Transfers"),
  "14_Security_Vulnerability_Disclosure": undated("Responsible Security Reporting"),
  "15_Promotions_Referral_and_Contest_Rules": undated("Promotions, Referral and Influencer Offers"),
  "16_Law_Enforcement_Request_Guidelines": undated("Law-Enforcement and Government Data Requests"),
  "17_Trademark_Brand_Usage_Policy": undated("REROZORA Brand and Trademark Usage"),
};
