/*
 * Mounts the published persona steps in a real browser and uses them as a member would, since
 * focus, typing, uploads and image reading need one. The steps are published to window once, and
 * each test then mounts into a fresh element and checks what is shown, what the callbacks receive
 * and what the returned controller says. The first table holds the rules that the listed
 * components share, and the two groups after it cover the behavior of single steps.
 */
import { afterEach, beforeAll, describe, expect, it } from "vitest";
import { userEvent } from "vitest/browser";
import { partOf } from "../../kit/part-of";
import { personaSteps } from "./all-steps";

beforeAll(() => {
  for (const publishStep of personaSteps) publishStep();
});
// Takes the elements away without calling destroy, so a test that needs the end of a step calls it
// itself.
afterEach(() => document.body.replaceChildren());

/**
 * An untouched canvas still encodes to a real PNG, which the picture check can read. Should toBlob
 * give null, the file is empty.
 */
const png = async (): Promise<File> => {
  const canvas = document.createElement("canvas");
  const blob = await new Promise<Blob | null>((done) => canvas.toBlob(done));
  return new File([blob ?? ""], "a.png", { type: "image/png" });
};

/**
 * The element is attached to the document, because a detached one can't take the focus.
 */
const place = (): HTMLElement => document.body.appendChild(document.createElement("div"));

/**
 * Fails with the name of the step, instead of a vague error about undefined at the first mount.
 */
function step<Name extends keyof Window>(name: Name): NonNullable<Window[Name]> {
  const component = window[name];
  if (!component) throw new Error(`${name} is not published.`);
  return component;
}

/**
 * Takes the first button whose label, or text if it has no label, contains the words in the same
 * letter case. "Back" therefore finds "Back to Appearance" and passes over "Go back".
 */
const button = (root: HTMLElement, text: string): HTMLButtonElement => {
  const found = [...root.querySelectorAll("button")].find((each) =>
    (each.ariaLabel ?? each.textContent ?? "").includes(text),
  );
  if (!found) throw new Error(`There is no button ${text}.`);
  return found;
};

// The last column says whether destroy empties the root. The simple steps leave their markup
// standing, the advanced ones remove it.
it.each([
  ["RerozoraPersonaSelection", "Persona screen mount target must be an element.", false],
  ["RerozoraPersonaSimpleBasic", "Simple Basic Info requires a mount element.", false],
  ["RerozoraPersonaSimpleAppearance", "An Element is required to mount Simple Appearance.", false],
  ["RerozoraPersonaSimplePersonality", "A DOM Element is required.", false],
  ["RerozoraPersonaAdvancedIdentity", "Provide a mount element", true],
  ["RerozoraPersonaAdvancedAppearance", "Appearance root must be an Element.", true],
  ["RerozoraPersonaAdvancedPersonality", "Personality root must be an Element", true],
  ["RerozoraPersonaAdvancedLife", "Expected a mount element", true],
  ["RerozoraPersonaAdvancedRPSkills", "Expected a mount element", true],
  ["RerozoraPersonaAdvancedLore", "Expected a mount element", true],
  ["RerozoraPersonaAdvancedProgress", "Expected an Element mount root.", true],
] as const)("%s keeps the contract of all steps", (name, refusal, emptiesRoot) => {
  // The steps take different options, so the table needs one common shape to call them by.
  const { mount } = step(name) as { mount(root: unknown): { destroy(): void } };
  // An error object compares the whole message, where a string would accept a part of it.
  expect(() => mount("text")).toThrow(new TypeError(refusal));
  const root = place();
  const first = mount(root);
  const second = mount(root);
  // The second mount has taken over the root by now, so the end of the first must not clear it.
  first.destroy();
  expect(root.childElementCount).toBeGreaterThan(0);
  second.destroy();
  // A second destroy has to pass without an error.
  second.destroy();
  expect(root.childElementCount === 0).toBe(emptiesRoot);
});

