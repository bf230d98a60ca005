/*
 * Describes the life and relationships step of a persona editor as one table of three groups and
 * hands the component built from it to `publish`. The table is read once, when the module loads:
 * `profileGroupsStep` turns it into `step`, and nothing is published until `advancedLife` is
 * called. Each group holds sections, and each section holds fields whose helper decides the
 * control: `line` and `wideLine` give a one-line input, `area` a two-row textarea and `largeArea`
 * a five-row one. Entered values are not kept here; this module holds only wording, keys and
 * settings.
 */
import { publish } from "../../kit/publish";
import { area, largeArea, line, section, wideLine } from "./fields";
import { type ProfileGroupsComponent, profileGroupsStep } from "./profile-groups";

declare global {
  interface Window {
    /**
     * Optional because the property is absent until `advancedLife` has run, so readers must allow
     * for undefined. The declaration is for the type checker alone and creates nothing at run
     * time.
     */
    RerozoraPersonaAdvancedLife?: ProfileGroupsComponent;
  }
}

/**
 * Must be called after this module has finished loading, since `step` is a `const` further down
 * and reading it earlier throws a ReferenceError. The name passed on has to stay equal to the
 * Window property declared above, or typed readers look in the wrong place.
 */
export function advancedLife(): void {
  publish("RerozoraPersonaAdvancedLife", step);
}

/**
 * Group and field keys name the data, while labels are only wording, so a label can change freely
 * but a key cannot. `mirror.path` spells out such a pair: `life_history.background` is the group
 * `life_history` and its field `background`, so renaming either means changing the path too.
 * `secrets` is also a key in the `continuity` group of the lore step, and only the group tells the
 * two apart. No field passes a fourth argument, so `limit` is left off each of them and
 * `fieldMarkup` falls back on the form's own limit.
 */
const step = profileGroupsStep({
  prefix: "spal",
  numbering: " / 03 · THE STORY",
  closing: "Your other Persona details stay in your draft. This step only changes Life & Relationships fields.",
  event: "rerozora:persona-advanced-life-change",
  section: "life-relationships",
  mirror: { path: "life_history.background", name: "backstory" },
  incomingWins: true,
  groups: [
    {
      key: "relationships",
      label: "Relationships",
      lead: "The people they love, trust, avoid — and the ways they connect.",
      icon: "overall_relationships",
      sections: [
        section("Their People", "Who belongs in their world?", [
          area("family", "Family", "Parents, siblings, children, chosen family…"),
          area("friends", "Friends", "Closest friends, allies, confidants…"),
          area("important_people", "Important People", "Mentors, inspirations, someone unforgettable…"),
          area("current_relationships", "Current Relationships", "Partner, spouse, significant connections…"),
          area("exes", "Past Relationships", "Former partners and meaningful exes…"),
          area("rivals", "Rivals & Conflicts", "Enemies, competitors, people they clash with…"),
        ]),
        section("How They Love & React", "Patterns that shape the relationships around them.", [
          wideLine("attachment_style", "Attachment Style", "Secure, anxious, avoidant…"),
          area("love_style", "Love Style", "How do they show and receive love?"),
          area("jealousy_style", "Jealousy Style", "What happens when they feel jealous?"),
          area("anger_style", "Anger Style", "How do they handle anger?"),
          area("hurt_style", "Hurt Style", "How do they react when emotionally hurt?"),
        ]),
      ],
    },
    {
      key: "life_history",
      label: "Life History",
      lead: "Everything that shaped who they are today.",
      icon: "backstory",
      sections: [
        section("Where Their Story Begins", "You can keep it brief or tell the whole story.", [
          largeArea(
            "background",
            "Backstory",
            "Their history, major life events, and the road that brought them here…",
          ),
          area("childhood", "Childhood", "Memories, formative years, early experiences…"),
          area("upbringing", "Upbringing", "Who raised them, where, and how?"),
        ]),
        section("Defining Moments", "Triumphs, struggles, and everything they carry.", [
          area("defining_events", "Defining Events", "Moments that changed their life…"),
          area("achievements", "Achievements", "What are they proud of?"),
          area("failures", "Failures", "Setbacks, wrong turns, hard lessons…"),
          area("losses", "Losses", "People, places, or things they lost…"),
        ]),
        section("What They Keep Close", "Private details can be defined further in Lore & Continuity.", [
          area("secrets", "Secrets", "What do they keep hidden? Who knows?"),
          area("regrets", "Regrets", "What would they change, given the chance?"),
        ]),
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
        section("Where Life Happens", "The practical details that make a character feel grounded.", [
          area("home", "Home", "Where and with whom do they live?"),
          area("routines", "Routines", "A normal day, rituals, work schedule…"),
          wideLine("finances", "Finances", "Financial situation, resources, obligations…"),
          area("possessions", "Possessions", "Keepsakes, gear, things they treasure…"),
          line("pets", "Pets", "Names, species, personalities…"),
          line("vehicles", "Vehicles", "Car, bike, horse, spaceship…"),
        ]),
        section("Where They Are Headed", "Their hopes and the challenges in their way.", [
          area("goals", "Goals", "What are they trying to achieve?"),
          area("problems", "Current Problems", "What is difficult or unresolved right now?"),
          area("responsibilities", "Responsibilities", "Duties, commitments, people who rely on them…"),
        ]),
      ],
    },
  ],
});
