/*
 * Changes the same scene texts in the model and in the stored state, then answers the resulting
 * questions through the dialog's buttons. The first conflict covers two texts and is answered once
 * each way. The second is changed again while its question is open, and is then closed unanswered.
 */
import { expect, test } from "vitest";
import { openTestApp } from "../app/test-app";
import { askAboutConflicts } from "./ask-about-conflicts";

const question = () => document.querySelector(".app-dialog");
const answer = (control: string) => question()?.querySelector<HTMLElement>(`[${control}]`)?.click();

test("after a conflict the member chooses which text to keep, one text after the other", async () => {
  const { app, stored, trouble } = await openTestApp({ scene: { location: "The mill", notes: "Rain at dusk." } });
  const { model } = app;
  askAboutConflicts(app);
  // The model calls the notes `sceneNotes` and the stored scene calls them `notes`, so the two
  // arguments name one text differently.
  const causeConflict = async (mine: object, theirs: object) => {
    trouble.set("get_rp_bundle", "before");
    await model.change((data) => Object.assign(data, mine));
    stored.state.scene = { ...stored.state.scene, ...theirs };
    await model.refresh();
  };
  await causeConflict(
    { location: "The old tower", sceneNotes: "Snow." },
    { location: "The new tower", notes: "Fog at dawn." },
  );
  await expect.poll(() => question()?.textContent).toContain("Fog at dawn.");
  expect(question()?.textContent).toContain("Snow.");
  answer('data-choice="theirs"');
  await expect.poll(() => question()?.textContent).toContain("The new tower");
  answer('data-choice="mine"');
  await expect.poll(question).toBeNull();
  await expect.poll(() => model.isSaved).toBe(true);
  expect([stored.state.scene, model.data.formDrafts]).toMatchObject([
    { location: "The old tower", notes: "Fog at dawn." },
    {},
  ]);

  // Closing the question without a choice keeps both texts.
  await causeConflict({ location: "The harbour" }, { location: "The old harbour" });
  await expect.poll(() => question()?.textContent).toContain("The old harbour");
  // A text that arrives while the question is open is shown before it can be replaced.
  stored.state.scene = { ...stored.state.scene, location: "The burnt harbour" };
  await model.refresh();
  // The dialog still shows the text from before the refresh. `ask` finds that the place no longer
  // holds it, so this click saves nothing and the question comes again.
  answer('data-choice="mine"');
  await expect.poll(() => question()?.textContent).toContain("The burnt harbour");
  // No button of this new dialog was clicked, so its choice is undefined and neither text is put
  // or dropped.
  question()?.dispatchEvent(new Event("close"));
  await expect.poll(question).toBeNull();
  expect(Object.values(model.data.formDrafts).flatMap(Object.values)).toEqual(["The harbour"]);
});
