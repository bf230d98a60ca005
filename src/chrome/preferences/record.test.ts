/*
 * Tests the way of a preferences record from storage to the look of the page, and back into
 * storage after a change. The first tests give `lookOf` a record and compare the attributes and
 * properties it returns. The later ones save through `storedPreferences` and `openPreferences`,
 * then read the store directly. Each test that needs a store makes its own, so their order doesn't
 * matter.
 */
import { expect, test } from "vitest";
import { memoryStore } from "../../kit/memory-store";
import { lookOf } from "./look";
import { DEFAULTS, openPreferences, PREFERENCES_KEY, storedPreferences } from "./record";

const PNG = "data:image/png;base64,iVBORw0KGgo=";
/**
 * Null when nothing is stored.
 */
const stored = (store: ReturnType<typeof memoryStore>) => JSON.parse(store.read(PREFERENCES_KEY) ?? "null");

test("a device without stored preferences gets the plum theme", () => {
  // The stored text isn't JSON, so this also shows that a damaged record counts as an empty one.
  const { attributes, properties } = lookOf(storedPreferences(memoryStore({ [PREFERENCES_KEY]: "[not json" })));
  expect(attributes).toEqual({
    "data-app-text": "normal",
    "data-app-contrast": "normal",
    "data-app-theme": "plum",
    "data-app-background": "default",
    "data-app-background-image": "on",
    "data-app-motion": "normal",
    "data-app-compact": "off",
    "data-accent-customized": "false",
    "data-background-art": "default",
    "data-header-art": "default",
    "data-bottom-art": "default",
  });
  expect(properties).toMatchObject({ "--app-accent": "#b38ad8", "--app-accent-light": "#e1c5fa" });
  expect(properties["--custom-header-image"]).toBeNull();
});

// "green" has no colours of its own and gets those of plum, yet counts as customized because it is
// neither empty nor "plum". `__proto__` must be just as unknown, which holds because the accents
// are in a Map: a plain object would find its prototype.
test.each([
  ["rose", "#a67fc4", "true"],
  ["plum", "#b38ad8", "false"],
  ["green", "#b38ad8", "true"],
  ["__proto__", "#b38ad8", "true"],
])("the accent %s", (accent, colour, customized) => {
  const { attributes, properties } = lookOf({ accent });
  expect([properties["--app-accent"], attributes["data-accent-customized"]]).toEqual([colour, customized]);
});

// The mode and the picture are judged apart: a web address keeps the mode "custom" but gives no
// picture. In the last case, the added text would close the `url("…")` and begin a second one, so
// the whole value has to be refused.
test.each([
  ["an older background picture", { background: "image", backgroundImageData: PNG }, "custom", `url("${PNG}")`],
  ["a removed picture", { backgroundImageMode: "removed" }, "removed", null],
  [
    "a web address",
    { backgroundImageMode: "custom", backgroundImageData: "https://example.org/a.png" },
    "custom",
    null,
  ],
  [
    "data that goes on after the picture",
    { backgroundImageMode: "custom", backgroundImageData: `${PNG}"), url("https://x` },
    "custom",
    null,
  ],
])("%s", (_, record, art, picture) => {
  const { attributes, properties } = lookOf(record);
  expect([attributes["data-background-art"], properties["--custom-background-image"]]).toEqual([art, picture]);
});

test("a setting that no longer exists is removed from the record, and the others stay", () => {
  const store = memoryStore({ [PREFERENCES_KEY]: '{"autoContinue":true,"theme":"dark"}' });
  expect(storedPreferences(store)).toEqual({ theme: "dark" });
  expect(stored(store)).toEqual({ theme: "dark" });
});

test("the first change is stored together with the defaults", () => {
  const store = memoryStore();
  const { record, save } = openPreferences(store);
  record.compact = true;
  expect(save()).toBe(true);
  expect(stored(store)).toEqual({ ...DEFAULTS, compact: true });
});

// At its first save, `other` still holds the theme "plum". That equals what it has read, so only
// `compact` counts as its change and "dark" survives. Its second save shows that this still works
// once it has taken over the stored values.
test("settings in two tabs keep each other's choices", () => {
  const store = memoryStore();
  const [one, other] = [openPreferences(store), openPreferences(store)];
  one.record.theme = "dark";
  one.save();
  other.record.compact = true;
  other.save();
  other.record.accent = "teal";
  other.save();
  expect(stored(store)).toMatchObject({ theme: "dark", compact: true, accent: "teal" });
});

test("a change that a full device has refused is stored with the next one", () => {
  // The filler leaves 100 of 600, and the defaults alone are longer than that as JSON. The refused
  // save must not count `compact` as known, or the next save would leave it out.
  const store = memoryStore({ filler: "x".repeat(500) }, 600);
  const { record, save } = openPreferences(store);
  record.compact = true;
  expect(save()).toBe(false);
  expect(store.read(PREFERENCES_KEY)).toBeNull();
  store.remove("filler");
  record.theme = "light";
  expect(save()).toBe(true);
  expect(stored(store)).toMatchObject({ compact: true, theme: "light" });
});
