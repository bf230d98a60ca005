import { savedTextList } from "../../chat-ui/ui-components";
import { closestTo } from "../../kit/closest-to";
import { openDialog, preventAccidentalAnswer } from "../../kit/dialog";
import { html } from "../../kit/html";
import { reasonOf } from "../../kit/reason";
import type { RpChatApp } from "../app/app-types";
import { toast } from "../app/toast";
import { CONFLICTS_DRAFT, dropMine, nameOfPlace, putMine, questionsIn, textAt } from "../model/text-conflicts";

/**
 * Asks which text to keep when two devices have changed the same one. If a question is closed without a choice, it is
 * asked again when the page is next opened.
 */
export function askAboutConflicts(app: RpChatApp): void {
  const { model } = app;
  const asked = new Set<string>();
  let isAsking = false;

  async function ask(): Promise<void> {
    const next = questionsIn(model.data).find(({ mine, now }) => !asked.has(mine + now));
    if (!next) return;
    const { mine, now, places } = next;
    asked.add(mine + now);
    const choice = mine === now ? "theirs" : await askWhichToKeep(nameOfPlace(model.data, places[0] ?? ""), mine, now);
    // If the text has changed again while the question was open, the member hasn't seen that yet.
    if (choice && places.some((each) => textAt(model.data, each) !== now)) return ask();
    if (choice === "mine") {
      const outcome = await putMine(model, places, mine);
      if (outcome) toast(app, model.texts[outcome]);
    }
    if (choice === "theirs") dropMine(model, places);
    return ask();
  }

  async function askAll(): Promise<void> {
    if (isAsking || !model.data.formDrafts[CONFLICTS_DRAFT]) return;
    isAsking = true;
    // Stores both texts first, so that they aren't lost if the page is closed during the question.
    model.persist();
    await ask().catch((failure: unknown) =>
      toast(app, reasonOf(failure, "This could not be saved. Please try again.")),
    );
    isAsking = false;
  }

  model.on(() => void askAll());
  void askAll();
}

const askWhichToKeep = (name: string, mine: string, now: string): Promise<string | undefined> =>
  new Promise((answer) => {
    let choice: string | undefined;
    const { element, close } = openDialog({
      label: "Which version do you want to keep?",
      body: html`
        <h2>Which version do you want to keep?</h2>
        <p><strong><bdi>${name}</bdi></strong></p>
        <p>A different version was saved while you were writing. Both are kept until you choose.</p>
        ${savedTextList([
          { label: "Saved version", text: now || "Nothing" },
          { label: "Your version", text: mine || "Nothing" },
        ])}
        <div class="app-dialog-actions">
          <button type="button" class="button quiet" data-choice="theirs">Keep saved version</button>
          <button type="button" class="button danger" data-choice="mine">Save mine instead</button>
        </div>
      `,
      closed: () => answer(choice),
    });
    element.addEventListener("click", (event) => {
      choice = closestTo(event, "[data-choice]")?.dataset.choice;
      if (choice) close();
    });
    preventAccidentalAnswer(element, element.querySelector("[data-choice]"));
  });
