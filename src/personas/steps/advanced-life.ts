/*
 * Describes the creator's step for a persona's relationships, history and present life, and
 * publishes it for the page. The code here is almost wholly data: profileGroupsStep turns the
 * groups, their sections and their fields into a working step. Importing the module builds that
 * step, but the page gets it only when advancedLife is called.
 */
import { area, largeArea, line, wideLine } from "../../creators/shared/step-cards";
import { publish } from "../../kit/publish";
import { type ProfileGroupsComponent, profileGroupsStep } from "./profile-groups";
import { profileSection } from "./profile-section";

declare global {
  interface Window {
    /**
     * The property must have the same name as the text given to publish below, or scripts that
     * rely on this type would look in the wrong place.
     */
    RerozoraPersonaAdvancedLife?: ProfileGroupsComponent;
  }
}

/**
 * The const further down is read when this function is called, not when it is defined. It must
 * therefore not be called before the module has finished loading.
 */
export function advancedLife(): void {
  publish("RerozoraPersonaAdvancedLife", step);
}

/**
 * Each section names the group that its fields belong to, and sections of one group repeat the
 * same name. "Their People" and "How They Love & React" both give "relationships", so splitting or
 * moving a section changes the page but not where its texts belong. Field keys must stay unique
 * within a group, across all its sections. The key "secrets" also occurs in the lore step, where
 * the group "continuity" keeps it apart from the one in "life_history". The note under Life
 * History names "Step 6: Lore & Continuity" in plain text, so it has to be changed by hand if the
 * steps are reordered.
 */
const step = profileGroupsStep({
  prefix: "spal",
  eyebrow: "THE STORY",
  closing: "Your other Persona details stay in your draft. This step only changes Life & Relationships fields.",
  event: "rerozora:persona-advanced-life-change",
  section: "life-relationships",
  groups: [
    {
      key: "relationships",
      label: "Relationships",
      lead: "The people they love, trust, avoid — and the ways they connect.",
      icon: "overall_relationships",
      sections: [
        profileSection("relationships", "Their People", "Who belongs in their world?", {
          family: area("Parents, siblings, children, chosen family…"),
          friends: area("Closest friends, allies, confidants…"),
          important_people: area("Mentors, inspirations, someone unforgettable…"),
          current_relationships: area("Partner, spouse, significant connections…"),
          exes: area("Former partners and meaningful exes…"),
          rivals: area("Enemies, competitors, people they clash with…"),
        }),
        profileSection("relationships", "How They Love & React", "Patterns that shape the relationships around them.", {
          attachment_style: wideLine("Secure, anxious, avoidant…"),
          love_style: area("How do they show and receive love?"),
          jealousy_style: area("What happens when they feel jealous?"),
          anger_style: area("How do they handle anger?"),
          hurt_style: area("How do they react when emotionally hurt?"),
        }),
      ],
    },
    {
      key: "life_history",
      label: "Life History",
      lead: "Everything that shaped who they are today.",
      icon: "backstory",
      sections: [
        profileSection("life_history", "Where Their Story Begins", "You can keep it brief or tell the whole story.", {
          background: largeArea("Their history, major life events, and the road that brought them here…"),
          childhood: area("Memories, formative years, early experiences…"),
          upbringing: area("Who raised them, where, and how?"),
        }),
        profileSection("life_history", "Defining Moments", "Triumphs, struggles, and everything they carry.", {
          defining_events: area("Moments that changed their life…"),
          achievements: area("What are they proud of?"),
          failures: area("Setbacks, wrong turns, hard lessons…"),
          losses: area("People, places, or things they lost…"),
        }),
        profileSection(
          "life_history",
          "What They Keep Close",
          "Private details can be defined further in Lore & Continuity.",
          {
            secrets: area("What do they keep hidden? Who knows?"),
            regrets: area("What would they change, given the chance?"),
          },
        ),
      ],
      note: [
        "Secrets remain private history. Define which characters can know them in",
        "Step 6: Lore & Continuity.",
        "Entering a secret here does not automatically grant NPCs knowledge of it.",
      ],
    },
    {
      key: "current_life",
      label: "Current Life",
      lead: "Their everyday world, responsibilities, and what comes next.",
      icon: "current_state",
      sections: [
        profileSection(
          "current_life",
          "Where Life Happens",
          "The practical details that make a character feel grounded.",
          {
            home: area("Where and with whom do they live?"),
            routines: area("A normal day, rituals, work schedule…"),
            finances: wideLine("Financial situation, resources, obligations…"),
            possessions: area("Keepsakes, gear, things they treasure…"),
            pets: line("Names, species, personalities…"),
            vehicles: line("Car, bike, horse, spaceship…"),
          },
        ),
        profileSection("current_life", "Where They Are Headed", "Their hopes and the challenges in their way.", {
          goals: area("What are they trying to achieve?"),
          problems: area("What is difficult or unresolved right now?"),
          responsibilities: area("Duties, commitments, people who rely on them…"),
        }),
      ],
    },
  ],
});
