import { accountStore } from "../backend/account-store";
import type { ContentItem } from "../backend/transport/records";
import { type Fields, isRecord, recordOf, recordsOf, textOf, textsOf, wordOf } from "../kit/read";
import { changeJson, readJson, type Store } from "../kit/storage";

/** A character that the member can cast, as this device's character library has it. */
export interface LibraryCharacter {
  /** Samples have whole numbers, characters saved to the account the service's ids. */
  id: string | number;
  name: string;
  role: string;
  tags: readonly string[];
  description: string;
  /** An https address, or empty while a sample portrait stands in. */
  image: string;
  ownedByUser: boolean;
  /** The number of somebody who was made on this device and saved later. Scenarios may still name them by it. */
  formerId?: number;
}

export const CHARACTER_LIBRARY_KEY = "rerozora-draft";

export const libraryCharacters = (): readonly LibraryCharacter[] =>
  readJson(accountStore, CHARACTER_LIBRARY_KEY, charactersIn);

/** The samples stand in until the member has a library of their own. */
export const charactersIn = (library: unknown): readonly LibraryCharacter[] =>
  isRecord(library) && Array.isArray(library.characters)
    ? recordsOf(library.characters).map((row) => ({
        id: typeof row.id === "number" ? row.id : textOf(row.id),
        name: wordOf(row.name),
        role: wordOf(row.role),
        tags: textsOf(row.tags),
        description: textOf(row.description),
        image: textOf(row.image),
        ownedByUser: row.ownedByUser === true,
        ...(typeof row.formerId === "number" && { formerId: row.formerId }),
      }))
    : SAMPLE_CHARACTERS;

/** The rows of the library for whoever looks somebody up by an id, be it their former one. */
export const underEachId = (rows: readonly Fields[]): Fields[] => [
  ...rows,
  ...rows.filter(({ formerId }) => formerId !== undefined).map((row) => ({ ...row, id: row.formerId })),
];

/** A published character joins those whom the member can cast. */
export function makeCastable(device: Store, item: ContentItem): void {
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

/** Only samples are drawn: everybody else shows the picture they have. */
export const samplePortrait = ({ id, ownedByUser }: Pick<LibraryCharacter, "id" | "ownedByUser">): number | null =>
  typeof id === "number" && !ownedByUser && id < SAMPLES.length ? id : null;

/** Each has the sample portrait of its number. */
export const SAMPLE_CHARACTERS: readonly LibraryCharacter[] = SAMPLES.map(([name, role, tags, description], id) => ({
  id,
  name,
  role,
  tags: tags.split(" "),
  description,
  image: "",
  ownedByUser: false,
}));
