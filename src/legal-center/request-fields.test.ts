/*
 * Checks that the form for each kind of request, apart from "tickets", asks for exactly the
 * expected required fields.
 */
import { expect, test } from "vitest";
import { fieldsFor } from "./request-fields";
import { REQUEST_KINDS } from "./request-kinds";

/** The required fields of each kind of request. */
const ASKED: Record<string, string> = {
  support: "contact description",
  complaint: "contact category description",
  copyright: "contact name content reason work description confirmation",
  content: "contact content reason description",
  privacy: "contact description",
  export: "contact",
  deletion: "contact description confirmation",
  recovery: "contact",
  cancel: "contact purchase",
  refund: "contact purchase description",
  withdrawal: "contact name purchase description confirmation",
  billing: "contact purchase description",
  appeal: "contact decision description",
  accessibility: "contact platform screen description",
};

// "tickets" is left out because requestForm draws no form for it.
test.each([...REQUEST_KINDS.keys()].filter((kind) => kind !== "tickets"))(
  "a request about %s has the required fields",
  (kind) => {
    const required = fieldsFor(kind).filter(({ optional }) => !optional);
    // Joining the names also checks their order. A new kind without an entry in ASKED fails here,
    // since its names are compared with undefined.
    expect(required.map(({ name }) => name).join(" ")).toBe(ASKED[kind]);
  },
);