describe("the simple steps", () => {
  it("a press counts once, even when the choice was drawn twice", () => {
    const root = place();
    const chosen: string[] = [];
    const options = { onSelect: (mode: string) => chosen.push(mode) };
    step("RerozoraPersonaSelection").mount(root, options);
    const screen = step("RerozoraPersonaSelection").mount(root, options);
    // Pressing the title inside the option has to count as pressing the option. If the listeners
    // of the first mount were still alive, "simple" would arrive twice.
    partOf(root, ".spcs-option--simple .spcs-option-title").click();
    screen.destroy();
    // The option is still in the page after destroy, but a press on it must no longer be reported.
    partOf(root, ".spcs-option--advanced").click();
    expect(chosen).toEqual(["simple"]);
  });

  it("Basic Info asks for what is missing, and takes tags from any keyboard", async () => {
    const root = place();
    const sent: unknown[] = [];
    step("RerozoraPersonaSimpleBasic").mount(root, { onNext: (data) => sent.push(data) });
    // This press is refused, so sent gets one entry from the two presses.
    button(root, "Next").click();
    expect(document.activeElement?.id).toBe("spbi-name");
    expect(root.textContent).toContain("Please enter a name.");
    // Goes to whatever has the focus, so it relies on the refusal having moved it to the name.
    await userEvent.keyboard("Mira");
    expect(partOf(root, "#spbi-name-error").hidden).toBe(true);
    await userEvent.type(partOf(root, "#spbi-description"), "A keeper.");
    // A comma ends a tag just as Enter does. The three spaces become one, and "mage" is dropped
    // because "Mage" is already there.
    await userEvent.type(partOf(root, "#spbi-tag"), "old   friend,Mage{Enter}mage{Enter}");
    button(root, "Next").click();
    expect(sent).toMatchObject([
      { name: "Mira", shortDescription: "A keeper.", role: "", tags: ["old friend", "Mage"] },
    ]);
  });

  it("Basic Info shows eight tags and keeps all others", () => {
    const root = place();
    const initialData = { name: "Mira", tags: [..."abcdefghij"] };
    const basic = step("RerozoraPersonaSimpleBasic").mount(root, { initialData });
    expect(root.querySelectorAll("[data-tag]")).toHaveLength(8);
    // Ten tags are given and eight are shown. Removing b must leave nine, with i and j, which had
    // no place on the screen, among them.
    button(root, "Remove b tag").click();
    expect(basic.getData().tags).toEqual([..."acdefghij"]);
  });

  it("Appearance only takes ages of adults, and keeps an age in words that wasn't changed", async () => {
    const root = place();
    let passed = 0;
    // Looks the field up anew, as every mount in the loop draws the screen again.
    const age = () => partOf<HTMLInputElement>(root, "#spa-age");
    const mountWith = (given: string) =>
      step("RerozoraPersonaSimpleAppearance").mount(root, {
        initialData: { age: given },
        onNext: () => {
          passed += 1;
        },
      });
    // The numbers count how often onNext is called. Keys that look like whole numbers come first
    // in Object.entries, so the order is 17, 18, 99999 and then the others as written. "about 31"
    // passes as it was stored, while "1e3" is refused although Number would read it as 1000.
    for (const [given, isFit] of Object.entries({
      "": 1,
      18: 1,
      99999: 1,
      "about 31": 1,
      17: 0,
      "1e3": 0,
      "-20": 0,
      " 18": 0,
      "12 years": 0,
    })) {
      passed = 0;
      mountWith(given);
      button(root, "Next").click();
      // The given age is compared along with the count, so that a failure tells which case it was.
      expect([given, passed]).toEqual([given, isFit]);
    }
    // Holds because the last case, "12 years", is refused and the refusal moves the focus to the
    // age.
    expect(document.activeElement).toBe(age());
  });

  it("Personality can't be changed during a save, and says why the save failed", async () => {
    const root = place();
    // Replaced at once, since a promise runs its function while it is being made. The test can
    // then end the save when it likes.
    let refuse = (_: Error) => {};
    const answer = new Promise((_, fail) => {
      refuse = fail;
    });
    let backs = 0;
    const sent: unknown[] = [];
    step("RerozoraPersonaSimplePersonality").mount(root, {
      onCreate(data) {
        sent.push(data);
        return answer;
      },
      onBack: () => {
        backs += 1;
      },
    });
    const create = button(root, "Create Persona");
    // click() doesn't move the focus, and the step gives it back only to a button that had it.
    create.focus();
    create.click();
    button(root, "Back").click();
    button(root, "Kind").click();
    // During the save, neither Back nor the trait Kind may react.
    expect([create.disabled, backs, button(root, "Kind").ariaPressed]).toEqual([true, 0, "false"]);
    expect(sent).toMatchObject([{ personalityTraits: [], backstory: "" }]);
    refuse(new Error("Add a name before saving."));
    // The message is written before the button is enabled, and the focus returns right after, so
    // waiting for the button covers all three.
    await expect.poll(() => create.disabled).toBe(false);
    expect(partOf(root, "#spp-create-error").textContent).toBe("Add a name before saving.");
    expect(document.activeElement).toBe(create);
  });
});

