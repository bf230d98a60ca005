/*
 * Defines the step for how a persona speaks and behaves and for what it can do and knows, as a
 * table of two groups with eight fields each. The module builds the component through
 * `profileGroupsStep` on load and leaves publishing to `advancedRpSkills`. All behaviour after
 * that, such as drawing and reporting changes under the given event name, rests with the
 * component; this module supplies the wording, the keys and the options.
 */
import { publish } from "../../kit/publish";
import { area, section, wideLine } from "./fields";
import { type ProfileGroupsComponent, profileGroupsStep } from "./profile-groups";

declare global {
  interface Window {
    /**
     * Stays undefined until `advancedRpSkills` runs. The declaration can extend the global Window
     * type because the imports above make this file a module.
     */
    RerozoraPersonaAdvancedRPSkills?: ProfileGroupsComponent;
  }
}

/**
 * Keeps publishing apart from loading, so importing this module alone builds the step but does not
 * announce it. The call reads `step` when it runs, which is why the constant may stand below it.
 */
export function advancedRpSkills(): void {
  publish("RerozoraPersonaAdvancedRPSkills", step);
}

/**
 * Nearly every field is an `area`; `accent` alone is a `wideLine`, a one-line input that still
 * takes the full-width class. Only the first group carries a `note`, so that property can be left
 * out of a group. Field keys are unique within their group, and a new one must be too, because two
 * fields with one key in the same group could not be told apart in the data.
 */
const step = profileGroupsStep({
  prefix: "sprs",
  numbering: " / 02 · THE PROFILE",
  closing: "Your other Persona details stay in your draft. This step only changes RP Behaviour & Skills fields.",
  event: "rerozora:persona-advanced-rp-skills-change",
  section: "rp-skills",
  incomingWins: true,
  groups: [
    {
      key: "rp_behavior",
      label: "RP Behaviour",
      lead: "How they speak, communicate, connect, and respond.",
      icon: "narrative_boundaries",
      sections: [
        section("Voice & Communication", "Give their words and messages a recognizable style.", [
          area("speech_style", "Speech Style", "Formal, casual, quiet, direct, poetic, clipped…"),
          area("vocabulary", "Vocabulary", "Favourite phrases, slang, verbal habits, words they avoid…"),
          wideLine("accent", "Accent", "Accent, dialect, cadence, and how it affects speech…"),
          area("texting_style", "Texting Style", "Short texts, punctuation habits, emojis, voice notes…"),
        ]),
        section("Connection & Conflict", "How they express care and handle difficult moments.", [
          area("affection_style", "Affection Style", "Words of affection, gestures, ways they show care…"),
          area("conflict_style", "Conflict Style", "How they argue, repair disagreements, or withdraw…"),
          area("flirting_style", "Flirting Style", "Shy, bold, teasing, direct, subtle…"),
          area("intimacy_boundaries", "Intimacy Boundaries", "Comfort levels, firm limits, and expectations…"),
        ]),
      ],
      note: [
        "These fields describe your Persona, not permission for the AI to control them.",
        "The user keeps full agency over Persona dialogue, thoughts, and actions.",
      ],
    },
    {
      key: "knowledge_skills",
      label: "Knowledge & Skills",
      lead: "Abilities, experience, limits, and what they actually know.",
      icon: "knowledge_theories",
      sections: [
        section("Talents & Training", "What they can do, and where their abilities come from.", [
          area("talents", "Talents", "Natural gifts, learned talents, special aptitudes…"),
          area("qualifications", "Qualifications", "Degrees, certificates, formal training, licenses…"),
          area("combat_skills", "Combat Skills", "Training, experience, tactics, proficiency…"),
          area("technical_skills", "Technical Skills", "Languages, devices, professions, tools, systems…"),
          area("creative_skills", "Creative Skills", "Art, music, craft, performance, writing…"),
        ]),
        section("Limits & Knowledge", "Keep their capabilities believable and consistent.", [
          area("weaknesses", "Weaknesses", "Skills they struggle with, practical limitations…"),
          area("knows", "What They Know", "Important knowledge, expertise, established information…"),
          area("does_not_know", "What They Do Not Know", "Facts, secrets, skills, or topics outside their knowledge…"),
        ]),
      ],
    },
  ],
});
