import { expect, it } from "vitest";
import { SocialError } from "../contracts";
import { createSocialData } from "../data";
import { addPeople } from "./add-people";
import { aConversation } from "./sample-conversation";

const person = (id: string) => ({ id, handle: id, displayName: id, avatarUrl: null, isCreator: false });
const press = (name: string) =>
  [...document.querySelectorAll<HTMLElement>("dialog button")].find(({ textContent }) => textContent === name)?.click();

it("a person who can't be invited is named, and the others are still invited", async () => {
  const data = createSocialData();
  const invited: string[] = [];
  data.use({
    name: "preview",
    label: "",
    impl: {
      // Answers with the same three people whatever is typed, so the "e" below merely sets off the
      // search.
      searchPeople: async () => ({ items: ["cleo", "dan", "eve"].map(person), nextCursor: null }),
      async addMembers(_group, [member = ""]) {
        if (member === "dan") throw new SocialError("VALIDATION", "Cannot invite participant");
        invited.push(member);
        return true;
      },
    },
  });
  Object.assign(window, { RerozoraSocialData: data });
  // Not awaited yet: the promise stays open until the sheet is answered by the press further down.
  const answer = addPeople(aConversation({ kind: "group" }), "ana");
  const search = document.querySelector("[type=search]") as HTMLInputElement;
  search.value = "e";
  search.dispatchEvent(new Event("input", { bubbles: true }));
  await expect.poll(() => document.querySelectorAll("[type=checkbox]")).toHaveLength(3);
  for (const each of ["cleo", "dan", "eve"]) document.querySelector<HTMLElement>(`[value=${each}]`)?.click();
  press("Send invitations");
  expect(await answer).toBe(true);
  expect(invited).toEqual(["cleo", "eve"]);
  expect(document.querySelector(".toast-line")?.textContent).toContain("except to @dan");
});
