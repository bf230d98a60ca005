import { expect, test } from "vitest";
import { PERSONAS_KEY } from "../../device/personas";
import { recordOf } from "../../kit/read";
import { openTestApp } from "../app/test-app";

async function png(): Promise<Blob> {
  const canvas = new OffscreenCanvas(2, 2);
  canvas.getContext("2d")?.fillRect(0, 0, 1, 1);
  return canvas.convertToBlob({ type: "image/png" });
}

type Opened = Awaited<ReturnType<typeof openTestApp>>;

function chooseFile({ find }: Opened, input: string, file: File): void {
  const files = new DataTransfer();
  files.items.add(file);
  const chooser = find<HTMLInputElement>(`#${input}`);
  chooser.files = files.files;
  chooser.dispatchEvent(new Event("change", { bubbles: true }));
}

test("a portrait is only replaced by a picture that can be read and saved", async () => {
  const opened = await openTestApp({
    scene: { portraits: { p1: "https://pictures.example/old.png" } },
    world_bible: { characters: [{ id: "library:7", name: "Finch" }] },
  });
  const { app, press, said, stored, trouble, refuse, calls, isAsking } = opened;
  const portraits = () => recordOf(recordOf(stored.state.scene).portraits);
  app.navigate("pictures");
  press("pick-image:p1");
  const refusals: [file: File, sentence: string][] = [
    [new File(["GIF89a"], "a.gif", { type: "image/gif" }), "Choose a PNG, JPEG or WebP under 2 MB."],
    [new File([new Uint8Array(2_097_153)], "a.png", { type: "image/png" }), "Choose a PNG, JPEG or WebP under 2 MB."],
    [new File(["no picture"], "a.png", { type: "image/png" }), "This file could not be decoded as an image."],
  ];
  for (const [file, sentence] of refusals) {
    chooseFile(opened, "picture-upload", file);
    await expect.poll(said).toBe(sentence);
  }
  expect(calls).toEqual([]);

  const file = new File([await png()], "a.png", { type: "image/png" });
  trouble.set("upload", "before");
  refuse("save_state");
  for (const sentence of ["No connection.", "Not now."]) {
    chooseFile(opened, "picture-upload", file);
    await expect.poll(said).toBe(sentence);
    await expect.poll(() => opened.find("fieldset.action-list").ariaBusy).toBeNull();
    expect(app.model.data.portraits).toEqual({ p1: "https://pictures.example/old.png" });
    opened.find("#toast").textContent = "";
  }
  chooseFile(opened, "picture-upload", file);
  await expect.poll(said).toBe("RP image saved; master portraits unchanged.");
  expect([portraits().p1, isAsking()]).toEqual(["https://pictures.example/uploaded.png", false]);

  press("pick-image:library:7");
  press("image-existing");
  await expect.poll(() => portraits()["library:7"]).toBe("assets/chat-background.webp");
});

test("a picture and a persona that can't be saved yet stay chosen, and are saved later", async () => {
  localStorage.setItem(PERSONAS_KEY, JSON.stringify({ personas: [{ id: "p2", name: "Ysolde" }] }));
  const { app, press, said, stored, trouble } = await openTestApp();
  app.navigate("pictures");
  trouble.set("save_state", "before");
  press("pick-image:scene");
  press("image-existing");
  await expect.poll(said).toBe(app.model.texts.later);
  app.navigate("persona");
  trouble.set("update_rp", "after");
  press("play-as:p2");
  await expect.poll(said).toBe(app.model.texts.later);
  app.navigate("ref/refresh");
  press("refresh-rp");
  await expect.poll(said).toBe(app.model.texts.reloaded);
  expect([app.model.data.persona.name, app.model.data.art]).toEqual(["Ysolde", "assets/chat-background.webp"]);
  await app.model.save();
  expect(stored.conversation).toMatchObject({ persona_id: "p2", persona_name: "Ysolde" });
  expect(stored.state.scene).toMatchObject({ image_url: "assets/chat-background.webp" });
});

test("messages keep their speaker after the member has changed to another persona", async () => {
  localStorage.setItem(PERSONAS_KEY, JSON.stringify({ personas: [{ id: "p2", name: "Ysolde" }] }));
  const said = ["You", "Ysolde", null].map((speaker_name, at) => ({
    id: `${at}`,
    role: "user",
    content: "Hm.",
    speaker_name,
  }));
  const { app, press, root, stored } = await openTestApp(
    { scene: { portraits: { p1: "https://pictures.example/1.png" } } },
    said,
  );
  const speakers = () => [...root.querySelectorAll(".user-bubble .bubble-top")].map(({ textContent }) => textContent);
  app.navigate("persona");
  press("play-as:p2");
  await expect.poll(() => stored.conversation.persona_name).toBe("Ysolde");
  await app.model.refresh();
  app.navigate("chat");
  expect(speakers()).toEqual(["You", "Ysolde", "Ysolde"]);
  expect(root.querySelector(".user-row img")?.getAttribute("src")).toBe("https://pictures.example/1.png");
});

