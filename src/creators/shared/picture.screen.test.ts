/*
 * Checks when a picture keeps its own format, how it is scaled otherwise, and that text isn't
 * taken for a picture.
 */
import { expect, it } from "vitest";
import { isPicture, pictureData } from "./picture";

/**
 * The bytes are PNG whatever `type` says; the label "image/gif" is what sends a file to be scaled
 * down.
 */
const picture = async (width: number, height: number, type = "image/png"): Promise<File> => {
  const canvas = Object.assign(document.createElement("canvas"), { width, height });
  const blob = await new Promise<Blob | null>((done) => canvas.toBlob(done));
  return new File([blob ?? ""], "a.png", { type });
};

const sizeOf = async (address: string): Promise<[number, number]> => {
  const image = new Image();
  image.src = address;
  await image.decode();
  return [image.naturalWidth, image.naturalHeight];
};

it("a picture stays as it was chosen if the service takes it, and is scaled down otherwise", async () => {
  const room = { longest: 500, quality: 0.8 };
  expect(await pictureData(await picture(1000, 500), room)).toMatch(/^data:image\/png/);
  const fitted = await pictureData(await picture(1000, 500, "image/gif"), room);
  expect([fitted.slice(0, 15), await sizeOf(fitted)]).toEqual(["data:image/jpeg", [500, 250]]);
  // The scale is 500 / 2000 = 0.25, and the short side of 0.25 rounds to 0, so it is lifted to 1.
  expect(await sizeOf(await pictureData(await picture(2000, 1, "image/gif"), room))).toEqual([500, 1]);
  expect(await sizeOf(await pictureData(await picture(30, 20, "image/gif"), room))).toEqual([30, 20]);
  expect([await isPicture(await picture(3, 2)), await isPicture(new Blob(["text"]))]).toEqual([true, false]);
});
