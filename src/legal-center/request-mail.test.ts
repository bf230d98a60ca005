/*
 * Checks that a form's answers go into a mailto link without loss, and that text which is too long
 * or can't be encoded gives null.
 */
import { expect, test, vi } from "vitest";
import { mailLink, requestText } from "./request-mail";

vi.stubGlobal("location", { search: "?lang=pt" });

test("an email link contains the whole text, or there is no link", () => {
  const given = new FormData();
  for (const [name, value] of Object.entries({
    contact: "ana@rerozora.example",
    name: "Ana & João",
    purchase: " ",
    description: "Não quero.\nObrigada.",
    confirmation: "on",
  })) {
    given.set(name, value);
  }
  const text = requestText("withdrawal", given);
  // The blank purchase is trimmed to nothing, so its label is missing here too.
  expect(text).toBe(
    [
      "Email de contacto:\nana@rerozora.example",
      "Nome completo / Titular de direitos:\nAna & João",
      "Declaração: exerço a livre resolução do contrato identificado:\nNão quero.\nObrigada.",
      "Confirmo esta declaração de livre resolução.",
    ].join("\n\n"),
  );
  const link = new URL(mailLink("legal@rerozora.example", "Livre resolução", text) ?? "");
  expect(link.pathname).toBe("legal@rerozora.example");
  expect(link.searchParams.get("body")?.replaceAll("\r\n", "\n")).toBe(text);
  // Each "ç" becomes six characters, %C3%A7, so the body alone has 2400, over the limit of 1900.
  expect(mailLink("legal@rerozora.example", "Livre resolução", "ç".repeat(400))).toBeNull();
  expect(mailLink("legal@rerozora.example", "Livre resolução", "\ud83d")).toBeNull();
});
