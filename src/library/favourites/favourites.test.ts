/*
 * Tests how stars, notes, tags and card records are stored, and which favourites the page lists.
 * The storage tests hand a memoryStore to the functions in place of the member's own store, and
 * also write to it directly to play the part of another tab. The last test is a table, in which
 * each row changes part of a default view and names the expected titles in order.
 */
import { expect, it } from "vitest";
import { memoryStore } from "../../kit/memory-store";
import {
  changeDetails,
  favouriteDetails,
  favouriteKey,
  favouriteKeys,
  setFavourite,
  withoutTag,
  withTag,
} from "./favourites";
import { type FavouritesView, favouritesToShow } from "./favourites-to-show";
import { describeCard, followRenamed, keepStarredCard, starredCards } from "./starred-cards";

it("applies a change to the list as another tab has left it", () => {
  const device = memoryStore({ "rerozora-favorites": '["rp:one","rp:one",7]' });
  setFavourite("scenario:two", true, device);
  // From here the list is the one that the other tab has left. Starring "scenario:two" again finds
  // it there and adds nothing, and removing "rp:one" must not lose "character:three".
  device.write("rerozora-favorites", '["rp:one","scenario:two","character:three"]');
  setFavourite("scenario:two", true, device);
  setFavourite("rp:one", false, device);
  expect(favouriteKeys(device)).toEqual(["scenario:two", "character:three"]);
  device.write("rerozora-favorites", "broken");
  expect(favouriteKeys(device)).toEqual([]);
});

it("changes the note and tags of one favourite only, and says if there is no room", () => {
  const device = memoryStore(
    { "rerozora-favorite-details": '{"rp:one":{"note":"mine","tags":["Cosy"],"later":1}}' },
    400,
  );
  // " cosy " is trimmed and matches "Cosy", so nothing is added. "Rain " is stored as "Rain", and
  // without "Cosy" it is the only tag left.
  changeDetails("rp:one", withTag(" cosy "), device);
  changeDetails("rp:one", withTag("Rain "), device);
  changeDetails("rp:one", withoutTag("Cosy"), device);
  changeDetails("rp:two", (details) => ({ ...details, note: "other" }), device);
  expect(favouriteDetails(device)("rp:one")).toEqual({ note: "mine", tags: ["Rain"] });
  // FavouriteDetails has no `later`. It survives because changeDetails spreads the stored record
  // before it applies the change.
  expect(device.read("rerozora-favorite-details")).toContain('"later":1');
  // The note alone takes up the 400 that the store was given, so with the JSON around it there is
  // no room. The former note must then still be there.
  expect(changeDetails("rp:one", (details) => ({ ...details, note: "x".repeat(400) }), device)).toBeNull();
  expect(favouriteDetails(device)("rp:one").note).toBe("mine");
});

it("keeps the star, note and tags of a story that was renamed", () => {
  const device = memoryStore({ "rerozora-favorite-details": '{"rp:storm":{"note":"mine"}}' });
  const cardOf = (id: string, title: string) => {
    // An empty object will do, as the card serves only as a key in a WeakMap.
    const card = Object.create(null) as Element;
    describeCard(card, { id, title, subtitle: "", description: "", tags: [], image: "" });
    return card;
  };
  setFavourite("rp:storm", true, device);
  setFavourite("rp:bridge", true, device);
  keepStarredCard("rp:storm", cardOf("1", "Storm"), device);
  // The first card has the id of the starred "Storm" under a new name, so the star follows it. No
  // starred card has the id "2", so the second one gets no star.
  const shown = [["rp:calm", cardOf("1", "Calm")] as const, ["rp:other", cardOf("2", "Other")] as const];
  followRenamed(shown, device);
  expect(favouriteKeys(device)).toEqual(["rp:calm", "rp:bridge"]);
  expect(favouriteDetails(device)("rp:calm").note).toBe("mine");
  expect(starredCards(device).get("rp:calm")?.title).toBe("Calm");
});

/**
 * The key has the title in small letters, so "Ada" becomes "character:ada", the form that the
 * test's `detailsOf` compares with.
 */
const item = (kind: "character" | "rp" | "scenario", title: string, ...tags: string[]) => ({
  key: favouriteKey(kind, title),
  kind,
  title,
  description: "",
  tags,
  portrait: 0,
  url: "",
});

it.each<[Partial<FavouritesView>, string]>([
  [{}, "Wren, Ada"],
  [{ byName: true }, "Ada, Wren"],
  [{ kind: "rp" }, "storm, Bridge"],
  [{ search: "CLEVER" }, "Ada"],
  [{ withNotes: true }, "Ada"],
  [{ kind: "rp", withTags: true }, "storm"],
])("%j lists %s", (view, shown) => {
  const items = [
    item("character", "Ada", "Clever"),
    item("rp", "Bridge"),
    item("character", "Wren"),
    item("scenario", "storm"),
  ];
  // The note of the others is a space, which shows that a blank note doesn't pass the filter for
  // notes.
  const detailsOf = (key: string) => ({
    note: key === "character:ada" ? "hers" : " ",
    tags: key === "scenario:storm" ? ["rain"] : [],
  });
  const all = { kind: "character", search: "", byName: false, withNotes: false, withTags: false };
  expect(
    favouritesToShow(items, detailsOf, { ...all, ...view })
      .map(({ title }) => title)
      .join(", "),
  ).toBe(shown);
});
