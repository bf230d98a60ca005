/*
 * Shows the policies in force and records that a member accepts them. Acceptance is all or
 * nothing: the form is compared with the policies as they are now, so a form filled in for an
 * earlier version stores nothing.
 */
import { acceptPolicies, type Policy, policiesInForce } from "../account/policies";
import { completeProviderAccount } from "../account/registration";
import type { Actions } from "../call";
import { text } from "../input";
import { memberOf } from "../member";

/** The name of each policy in the acceptance form, and its checkbox. */
const FORM: Record<string, { name: string; tick: string }> = {
  terms: { name: "terms", tick: "p_terms_accepted" },
  privacy: { name: "privacy", tick: "p_privacy_acknowledged" },
  aup: { name: "aup", tick: "p_aup_accepted" },
  safety_acknowledgement: { name: "safety", tick: "p_hard_safety_strikes_acknowledged" },
  distribution_terms: { name: "distribution_terms", tick: "p_distribution_terms_accepted" },
};

export const legalProcedures: Actions = {
  get_active_registration_legal_v3: ({ sql, body }) => policiesInForce(sql, text(body.p_distribution)),

  async zeduzururizi_accept_legal_v3(call) {
    const { sql, body } = call;
    const policies = await policiesInForce(sql, text(body.p_distribution));
    // For "safety_acknowledgement", the body needs p_hard_safety_strikes_acknowledged as true, and
    // p_safety_version and p_safety_sha256 equal to the policy's. A type that FORM doesn't list
    // never matches.
    const matches = ({ acceptance_type, version, content_sha256 }: Policy) => {
      const form = FORM[acceptance_type];
      return (
        form !== undefined &&
        body[form.tick] === true &&
        body[`p_${form.name}_version`] === version &&
        body[`p_${form.name}_sha256`] === content_sha256
      );
    };
    // every is true for an empty list, so having no policies must be ruled out separately.
    if (policies.length === 0 || !policies.every(matches)) return { accepted: false };
    await completeProviderAccount(sql, memberOf(call).id);
    await acceptPolicies(sql, memberOf(call).id, policies);
    return { accepted: true };
  },
};
