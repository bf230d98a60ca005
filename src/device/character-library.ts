import { accountStore } from "../backend/account-store";
import type { ContentItem } from "../backend/transport/records";
import { type Fields, isRecord, looseTextOf, recordOf, recordsOf, textOf, textsOf } from "../kit/read";
import { changeJson, readJson, type Store } from "../kit/storage";

/** A character that the member can cast in a story, as this device's character library stores it. */
export interface LibraryCharacter {
  /** A whole number for a sample, the service's id for a character that is saved to the account. */
  id: string | number;
  name: string;
  role: string;
  tags: readonly string[];
  description: string;
  /** An https address, or empty if the character has a sample portrait. */
  image: string;
  ownedByUser: boolean;
  /**
   * The number that the character had on this device before it was saved to the account. Scenarios may still use it.
   */
  formerId?: number;
}

export const CHARACTER_LIBRARY_KEY = "rerozora-draft";

export const libraryCharacters = (): readonly LibraryCharacter[] =>
  readJson(accountStore, CHARACTER_LIBRARY_KEY, charactersIn);

/** Reads a stored library. Returns the samples until the member has a library of their own. */
export const charactersIn = (library: unknown): readonly LibraryCharacter[] =>
  isRecord(library) && Array.isArray(library.characters)
    ? recordsOf(library.characters).map((row) => ({
        id: typeof row.id === "number" ? row.id : textOf(row.id),
        name: looseTextOf(row.name),
        role: looseTextOf(row.role),
        tags: textsOf(row.tags),
        description: textOf(row.description),
        image: textOf(row.image),
        ownedByUser: row.ownedByUser === true,
        ...(typeof row.formerId === "number" && { formerId: row.formerId }),
      }))
    : SAMPLE_CHARACTERS;

/** The library's rows, with a second entry for each character that has a former id, so that both ids are found. */
export const withFormerIds = (rows: readonly Fields[]): Fields[] => [
  ...rows,
  ...rows.filter(({ formerId }) => formerId !== undefined).map((row) => ({ ...row, id: row.formerId })),
];

/** Adds a published character to those that the member can cast. */
export function addToCharacterLibrary(device: Store, item: ContentItem): void {
  const { id, title, tags, image } = item;
  const description = item.description || item.summary || "";
  const row = { id, name: title, role: "", tags, description, image, ownedByUser: false };
  changeJson(device, CHARACTER_LIBRARY_KEY, recordOf, (library) => {
    const characters = recordsOf(Array.isArray(library.characters) ? library.characters : SAMPLE_CHARACTERS);
    return characters.some((each) => each.id === id) ? library : { ...library, characters: [...characters, row] };
  });
}

const SAMPLES = [
  ["Osric", "Stoic Knight", "Protective Loyal Noble", "A knight who carries both light and darkness."],
  ["Ilvane", "Enigmatic Mage", "Mysterious Elegant Clever", "A mage who knows more than she lets on."],
  ["Leander", "Royal Heir", "Proud Passionate Noble", "A prince bound by duty, searching for freedom."],
  ["Maren", "Healer", "Kind Gentle Supportive", "A healer who believes in second chances."],
  ["Valerian", "Vampire Lord", "Intense Possessive Elegant", "An immortal who remembers everything."],
  ["Juniper", "Wanderer", "Free-spirited Witty Loyal", "A traveler with a hidden past and a sharper smile."],
  ["Sable", "Shade Dancer", "Mischievous Alluring Secretive", "A dancer weaving secrets into every shadow."],
  ["Imani", "Royal Scholar", "Intelligent Calm Observant", "A scholar seeking the truth behind the crown."],
  ["Rosalind", "Sea Captain", "Bold Charismatic Ruthless", "A captain chasing legends beyond the horizon."],
] as const;

/** The number of a sample's portrait. Null for all other characters, which only have pictures of their own. */
export const samplePortrait = ({ id, ownedByUser }: Pick<LibraryCharacter, "id" | "ownedByUser">): number | null =>
  typeof id === "number" && !ownedByUser && id < SAMPLES.length ? id : null;

/** Each sample has the portrait whose number is its id. */
export const SAMPLE_CHARACTERS: readonly LibraryCharacter[] = SAMPLES.map(([name, role, tags, description], id) => ({
  id,
  name,
  role,
  tags: tags.split(" "),
  description,
  image: "",
  ownedByUser: false,
}));
