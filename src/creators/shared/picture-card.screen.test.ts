/*
 * Drives one picture card in a real browser through refused files, a full device, a save, a
 * removal, a change of owner and an oversized photo. The steps share the card and the list of
 * stored values, so their order matters: each one starts from what the last left behind.
 */
import { afterEach, expect, it } from "vitest";
import { userEvent } from "vitest/browser";
import { mountCreatorPicture } from "./picture-card";

afterEach(() => document.body.replaceChildren());

const png = async (): Promise<File> => {
  const canvas = document.createElement("canvas");
  const blob = await new Promise<Blob | null>((done) => canvas.toBlob(done, "image/png"));
  return new File([blob ?? ""], "a.png", { type: "image/png" });
};

it("shows a picture only if its host could store it, and says what happened", async () => {
  const kept: string[] = [];
  const opened: string[] = [];
  // While this is set, both attempts of the card fail, the wide picture and the small one.
  let isFull = false;
  const card = mountCreatorPicture(document.body, {
    label: "Scenario cover",
    // Hands out one owner for each call, and undefined once the list is empty, which switches the
    // card's owner check off.
    draftId: () => opened.shift(),
    onChange: async (value) => {
      if (isFull) throw new Error("full");
      kept.push(value);
    },
  });
  const chooser = card.querySelector("input") as HTMLInputElement;
  const says = (text: string) => expect.poll(() => card.querySelector("[role=status]")?.textContent).toBe(text);

  await userEvent.upload(chooser, new File(["<svg/>"], "a.svg", { type: "image/svg+xml" }));
  await says("Choose a PNG, JPG or WebP under 2 MB.");
  await userEvent.upload(chooser, new File(["no picture"], "a.png", { type: "image/png" }));
  await says("This image could not be read.");
  isFull = true;
  await userEvent.upload(chooser, await png());
  await says("Could not save the picture. Check available device storage.");
  expect([kept, card.querySelector<HTMLImageElement>(".creator-picture-preview img")]).toEqual([[], null]);

  isFull = false;
  await userEvent.upload(chooser, await png());
  await says("Picture saved with this local draft.");
  expect(card.querySelector<HTMLImageElement>(".creator-picture-preview img")?.alt).toBe("Scenario cover preview");
  (card.querySelector('[data-picture="remove"]') as HTMLElement).click();
  await says("Picture removed.");
  expect(kept.at(-1)).toBe("");
  expect(card.textContent).toContain("No picture yet");

  // The member opens somebody else while the file is read.
  opened.push("Ann", "Bob");
  await userEvent.upload(chooser, await png());
  // The list is empty once the card has asked a second time and got "Bob" instead of "Ann". Only
  // then does an unchanged `kept` prove that the picture was dropped.
  await expect.poll(() => opened).toEqual([]);
  expect(kept.at(-1)).toBe("");

  // A photo from a phone is larger than the service accepts.
  const photo = new File([await png(), new Uint8Array(2_000_001)], "photo.png", { type: "image/png" });
  await userEvent.upload(chooser, photo);
  await says("Picture saved with this local draft.");
  expect(kept.at(-1)).toMatch(/^data:image\/jpeg/);
});