test("a picture's address must be https and without a password, also for generated artwork", async () => {
  const { app, press, answer, said, stored, find } = await openTestApp();
  app.navigate("pictures");
  press("pick-image:scene");
  press("image-url");
  for (const url of ["http://pictures.example/a.png", "https://me:secret@pictures.example/a.png"]) {
    find("#toast").textContent = "";
    answer({ url });
    await expect.poll(said).toBe("Use an HTTPS image URL without account credentials.");
    await expect.poll(() => find("#dialog-form").dataset.saving).toBeUndefined();
  }
  answer({ url: "https://pictures.example/a b.png" });
  await expect.poll(() => recordOf(stored.state.scene).image_url).toBe("https://pictures.example/a%20b.png");

  await expect.poll(() => app.state.dialog).toBeNull();
  press("pick-image:scene");
  press("image-generate");
  answer({ prompt: "A mill in the rain" });
  await expect.poll(said).toBe("The image service did not confirm saved artwork.");
});

test("a slow task doesn't close a dialog that the member has opened since", async () => {
  const { app, press, find, stored, isAsking } = await openTestApp();
  app.navigate("pictures");
  press("pick-image:scene");
  press("image-existing");
  app.navigate("date");
  press("add-key-event");
  find<HTMLInputElement>("#field-title").value = "Arrival";
  await expect.poll(() => recordOf(stored.state.scene).image_url).toBe("assets/chat-background.webp");
  await new Promise((done) => setTimeout(done, 20));
  expect([isAsking(), find<HTMLInputElement>("#field-title").value]).toEqual([true, "Arrival"]);
});

test("a reset asks first, and only resets what it names", async () => {
  const settings = {
    narration_preferences: { pov: "Mixed POV" },
    generation_preferences: { creativity: "Wild", temperature: "2" },
  };
  const { app, press, answer, said, stored } = await openTestApp({ scene: { ...settings, background_mode: "Subtle" } });
  app.navigate("ai");
  press("reset-generation");
  expect(app.model.data.settings.creativity).toBe("Wild");
  answer();
  await expect.poll(said).toBe("Settings reset; story preserved.");
  expect(stored.state.scene).toMatchObject({
    narration_preferences: { pov: "Mixed POV" },
    generation_preferences: { creativity: "Balanced", temperature: "0.7" },
    background_mode: "Subtle",
  });
  app.navigate("ref/reset");
  press("reset-rp");
  answer();
  await expect
    .poll(() => stored.state.scene)
    .toMatchObject({
      narration_preferences: { pov: "My POV" },
      background_mode: "Off",
    });
});

test("a perspective is saved as soon as it is chosen, and changes back if that is refused", async () => {
  const { app, find, said, stored, refuse } = await openTestApp();
  app.navigate("ref/perspective");
  const chosen = () => find<HTMLInputElement>("input:checked").value;
  refuse("save_state");
  find('[value="Mixed POV"]').click();
  await expect.poll(said).toBe("Not now.");
  expect(chosen()).toBe("My POV");
  find('[value="Mixed POV"]').click();
  await expect.poll(() => stored.state.scene).toMatchObject({ narration_preferences: { pov: "Mixed POV" } });
  expect(chosen()).toBe("Mixed POV");
});

test("a protected archived memory must be unlocked first; a deleted automatic one doesn't come back", async () => {
  const { app, press, answer, stored, titles, said } = await openTestApp();
  const locked = { original_context: { lockedFields: ["title"] } };
  stored.memories.push(
    { id: "a", title: "Found", key: "k", sourceVariantId: "v", current_relevance: "archived" },
    { id: "m", title: "Written", authorship: "manual", current_relevance: "archived", ...locked },
  );
  await app.model.refresh();
  app.navigate("memories/archived");
  press("memory-menu:m");
  press("delete-memory:m");
  await expect.poll(said).toBe("Unlock protected fields before deleting this entry.");
  press("edit-memory:m");
  answer({ title: "Lost", text: "Gone." });
  await expect.poll(said).toBe("Unlock title before changing it.");
  press("close-dialog");
  press("memory-menu:m");
  press("unlock-memory:m");
  for (const id of ["a", "m"]) {
    press(`memory-menu:${id}`);
    press(`delete-memory:${id}`);
    answer();
    await expect.poll(() => app.model.data.memories.some((memory) => memory.id === id)).toBe(false);
  }
  await expect.poll(titles).toEqual([]);
  expect(app.model.data.suppressed).toEqual(["memories:v:k"]);
});
