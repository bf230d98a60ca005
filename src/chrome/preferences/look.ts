import { cssPicture, isPictureData } from "../../kit/address";
import { textOf } from "../../kit/read";
import { PICTURE_AREAS, type PictureArea, type PreferencesRecord } from "./record";

/** The preferences as attributes and properties of the root element, where the style sheets read them. */
export interface Look {
  attributes: Record<string, string>;
  /** Null removes the property. */
  properties: Record<string, string | null>;
}

/** The darker and the lighter colour of each accent. */
const PLUM = ["#b38ad8", "#e1c5fa"] as const;
const ACCENTS = new Map<string, readonly [string, string]>([
  ["plum", PLUM],
  ["violet", ["#9162bf", "#d5b7ef"]],
  ["lavender", ["#ad8ce9", "#d6c0fa"]],
  ["blue", ["#7194ed", "#c2d2ff"]],
  ["teal", ["#66b7b2", "#b9e8df"]],
  ["pink", ["#c49ae0", "#e8d1f7"]],
  ["rose", ["#a67fc4", "#dcc6ec"]],
]);

/** The icons are painted in plum. For these accents, their hue is turned by this angle. */
const TURNS = new Map([
  ["blue", "-40deg"],
  ["teal", "-95deg"],
]);

export function lookOf(record: PreferencesRecord): Look {
  const accent = textOf(record.accent);
  const [deep, light] = ACCENTS.get(accent) ?? PLUM;
  return {
    attributes: {
      "data-app-text": textOf(record.textSize) || "normal",
      "data-app-contrast": record.highContrast === true ? "high" : "normal",
      "data-app-theme": textOf(record.theme) || "plum",
      "data-app-background": textOf(record.background) || "default",
      "data-app-background-image": record.backgroundImage === false ? "off" : "on",
      "data-app-motion": record.reduceMotion === true ? "reduced" : "normal",
      "data-app-compact": record.compact === true ? "on" : "off",
      "data-accent-customized": String(accent !== "" && accent !== "plum"),
      ...Object.fromEntries(PICTURE_AREAS.map((area) => [`data-${area}-art`, artOf(record, area)])),
    },
    properties: {
      "--app-accent": deep,
      "--app-accent-light": light,
      "--app-accent-ink": "#170c22",
      "--icon-turn": TURNS.get(accent) ?? null,
      ...Object.fromEntries(PICTURE_AREAS.map((area) => [`--custom-${area}-image`, pictureOf(record, area)])),
    },
  };
}

/** Older records have a background picture, but no mode that says so. */
function artOf(record: PreferencesRecord, area: PictureArea): string {
  const isOlder = area === "background" && record.background === "image" && Boolean(record.backgroundImageData);
  return textOf(record[`${area}ImageMode`]) || (isOlder ? "custom" : "default");
}

/** Only a picture that is stored on the device counts, never an address elsewhere. */
function pictureOf(record: PreferencesRecord, area: PictureArea): string | null {
  const data = record[`${area}ImageData`];
  return isPictureData(data) ? cssPicture(data) : null;
}
