/*
 * Describes the creator's step for a persona's lore and the facts that a story must respect, and
 * publishes it for the page. Like the life step, it is a table that profileGroupsStep turns into a
 * working step. Nothing reaches the page until advancedLore is called.
 */
import { area, largeArea, line } from "../../creators/shared/step-cards";
import { publish } from "../../kit/publish";
import { type ProfileGroupsComponent, profileGroupsStep } from "./profile-groups";
import { profileSection } from "./profile-section";

declare global {
  interface Window {
    RerozoraPersonaAdvancedLore?: ProfileGroupsComponent;
  }
}

export function advancedLore(): void {
  // Publishes the finished step itself, without a wrapper, so a second call would hand out the
  // same object.
  publish("RerozoraPersonaAdvancedLore", step);
}

/**
 * Unlike the life step, this one sets ownWordsWin, so the two can treat the same situation
 * differently; keep that in mind when copying a group from one to the other. The group and the key
 * together make up a field's path: "secrets" in "continuity" is profile.continuity.secrets, which
 * the random runs also write to. Renaming either would part the field from texts stored under the
 * old path. The two sections of "continuity" that deal with secrets and boundaries stay in one
 * group for the same reason, although each has its own heading.
 */
const step = profileGroupsStep({
  prefix: "splc",
  eyebrow: "THE FINAL CHAPTERS",
  closing: "Your other Persona details stay in your draft. This step only changes Lore & Continuity fields.",
  event: "rerozora:persona-advanced-lore-change",
  section: "lore-continuity",
  ownWordsWin: true,
  groups: [
    {
      key: "lore",
      label: "Fantasy & Lore",
      lead: "Their origins, gifts, affiliations, and the rules of their world.",
      icon: "species",
      sections: [
        profileSection("lore", "Origins & Nature", "Who or what they are, without limits on imagination.", {
          species: line("Human, elf, vampire, alien, or your own species…"),
          supernatural_status: line("Mortal, cursed, awakened, enchanted, immortal…"),
        }),
        profileSection("lore", "Powers & Limits", "What they can do — and what they cannot.", {
          powers: area("Describe powers and when they can use them…"),
          power_limits: area("Costs, conditions, restrictions, and consequences…"),
          weaknesses: area("Vulnerabilities, countermeasures, limitations…"),
        }),
        profileSection("lore", "Belonging & Magic", "The places, groups, and magical systems they connect to.", {
          affiliations: area("Orders, guilds, houses, organizations…"),
          factions: area("Political groups, alliances, enemies, clans…"),
          magic_system_notes: largeArea("Rules of spells, energy, rituals, technology…"),
        }),
      ],
    },
    {
      key: "continuity",
      label: "Continuity & Canon",
      lead: "Protect the facts that make your Persona who they are.",
      icon: "core_canon",
      sections: [
        profileSection(
          "continuity",
          "What Stays True",
          "Help the RP stay consistent while allowing natural development.",
          {
            immutable_facts: largeArea("Established facts that must never be rewritten…"),
            flexible_facts: area("Details that can develop or change naturally…"),
          },
        ),
        profileSection(
          "continuity",
          "Secrets & Knowledge",
          "Who knows what matters. Do not treat a private fact as shared knowledge.",
          {
            secrets: largeArea("Private truths. Name who knows them, if anyone…"),
            knowledge_permissions: largeArea("Specify which NPCs may know each secret or fact…"),
          },
        ),
        profileSection("continuity", "Hard Boundaries", "Absolute story restrictions for this Persona.", {
          must_never_happen: largeArea("Specific events, rewrites, or actions to prohibit…"),
        }),
      ],
      note: ["Record who may know each secret in Knowledge Permissions.", "The user still controls their Persona."],
    },
  ],
});
