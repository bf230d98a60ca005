/*
 * Offers the two ways to start a conversation: a private one with a single person, or a group.
 * Both use the shared people search and end by opening the conversation whose id the api returns.
 * A group is collected in memory first, and nothing is sent until "Create group" is pressed.
 */
import { withFieldsLocked } from "../../kit/busy";
import type { ProfileRow } from "../../social/transport/client";
import { conversation } from "./conversation";
import { inbox } from "./inbox";
import { peopleSearch, personLine } from "./people-search";
import { box, control, heading, type Stage, textField, topBar } from "./stage";

export async function newMessage(stage: Stage): Promise<void> {
  const { field, found } = peopleSearch(
    stage,
    "Search @username",
    () => true,
    (person) =>
      personLine(
        stage,
        person,
        person.display_name || `@${person.handle}`,
        control(stage, "Message", async () => stage.open(conversation(await stage.api.createDirect(person.user_id)))),
      ),
  );
  stage.place.replaceChildren(topBar(stage, "New message", { back: inbox }), field, found);
  // Comes after `replaceChildren`, since an element outside the document can't take the focus.
  field.focus();
}

export async function newGroup(stage: Stage): Promise<void> {
  // The single record of who is chosen, keyed by user id so that nobody is invited twice. Chips
  // and search results are both derived from it.
  const chosen = new Map<string, ProfileRow>();
  const name = textField(stage, "Group name");
  name.maxLength = 80;
  const chips = box("member-chips");
  const drawChips = () =>
    chips.replaceChildren(
      ...[...chosen.values()].map(({ user_id, handle }) =>
        control(stage, `@${handle} ×`, () => {
          chosen.delete(user_id);
          drawChips();
        }),
      ),
    );
  const { field, found } = peopleSearch(
    stage,
    "Find people by @username",
    ({ user_id }) => !chosen.has(user_id),
    (person) => {
      const add = control(stage, "Add", () => {
        chosen.set(person.user_id, person);
        drawChips();
        // `row` is declared below, but this runs only on a press, when it has its value.
        row.remove();
      });
      const row = personLine(stage, person, person.display_name || `@${person.handle}`, add);
      return row;
    },
  );
  const make = () => stage.api.createGroup(name.value, [...chosen.keys()]);
  const create = async () => stage.open(conversation(await withFieldsLocked(stage.place, make)));
  stage.place.replaceChildren(
    topBar(stage, "New group", { back: inbox }),
    name,
    heading("Invite participants"),
    field,
    chips,
    found,
    control(stage, "Create group", create, "primary"),
  );
}
