/*
 * Sends each form in a table while its backend call is held back, and tries to type more in the
 * meantime. Text typed then would be lost when the form closes, so the field must not take it. All
 * forms run one after another for the same signed-in member, and each entry first creates the data
 * that its own page needs.
 */
import type { Page } from "@playwright/test";
import type { TestMember } from "../local-backend/testing";
import { expect, type Fixtures, test } from "./fixtures";

type Backend = Fixtures["backend"];

interface Form {
  /** Prepares what the form needs, and returns its address. */
  address(backend: Backend, member: TestMember): Promise<string>;
  /** What the member does before writing the text. */
  before?(page: Page): Promise<void>;
  text: string;
  button: string;
  /**
   * The backend call that sending makes, written as `hold` expects it. It must be the call of this
   * very button, or the test waits for a request that never arrives.
   */
  call: string;
}

const SUPPORT = "functions/zeduzururizi-support";

const FORMS: Record<string, Form> = {
  "a new ticket": {
    address: async () => "/support.html?view=contact",
    before: (page) => page.getByLabel("Subject").fill("A chapter is missing"),
    text: "How can we help?",
    button: "Send ticket",
    call: `${SUPPORT}/create`,
  },
  "a reply to a ticket": {
    async address(backend, member) {
      const ticket = { subject: "A chapter", category: "Technical issue", body: "It was here.", severity: "normal" };
      const answer = await backend.edge<{ case: { id: string } }>(member, "zeduzururizi-support", "create", ticket);
      return `/support.html?view=ticket&id=${answer.case.id}`;
    },
    text: "Reply",
    button: "Send reply",
    call: `${SUPPORT}/reply`,
  },
  "an appeal": {
    // The appeal form needs something to appeal against, so a first strike is put straight into
    // the database.
    async address(backend, { id }) {
      const strike =
        "insert into safety_strikes (user_id, strike_number, category) values ($1, 1, 'hate_or_harassment')";
      await backend.sql(strike, [id]);
      return "/account-safety.html";
    },
    text: "Why are you appealing this decision?",
    button: "Submit appeal",
    call: "rpc/zeduzururizi_submit_hard_safety_appeal",
  },
  "the account’s profile": {
    address: async () => "/profile.html?edit=1",
    text: "Bio",
    button: "Save changes",
    call: "functions/zeduzururizi-account-sync/update_profile",
  },
  "the public profile": {
    address: async () => "/social.html?view=edit-profile",
    text: "Display name",
    button: "Save profile",
    call: "functions/zeduzururizi-account-sync/update_profile",
  },
  "a group’s name": {
    async address(backend, member) {
      const ben = await backend.newMember();
      const group = { p_title: "Night readers", p_invitees: [ben.id] };
      return `/social.html?view=group-info&id=${await backend.rpc<string>(member, "sc_social_create_group", group)}`;
    },
    // The name's field is looked for only after this step, which opens it.
    before: (page) => page.getByRole("button", { name: "Rename" }).click(),
    text: "Group name",
    button: "Save",
    call: "rpc/sc_social_rename_group",
  },
};

test("a form that closes after sending takes no more text while it is being sent", async ({
  page,
  backend,
  member,
}) => {
  test.slow();
  for (const [name, { address, before, text, button, call }] of Object.entries(FORMS)) {
    await test.step(name, async () => {
      await page.goto(await address(backend, member));
      await before?.(page);
      const field = page.getByLabel(text, { exact: true });
      await field.fill("All that I wanted to say.");
      // Set up before the click, or the answer could come before anything holds it back.
      const held = await backend.hold({ call, member: member.email });
      await page.getByRole("button", { name: button, exact: true }).click();
      await held.arrived();
      // Plain key presses go to whatever has the focus. `fill` would instead wait for the field to
      // become editable and time out on a locked one.
      await field.focus();
      await page.keyboard.press("End");
      await page.keyboard.type(" And more.");
      // A soft check records the failure and lets the remaining forms run.
      await expect.soft(field, name).toHaveValue("All that I wanted to say.");
      await held.release();
      // After the answer, the reply field must be there and usable again for the next reply. The
      // other forms have closed, so no enabled field with that label may be left.
      await expect(field.and(page.locator(":enabled"))).toHaveCount(name === "a reply to a ticket" ? 1 : 0);
    });
  }
});
