/*
 * Lets members compose a hidden command from presets and their own words, then queues it for the
 * next reply. The text lives in `draft` and is kept in the app's editor drafts on each change, so
 * it outlasts the screen. Presets, typing and submitting all change it through `write`, which also
 * redraws. A submitted command goes into the story's `commands`, from where the composer's button
 * can take it back.
 */
import "./rp-commands.css";
import { icon } from "../../chat-ui/ui-components";
import { attributes, html } from "../../kit/html";
import { newId } from "../../kit/ids";
import { toast } from "../app/toast";
import type { Mount } from "../app/tool";
import { moduleFrame } from "../modules/frame/module-frame";
import { commandDraft } from "./pending-commands";
import { MAX_COMMAND_LENGTH, PRESETS, withInstruction } from "./presets";

/** The screen where members write hidden instructions for the next reply. */
export const rpCommands: Mount = (app, place) => {
  const { model } = app;
  const kept = commandDraft(app);
  // Read once when the screen is mounted. From then on this variable is what gets drawn, and
  // `write` keeps the stored draft equal to it.
  let draft = kept.read();

  const frame = moduleFrame(place, {
    prefix: "commands",
    screen: () => html`
      <p class="note commands-info">
        ${icon("moon")}
        <span>
          These commands affect only the next reply generation and do not advance story time unless you ask. They act as
          hidden director notes to guide style, pacing, and focus.
        </span>
      </p>
      <div class="commands-section-heading">
        <h2>Preset commands</h2>
        <p class="muted">Tap a command to add it to the custom box below.</p>
      </div>
      <div class="commands-presets">
        ${PRESETS.map(
          ([drawing, label], at) =>
            html`<button type="button" class="tile command-preset" data-preset="${at}">
              ${icon(drawing)}
              ${label}
            </button>`,
        )}
      </div>
      <button type="button" class="tile commands-web" data-route="research">
        ${icon("globe")}Search the web${icon("arrow")}
      </button>
      <form class="commands-custom">
        <label for="rp-hidden-command">
          <strong>Custom command</strong>
          <span class="commands-counter muted">${draft.length}/${MAX_COMMAND_LENGTH}</span>
        </label>
        <p class="muted">Write your own instruction for the next reply.</p>
        <textarea id="rp-hidden-command" rows="4" data-draft ${attributes({
          maxlength: MAX_COMMAND_LENGTH,
          placeholder: "Custom command, e.g. Make him more jealous, but keep it subtle.",
          "aria-label": "Custom hidden command",
        })}>${draft}</textarea>
        <button type="submit" class="btn primary commands-run" ${attributes({ disabled: !draft.trim() })}>
          ${icon("spark")}Run hidden command
        </button>
      </form>
    `,
    pressed({ dataset: { preset } }) {
      // A button without `data-preset` gives -1, which finds no preset, so the press is ignored.
      // “Slow pacing” has `data-preset="1"` and yields the second instruction.
      const instruction = PRESETS[Number(preset ?? -1)]?.[2];
      if (!instruction) return;
      const next = withInstruction(draft, instruction);
      // Null means too long, and the draft stays as it was. An empty string can't come back here,
      // because the instruction isn't empty.
      if (next === null) {
        frame.showNotice(
          `This preset would exceed ${MAX_COMMAND_LENGTH} characters. Shorten the custom command first.`,
        );
        return;
      }
      write(next);
      frame.showNotice("Preset added. Review it below before running.");
    },
    changed: ({ value }) => write(value),
    submitted() {
      // The button is disabled for blank text, but the check here holds for whichever way the form
      // is submitted.
      const text = draft.trim();
      if (!text) return;
      // The id is what `pendingCommands` compares with the active request to tell waiting commands
      // from those already taken along.
      model.data.commands.push({ id: newId(), text, kind: "hidden-command" });
      // Emptying the draft stores everything that was typed, including the new command.
      write("");
      app.navigate("chat");
      toast(app, "Hidden command queued for the next reply.");
    },
  });

  // The one place that changes the text. `draft` must be set before drawing, because the counter,
  // the textarea and the disabled state are made from it.
  function write(text: string): void {
    draft = text;
    kept.keep(text);
    frame.draw();
  }

  frame.draw();
  return { update: frame.draw, destroy: frame.destroy };
};