describe("the advanced steps", () => {
  it("Life writes only what was edited, and the backstory to both of its places", async () => {
    const root = place();
    const family = ["Mother", "Brother"];
    const life = step("RerozoraPersonaAdvancedLife").mount(root, {
      initialData: { backstory: "Old.", profile: { relationships: { family } } },
    });
    // Before any edit, the data comes back as it was given, with no empty fields added.
    expect(life.getData()).toEqual({ backstory: "Old.", profile: { relationships: { family } } });
    await userEvent.fill(partOf(root, "#spal-life_history-background"), " New. ");
    // The typed text loses its outer spaces. The untouched relationships stay out of the patch.
    expect(life.getPatch()).toEqual({ backstory: "New.", profile: { life_history: { background: "New." } } });
    // The family has two names but counts as one.
    expect(partOf(root, '[data-count-for="relationships"]').textContent).toBe("1");
    // In this step, newer data replaces even a text that was edited here, unlike in Lore below.
    life.setData({ profile: { life_history: { background: "From elsewhere." } } });
    expect(partOf<HTMLTextAreaElement>(root, "#spal-life_history-background").value).toBe("From elsewhere.");
  });

  it("Lore keeps the member's own words when newer data arrives", async () => {
    const root = place();
    const lore = step("RerozoraPersonaAdvancedLore").mount(root);
    await userEvent.fill(partOf(root, "#splc-continuity-secrets"), "Mine.");
    lore.setData({ profile: { continuity: { secrets: "Theirs.", immutable_facts: "New." } } });
    // The edited field keeps its text, while the untouched one takes the new value.
    expect(lore.getData().profile).toEqual({ continuity: { secrets: "Mine.", immutable_facts: "New." } });
    // An array is an object to typeof, so it has to be refused on its own.
    expect(() => lore.setData([] as never)).toThrow("Expected a Persona draft object");
  });

  it("Personality keeps stored lists and traits until the member changes them", async () => {
    const root = place();
    const profile = { preferences: { likes: ["rain", "tea"] } };
    const personality = step("RerozoraPersonaAdvancedPersonality").mount(root, {
      initialData: { personalityTraits: ["kind"], profile },
    });
    // The list is shown as one text with commas, but getData still returns it as a list.
    expect(partOf<HTMLTextAreaElement>(root, "#spat-preferences-likes").value).toBe("rain, tea");
    expect(personality.getData().profile).toEqual(profile);
    // The stored "kind" marks the choice "Kind" and yet keeps its own spelling in the result
    // below.
    expect(button(root, "Kind").ariaPressed).toBe("true");
    button(root, "Add Custom Trait").click();
    await userEvent.keyboard("  brave   heart {Enter}");
    button(root, "Add Custom Trait").click();
    // Typed without Enter, and still among the traits once validate has run.
    await userEvent.keyboard("Patient");
    expect(personality.validate()).toBe(true);
    expect(personality.getSelectedTraits()).toEqual(["kind", "brave heart", "Patient"]);
  });

  it("Identity refuses minors, and moves the focus to what is missing", async () => {
    const root = place();
    const identity = step("RerozoraPersonaAdvancedIdentity").mount(root, { initialData: { age: "31" } });
    expect(identity.getData()).toMatchObject({ name: "", age_text: "31", profile: { identity: { birthday: "" } } });
    // The empty name and birthday in the data are no edits, so the patch stays empty.
    expect(identity.getPatch()).toEqual({});
    await userEvent.fill(partOf(root, "#sai-age"), "12");
    expect(identity.validate()).toBe(false);
    // Name and age are both at fault, and the focus goes to the name.
    expect(document.activeElement?.id).toBe("sai-name");
    expect(root.textContent).toContain("Persona must be at least 18.");
    identity.setData({ name: "Mira" });
    // The new name arrives, but the refused age stays as typed.
    expect(identity.getFields()).toMatchObject({ name: "Mira", age: "12" });
  });

  it("Appearance has one picture, which can be removed", async () => {
    const root = place();
    const told: boolean[] = [];
    const looks = step("RerozoraPersonaAdvancedAppearance").mount(root, {
      initialData: { image_url: "https://a.example/x.png", appearance: "x".repeat(1500) },
      onChange: (_, { imagePending }) => told.push(imagePending === true),
    });
    expect(partOf(root, "#spaa-summary-count").textContent).toBe("1,500/2,000");
    const chooser = partOf<HTMLInputElement>(root, "#spaa-file");
    await userEvent.upload(chooser, new File(["x"], "x.gif", { type: "image/gif" }));
    expect(root.textContent).toContain("Please choose a JPG, PNG or WebP image.");
    // The type is accepted here, so the fault shows only after the file has been read, which takes
    // time.
    await userEvent.upload(chooser, new File(["no picture"], "x.png", { type: "image/png" }));
    await expect.poll(() => partOf(root, "#spaa-file-error").textContent).toBe("This image could not be read.");
    await userEvent.upload(chooser, await png());
    await expect.poll(() => looks.getImageFile()?.name).toBe("a.png");
    // A chosen file waits beside the stored address and doesn't replace it.
    expect(looks.getData().image_url).toBe("https://a.example/x.png");
    button(root, "Remove image").click();
    // Removing clears both the file and the address. The two refused files caused no call of
    // onChange, so told holds one entry for the good picture and one for its removal.
    expect([looks.getImageFile(), looks.getData().image_url, told]).toEqual([null, "", [true, false]]);
  });

  it("the progress bar refuses steps that don't exist", () => {
    const bar = step("RerozoraPersonaAdvancedProgress").mount(place(), { step: 3 });
    expect(() => bar.setStep(7)).toThrow(new RangeError("step must be 1–6"));
    // Read from left to right, so 3 shows that the refused 7 changed nothing. The text "6" is
    // accepted and comes back as a number.
    expect([bar.getStep(), bar.setStep("6")]).toEqual([3, 6]);
    bar.destroy();
    expect(() => bar.setStep(1)).toThrow("Advanced progress component is destroyed.");
  });
});
