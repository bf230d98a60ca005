/*
 * Describes the roleplay behaviour and skills step as a table and publishes the component built
 * from it. The table holds two cards, each with sections of text fields for one group of the
 * persona's profile. Drawing, record handling and field paths come from profileGroupsStep, so a
 * change to a question or its hint is made here and a change to behaviour is made there.
 */
import { area, wideLine } from "../../creators/shared/step-cards";
import { publish } from "../../kit/publish";
import { type ProfileGroupsComponent, profileGroupsStep } from "./profile-groups";
import { profileSection } from "./profile-section";

declare global {
  interface Window {
    RerozoraPersonaAdvancedRPSkills?: ProfileGroupsComponent;
  }
}

/**
 * `step` is a const below, so the module has to be loaded completely before this is called.
 * Mounting happens later, when the host uses the published component.
 */
export function advancedRpSkills(): void {
  publish("RerozoraPersonaAdvancedRPSkills", step);
}

/**
 * Built once at load, with 8 fields in each group and so 16 paths. The order of the groups sets
 * the order of the cards and their numbers, "01 / 02" and "02 / 02". A group's `key` must equal
 * the first argument of its profileSection calls, since ids use the one and paths the other. No
 * settings are passed to profileSection, so its limit of 4000 applies.
 */
const step = profileGroupsStep({
  prefix: "sprs",
  eyebrow: "THE PROFILE",
  closing: "Your other Persona details stay in your draft. This step only changes RP Behaviour & Skills fields.",
  event: "rerozora:persona-advanced-rp-skills-change",
  section: "rp-skills",
  groups: [
    {
      key: "rp_behavior",
      label: "RP Behaviour",
      lead: "How they speak, communicate, connect, and respond.",
      icon: "narrative_boundaries",
      sections: [
        profileSection("rp_behavior", "Voice & Communication", "Give their words and messages a recognizable style.", {
          speech_style: area("Formal, casual, quiet, direct, poetic, clipped…"),
          vocabulary: area("Favourite phrases, slang, verbal habits, words they avoid…"),
          accent: wideLine("Accent, dialect, cadence, and how it affects speech…"),
          texting_style: area("Short texts, punctuation habits, emojis, voice notes…"),
        }),
        profileSection("rp_behavior", "Connection & Conflict", "How they express care and handle difficult moments.", {
          affection_style: area("Words of affection, gestures, ways they show care…"),
          conflict_style: area("How they argue, repair disagreements, or withdraw…"),
          flirting_style: area("Shy, bold, teasing, direct, subtle…"),
          intimacy_boundaries: area("Comfort levels, firm limits, and expectations…"),
        }),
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
        profileSection(
          "knowledge_skills",
          "Talents & Training",
          "What they can do, and where their abilities come from.",
          {
            talents: area("Natural gifts, learned talents, special aptitudes…"),
            qualifications: area("Degrees, certificates, formal training, licenses…"),
            combat_skills: area("Training, experience, tactics, proficiency…"),
            technical_skills: area("Languages, devices, professions, tools, systems…"),
            creative_skills: area("Art, music, craft, performance, writing…"),
          },
        ),
        profileSection("knowledge_skills", "Limits & Knowledge", "Keep their capabilities believable and consistent.", {
          weaknesses: area("Skills they struggle with, practical limitations…"),
          knows: area("Important knowledge, expertise, established information…"),
          does_not_know: area("Facts, secrets, skills, or topics outside their knowledge…"),
        }),
      ],
    },
  ],
});
