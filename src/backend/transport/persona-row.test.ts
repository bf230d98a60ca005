/*
 * Checks that a persona survives the trip through `personaRow` and back through `mapPersona`, with
 * its short description in the row's `notes` and the member's own notes kept in `profile`.
 */
import { expect, test } from "vitest";
import { mapPersona, personaRow } from "./persona-row";

test("a persona comes back from the service as it was sent, and the service knows its short description", () => {
  const persona = { name: "Mira", description: "A keeper.", mode: "advanced", fields: { notes: "Afraid of water." } };
  const row = personaRow(persona, "https://pictures.example/mira.png");
  expect(row.notes).toBe("A keeper.");
  expect(mapPersona({ id: "p", ...row })).toMatchObject({
    ...persona,
    id: "p",
    image: "https://pictures.example/mira.png",
  });
});
