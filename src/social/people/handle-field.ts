/*
 * Cleans the handle while it is typed and shows in the hint whether it can be used. Each input
 * restarts a timer that ends in `check`, and `say` updates the stored answer, the hint and the
 * error mark together. Before saving, `isConfirmed` checks once more without waiting for the
 * timer. The owner must call `stop` when the field goes away.
 */
import { partOf } from "../../kit/part-of";
import { toast } from "../kit/toast";
import { askAboutHandle, CHECKING, checkHandleLocally, cleanHandle, type HandleAnswer } from "./handle-check";

const TYPING_PAUSE = 300;

/** The field for the member's handle. It says whether the typed handle is free. */
export function handleField(form: HTMLElement, current: string) {
  const field = partOf<HTMLInputElement>(form, "[name=handle]");
  const hint = partOf(form, "#handle-hint");
  let answered: HandleAnswer = { state: "current", hint: "" };
  let typing: ReturnType<typeof setTimeout> | undefined;

  function say(answer: HandleAnswer): void {
    answered = answer;
    hint.textContent = answer.hint;
    hint.dataset.tone = answer.tone ?? "";
    field.ariaInvalid = answer.tone === "error" ? "true" : null;
  }

  async function check(): Promise<void> {
    const asked = field.value;
    const known = checkHandleLocally(asked, current);
    if (known) return say(known);
    say(CHECKING);
    const answer = await askAboutHandle(asked);
    // The member may type on while the service answers. A late answer for `ann` must not mark
    // `anna` as available.
    if (field.value === asked) say(answer);
  }

  field.addEventListener("input", () => {
    const cleaned = cleanHandle(field.value);
    if (cleaned !== field.value) {
      // Setting the value moves the caret, so its new place is the cleaned length of the text
      // before it. In `ab-c` with the caret at 3, `ab-` becomes `ab` and the caret goes to 2.
      const caret = cleanHandle(field.value.slice(0, field.selectionStart ?? undefined)).length;
      field.value = cleaned;
      field.setSelectionRange(caret, caret);
    }
    clearTimeout(typing);
    // Drops the old answer at once, since it belongs to the text before this input.
    say(CHECKING);
    typing = setTimeout(() => void check(), TYPING_PAUSE);
  });
  // The field may already differ from the stored handle when this is set up, without any input
  // event to start a check.
  if (field.value !== current) void check();

  return {
    /** Whether the typed handle may be sent. If not, the member is told why. */
    async isConfirmed(): Promise<boolean> {
      if (field.value === current) return true;
      clearTimeout(typing);
      await check();
      if (answered.state === "available") return true;
      field.focus();
      const isUnknown = answered.state === "unverified";
      toast(
        isUnknown ? "Your handle couldn’t be confirmed. Please try again later." : "Choose an available handle first.",
        "error",
      );
      return false;
    },
    /** To be called when somebody else has taken the handle before it was saved. */
    wasTaken(): void {
      const taken = `@${field.value} was just taken by someone else. Choose another handle.`;
      say({ state: "taken", hint: taken, tone: "error" });
      field.focus();
    },
    stop: () => clearTimeout(typing),
  };
}
