/*
 * Sets up the lore and continuity step of the persona editor from a table of two groups, one for
 * origins and powers and one for the facts a story must respect. `profileGroupsStep` builds the
 * component while the module loads, and `advancedLore` passes it to `publish` when called. The
 * restrictions worded in the table are labels and hints for free text; nothing in this module
 * checks or enforces them.
 */
import { publish } from "../../kit/publish";
import { area, largeArea, line, section } from "./fields";
import { type ProfileGroupsComponent, profileGroupsStep } from "./profile-groups";

declare global {
  interface Window {
    /**
     * Undefined until `advancedLore` has been called, which the question mark makes callers
     * handle.
     */
    RerozoraPersonaAdvancedLore?: ProfileGroupsComponent;
  }
}

/**
 * Publishes the one `step` object built at load, so a second call hands over the same component
 * and does not build another.
 */
export function advancedLore(): void {
  publish("RerozoraPersonaAdvancedLore", step);
}

/**
 * Unlike the life and RP skills steps, this one sets `incomingWins` to false, so the settings
 * cannot be copied between them unchanged. It also names no `mirror`. The "02" in `numbering` is
 * fixed text that agrees with the two groups below, and adding a group does not update it.
 * `weaknesses` here belongs to `lore`; the RP skills step has a field with the same key under
 * `knowledge_skills`, so a key means nothing without its group.
 */
const step = profileGroupsStep({
  prefix: "splc",
  numbering: " / 02 · THE FINAL CHAPTERS",
  closing: "Your other Persona details stay in your draft. This step only changes Lore & Continuity fields.",
  event: "rerozora:persona-advanced-lore-change",
  section: "lore-continuity",
  incomingWins: false,
  groups: [
    {
      key: "lore",
      label: "Fantasy & Lore",
      lead: "Their origins, gifts, affiliations, and the rules of their world.",
      icon: "species",
      sections: [
        section("Origins & Nature", "Who or what they are, without limits on imagination.", [
          line("species", "Species", "Human, elf, vampire, alien, or your own species…"),
          line("supernatural_status", "Supernatural Status", "Mortal, cursed, awakened, enchanted, immortal…"),
        ]),
        section("Powers & Limits", "What they can do — and what they cannot.", [
          area("powers", "Powers & Abilities", "Describe powers and when they can use them…"),
          area("power_limits", "Power Limits", "Costs, conditions, restrictions, and consequences…"),
          area("weaknesses", "Lore Weaknesses", "Vulnerabilities, countermeasures, limitations…"),
        ]),
        section("Belonging & Magic", "The places, groups, and magical systems they connect to.", [
          area("affiliations", "Affiliations", "Orders, guilds, houses, organizations…"),
          area("factions", "Factions", "Political groups, alliances, enemies, clans…"),
          largeArea("magic_system_notes", "Magic System Notes", "Rules of spells, energy, rituals, technology…"),
        ]),
      ],
    },
    {
      key: "continuity",
      label: "Continuity & Canon",
      lead: "Protect the facts that make your Persona who they are.",
      icon: "core_canon",
      sections: [
        section("What Stays True", "Help the RP stay consistent while allowing natural development.", [
          largeArea("immutable_facts", "Immutable Facts", "Established facts that must never be rewritten…"),
          area("flexible_facts", "Flexible Facts", "Details that can develop or change naturally…"),
        ]),
        section("Secrets & Knowledge", "Who knows what matters. Do not treat a private fact as shared knowledge.", [
          largeArea("secrets", "Secrets", "Private truths. Name who knows them, if anyone…"),
          largeArea(
            "knowledge_permissions",
            "Knowledge Permissions",
            "Specify which NPCs may know each secret or fact…",
          ),
        ]),
        section("Hard Boundaries", "Absolute story restrictions for this Persona.", [
          largeArea("must_never_happen", "Must Never Happen", "Specific events, rewrites, or actions to prohibit…"),
        ]),
      ],
      note: [
        "Record who may know each secret in Knowledge Permissions.",
        "RP enforcement will be connected during integration. The user still controls their Persona.",
      ],
    },
  ],
});
