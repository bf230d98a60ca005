import "./group-new.css";
import { isEnter } from "../../kit/enter-key";
import { html } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { redraw } from "../../kit/redraw";
import { allFit } from "../../kit/whole-texts";
import { socialLayer } from "../data";
import type { SocialView } from "../hub/view";
import { button } from "../kit/controls";
import { onPress } from "../kit/press";
import { fill } from "../kit/states";
import { toast } from "../kit/toast";
import type { ProfileSummary } from "../records";
import { detailsStep, type GroupToBe, groupPicture, peopleStep, reviewStep, type Step } from "./group-steps";
import { makeGroupAgain } from "./make-group";
import { pickPeople } from "./people-picker";

const MOST_INVITED = 15;

/** What was begun, and by whom: the browser's own Back leaves all three steps at once. */
const nothingBegun = (by: string) => ({
  by,
  chosen: new Map<string, ProfileSummary>(),
  name: "",
  /** The group may have been made already: an answer can be lost. */
  isTried: false,
});
let begun = nothingBegun("");

/** A group is made in three steps; what was chosen stays while the member goes to and fro between them. */
export const groupNew: SocialView = async (place, _params, hub) => {
  hub.setTitle("New group");
  const me = hub.session.userId;
  if (begun.by !== me) begun = nothingBegun(me);
  const group = begun;
  let picture: string | null = null;

  const toBe = (): GroupToBe => ({ ...group, picture });
  const screens: Record<Step, () => HTMLElement> = {
    People: () => choosePeople(me, group.chosen),
    Details: () => detailsStep(toBe()),
    Review: () => reviewStep(toBe()),
  };

  function show(step: Step): void {
    fill(place, screens[step]());
    scrollTo(0, 0);
    place.querySelector<HTMLElement>('[aria-current="step"]')?.focus({ preventScroll: true });
  }

  const nameField = () => place.querySelector<HTMLInputElement>('[name="name"]');

  function review(): void {
    if (!allFit(place)) return;
    if (group.name.trim()) show("Review");
    else {
      toast("Enter a group name.", "error");
      nameField()?.focus();
    }
  }

  async function create(): Promise<void> {
    const wanted = { title: group.name.trim(), memberIds: [...group.chosen.keys()], avatarUrl: picture };
    const back = partOf<HTMLButtonElement>(place, '[data-control="step-back"]');
    // Another name would come too late, and a second press on the next review would make a second group.
    back.disabled = true;
    const making = group.isTried ? makeGroupAgain(wanted, me) : socialLayer().createGroup(wanted);
    group.isTried = true;
    const { conversationId } = await making.finally(() => {
      back.disabled = false;
    });
    // They belong to the group now.
    picture = null;
    begun = nothingBegun("");
    toast("Group created. Invitations sent.");
    hub.nav.go("thread", { id: conversationId }, { replace: true });
  }

  function drawPicture(): void {
    const now = place.querySelector<HTMLElement>(".group-picture-now");
    if (now) fill(now, groupPicture(toBe(), "xl"));
  }

  function forgetPicture(): void {
    if (picture) URL.revokeObjectURL(picture);
    picture = null;
  }

  onPress(place, {
    People: () => show("People"),
    Details: () => show("Details"),
    Review: review,
    choose: () => place.querySelector<HTMLInputElement>('[type="file"]')?.click(),
    create,
  });
  place.addEventListener("input", ({ target }) => {
    if (target !== nameField() || !(target instanceof HTMLInputElement)) return;
    group.name = target.value;
    drawPicture();
  });
  place.addEventListener("change", ({ target }) => {
    const file = target instanceof HTMLInputElement && target.type === "file" ? target.files?.[0] : undefined;
    if (!file) return;
    forgetPicture();
    picture = URL.createObjectURL(file);
    drawPicture();
  });
  place.addEventListener("keydown", (event) => {
    if (!isEnter(event) || event.target !== nameField()) return;
    event.preventDefault();
    review();
  });
  show("People");
  return forgetPicture;
};

/** Its foot says how many are chosen, and leads on once the service would take them. */
function choosePeople(me: string, chosen: Map<string, ProfileSummary>): HTMLElement {
  const screen = peopleStep();
  const drawFoot = () => {
    const isTooMany = chosen.size > MOST_INVITED;
    const label = chosen.size > 0 ? `Next · ${chosen.size} selected` : "Next";
    const next = button(label, { look: "primary", action: "Details", disabled: chosen.size === 0 || isTooMany });
    const why = html`<p class="social-note" role="status">You can invite ${MOST_INVITED} people at most.</p>`;
    redraw(partOf(screen, "footer"), html`${isTooMany && why}${next}`);
  };
  partOf(screen, ".group-people").replaceWith(pickPeople({ me }, chosen, drawFoot));
  drawFoot();
  return screen;
}
