import { isHttps } from "../../kit/address";
import { type Fields, recordOf, recordsOf, textOf } from "../../kit/read";

/** What a member fills in to sign up. */
export interface SignUpForm {
  email: string;
  password: string;
  /** The display name. */
  name: string;
  handle: string;
  country: string;
  /** Year-month-day. */
  birth_date: string;
  /** Whether every required policy box is ticked. */
  accepted: boolean;
  marketing?: boolean;
}

/** A policy that is in force, as the service lists it. */
export interface LegalDocumentRow extends Fields {
  acceptance_type: string;
  document_key: string;
  version: string;
  content_sha256: string;
  /** Where the policy can be read; empty if the service gave no https address. */
  public_url: string;
}

export const readLegalDocuments = (answer: unknown): LegalDocumentRow[] =>
  recordsOf(answer).map((row) => ({
    ...row,
    acceptance_type: textOf(row.acceptance_type),
    document_key: textOf(row.document_key),
    version: textOf(row.version),
    content_sha256: textOf(row.content_sha256),
    public_url: isHttps(row.public_url) ? textOf(row.public_url) : "",
  }));

const REQUIRED = ["terms", "privacy", "aup"];

/** The first reason why this sign-up can't be sent, or null if there is none. */
export function signUpProblem(form: SignUpForm, documents: readonly LegalDocumentRow[], today: Date): string | null {
  const isInForce = (type: string) => documents.some(({ acceptance_type }) => acceptance_type === type);
  if (!REQUIRED.every(isInForce)) return "Current registration policies could not be verified.";
  const age = ageOn(today, form.birth_date);
  if (!(age >= 18 && age <= 126)) return "REROZORA requires an adult account.";
  if (!form.accepted) return "Review and accept the required policies.";
  if (!/^[a-z0-9_]{3,30}$/.test(form.handle)) {
    return "Choose a public handle of 3 to 30 letters, numbers or underscores.";
  }
  return null;
}

/** The age in whole years, by the calendar of the member's device. `NaN` if the date is invalid. */
function ageOn(today: Date, birthDate: string): number {
  const born = new Date(`${birthDate}T12:00:00`);
  const monthsAndDays = (date: Date) => date.getMonth() * 100 + date.getDate();
  const birthdayIsAhead = monthsAndDays(today) < monthsAndDays(born);
  return today.getFullYear() - born.getFullYear() - (birthdayIsAhead ? 1 : 0);
}

export function signUpMetadata(
  form: SignUpForm,
  documents: readonly LegalDocumentRow[],
  compliancePolicyVersion: string,
): Fields {
  return {
    signup_source: "rerozora_registration_v1",
    display_name: form.name,
    handle: form.handle,
    country_code: form.country,
    birth_date: form.birth_date,
    adult_confirmed: true,
    terms_accepted: true,
    privacy_acknowledged: true,
    aup_accepted: true,
    compliance_aup_accepted: true,
    compliance_policy_version: compliancePolicyVersion,
    ...acceptedVersion(documents, "terms", "terms"),
    ...acceptedVersion(documents, "privacy", "privacy"),
    marketing_consent: form.marketing === true,
  };
}

export const acceptanceArguments = (documents: readonly LegalDocumentRow[], distribution: string): Fields => ({
  p_distribution: distribution,
  p_terms_accepted: true,
  p_aup_accepted: true,
  p_privacy_acknowledged: true,
  p_hard_safety_strikes_acknowledged: true,
  p_distribution_terms_accepted: true,
  p_source: "rerozora_2_web",
  ...acceptedVersion(documents, "terms", "p_terms"),
  ...acceptedVersion(documents, "aup", "p_aup"),
  ...acceptedVersion(documents, "privacy", "p_privacy"),
  ...acceptedVersion(documents, "safety_acknowledgement", "p_safety"),
  ...acceptedVersion(documents, "distribution_terms", "p_distribution_terms"),
});

/** Version and hash of the exact text that the member saw. */
function acceptedVersion(documents: readonly LegalDocumentRow[], type: string, name: string): Fields {
  const row = recordOf(documents.find(({ acceptance_type }) => acceptance_type === type));
  return { [`${name}_version`]: textOf(row.version), [`${name}_sha256`]: textOf(row.content_sha256) };
}
