import "./group-new.css";
import { isEnter } from "../../kit/enter-key";
import { html } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { redraw } from "../../kit/redraw";
import { allFit } from "../../kit/text-limits";
import { socialLayer } from "../data";
import type { SocialView } from "../hub/view";
import { button } from "../kit/controls";
import { onPress } from "../kit/press";
import { fill } from "../kit/states";
import { toast } from "../kit/toast";
import type { ProfileSummary } from "../records";
import { detailsStep, type GroupDraft, groupPicture, peopleStep, reviewStep, type Step } from "./group-steps";
import { retryCreateGroup } from "./make-group";
import { pickPeople } from "./people-picker";

const MAX_INVITED = 15;

/**
 * The group that is being made, and who makes it. It is kept outside the view because the browser's Back leaves all
 * three steps at once.
 */
const emptyDraft = (by: string) => ({
  by,
  chosen: new Map<string, ProfileSummary>(),
  name: "",
  /** A request to create the group was sent. If only its answer was lost, the group exists already. */
  isTried: false,
});
let draft = emptyDraft("");

/** Makes a group in three steps. What was chosen stays while the member goes back and forth between them. */
export const groupNew: SocialView = async (place, _params, hub) => {
  hub.setTitle("New group");
  const me = hub.session.userId;
  if (draft.by !== me) draft = emptyDraft(me);
  const group = draft;
  let picture: string | null = null;

  const currentDraft = (): GroupDraft => ({ ...group, picture });
  const screens: Record<Step, () => HTMLElement> = {
    People: () => choosePeople(me, group.chosen),
    Details: () => detailsStep(currentDraft()),
    Review: () => reviewStep(currentDraft()),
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
    // While the group is being made, going back could no longer change its name, and a second "Create group" would make
    // a second group.
    back.disabled = true;
    const making = group.isTried ? retryCreateGroup(wanted, me) : socialLayer().createGroup(wanted);
    group.isTried = true;
    const { conversationId } = await making.finally(() => {
      back.disabled = false;
    });
    // The group uses the picture now, so leaving this view must not revoke it.
    picture = null;
    draft = emptyDraft("");
    toast("Group created. Invitations sent.");
    hub.nav.go("thread", { id: conversationId }, { replace: true });
  }

  function drawPicture(): void {
    const now = place.querySelector<HTMLElement>(".group-picture-now");
    if (now) fill(now, groupPicture(currentDraft(), "xl"));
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

/** The foot shows how many people are chosen. "Next" is enabled while the service would accept that many. */
function choosePeople(me: string, chosen: Map<string, ProfileSummary>): HTMLElement {
  const screen = peopleStep();
  const drawFoot = () => {
    const isTooMany = chosen.size > MAX_INVITED;
    const label = chosen.size > 0 ? `Next · ${chosen.size} selected` : "Next";
    const next = button(label, { look: "primary", action: "Details", disabled: chosen.size === 0 || isTooMany });
    const why = html`<p class="social-note" role="status">You can invite up to ${MAX_INVITED} people.</p>`;
    redraw(partOf(screen, "footer"), html`${isTooMany && why}${next}`);
  };
  partOf(screen, ".group-people").replaceWith(pickPeople({ me }, chosen, drawFoot));
  drawFoot();
  return screen;
}
