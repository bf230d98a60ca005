import "./group-new.css";
import { backArrow } from "../../kit/control-art";
import { isEnter } from "../../kit/enter-key";
import { attributes, elementOf, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { PICTURE_KINDS } from "../../kit/picture-file";
import { redraw } from "../../kit/redraw";
import { allFit } from "../../kit/whole-texts";
import { type ConversationRef, socialLayer } from "../data";
import type { SocialView } from "../hub/view";
import { button } from "../kit/controls";
import { personRow } from "../kit/people";
import { onPress } from "../kit/press";
import { fill } from "../kit/states";
import { toast } from "../kit/toast";
import type { ProfileSummary } from "../records";
import { pickPeople } from "./people-picker";
import { conversationPicture } from "./picture";

const MOST_INVITED = 15;
const STEPS = ["People", "Details", "Review"] as const;
type Step = (typeof STEPS)[number];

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
  const layer = socialLayer();
  if (begun.by !== hub.session.userId) begun = nothingBegun(hub.session.userId);
  const group = begun;
  const { chosen } = group;
  let picture: string | null = null;

  const pictureOf = (size: "lg" | "xl") =>
    conversationPicture({ kind: "group", title: group.name.trim() || "Group", avatarUrl: picture }, size);

  const screens: Record<Step, () => HTMLElement> = {
    People() {
      const screen = stepScreen("People", html`<div class="group-people"></div>`, html``);
      const foot = screen.querySelector("footer");
      const drawFoot = () => {
        const isTooMany = chosen.size > MOST_INVITED;
        const label = chosen.size > 0 ? `Next · ${chosen.size} selected` : "Next";
        const next = button(label, { look: "primary", action: "Details", disabled: chosen.size === 0 || isTooMany });
        const why = html`<p class="social-note" role="status">You can invite ${MOST_INVITED} people at most.</p>`;
        if (foot) redraw(foot, html`${isTooMany && why}${next}`);
      };
      screen.querySelector(".group-people")?.replaceWith(pickPeople({ me: hub.session.userId }, chosen, drawFoot));
      drawFoot();
      return screen;
    },
    Details: () =>
      stepScreen(
        "Details",
        html`
          <div class="group-picture">
            <div class="group-picture-now">${pictureOf("xl")}</div>
            ${
              layer.supports("setGroupAvatar") &&
              html`
                ${button("Choose picture", { action: "choose" })}
                <small>Optional</small>
                <input type="file" accept="${PICTURE_KINDS.join()}" aria-label="Choose group picture" hidden>
              `
            }
          </div>
          <label class="field">
            <span class="field-label">Group name</span>
            <input type="text" name="name" data-draft maxlength="80" autocomplete="off" enterkeyhint="next"
              value="${group.name}">
          </label>
        `,
        html`${stepBack("People")}${button("Review", { look: "primary", action: "Review" })}`,
      ),
    Review: () =>
      stepScreen(
        "Review",
        html`
          <div class="group-picture">
            ${pictureOf("lg")}
            <h2>${group.name.trim()}</h2>
            <p>${chosen.size} invited · you are the owner</p>
          </div>
          <section><h2>Participants</h2>${[...chosen.values()].map((person) => personRow(person))}</section>
          <p class="social-note">Invited people join when they accept your invitation.</p>
        `,
        html`${stepBack("Details")}${button("Create group", { look: "primary", action: "create" })}`,
      ),
  };

  function show(step: Step): void {
    fill(place, screens[step]());
    scrollTo(0, 0);
    place.querySelector<HTMLElement>('[aria-current="step"]')?.focus({ preventScroll: true });
  }

  function review(): void {
    if (!allFit(place)) return;
    if (group.name.trim()) show("Review");
    else {
      toast("Enter a group name.", "error");
      nameField()?.focus();
    }
  }
  const nameField = () => place.querySelector<HTMLInputElement>('[name="name"]');

  /** An attempt whose answer was lost may have made the group already. */
  async function sameGroup(title: string, memberIds: readonly string[]): Promise<ConversationRef | undefined> {
    const { items } = await layer.listConversations({ folder: "inbox" });
    const wanted = new Set([hub.session.userId, ...memberIds]);
    const same = items.find(
      (each) =>
        each.kind === "group" &&
        each.title === title &&
        !each.lastMessage &&
        each.participants.length === wanted.size &&
        each.participants.every(({ userId }) => wanted.has(userId)),
    );
    return same && { conversationId: same.id };
  }

  async function make(title: string, memberIds: readonly string[]): Promise<ConversationRef> {
    const made = group.isTried && (await sameGroup(title, memberIds));
    group.isTried = true;
    return made || layer.createGroup({ title, memberIds, avatarUrl: picture });
  }

  async function create(): Promise<void> {
    const title = group.name.trim();
    const memberIds = [...chosen.keys()];
    const back = partOf<HTMLButtonElement>(place, '[data-control="step-back"]');
    // Another name would come too late, and a second press on the next review would make a second group.
    back.disabled = true;
    const { conversationId } = await make(title, memberIds).finally(() => {
      back.disabled = false;
    });
    // They belong to the group now.
    picture = null;
    begun = nothingBegun("");
    toast("Group created. Invitations sent.");
    hub.nav.go("thread", { id: conversationId }, { replace: true });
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

  function drawPicture(): void {
    const now = place.querySelector(".group-picture-now");
    if (now) fill(now as HTMLElement, pictureOf("xl"));
  }

  function forgetPicture(): void {
    if (picture) URL.revokeObjectURL(picture);
    picture = null;
  }
};

const stepScreen = (step: Step, body: Markup, foot: Markup): HTMLElement =>
  elementOf(
    html`<section class="group-new">
      <ol class="group-steps">
        ${STEPS.map((each, at) => {
          const state = each === step ? "now" : at < STEPS.indexOf(step) ? "done" : null;
          return html`<li ${attributes({
            "data-state": state,
            "aria-current": state === "now" && "step",
            tabindex: state === "now" && -1,
          })}>${each}</li>`;
        })}
      </ol>
      ${body}
      <footer class="group-foot">${foot}</footer>
    </section>`,
  );

const stepBack = (to: Step): Markup =>
  html`<button type="button" data-control="step-back" data-action="${to}" aria-label="Back" title="Back">
    ${backArrow()}
  </button>`;
