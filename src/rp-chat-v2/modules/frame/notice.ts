import { icon } from "../../../chat-ui/ui-components";
import { html, type Markup } from "../../../kit/html";

export const STILL_RUNNING = "The last request is still running. Please try again in a moment.";

/** A module's short message to the member. */
export interface Notice {
  readonly text: string;
  say(text: string): void;
  /** Called when the member presses something. They have read the notice, and it may cover what they need next. */
  pressed(): void;
  line(): Markup;
}

/** A notice disappears after `time` milliseconds and calls `gone`, or else when the member presses something. */
export function noticeIn(prefix: string, time: number | undefined, gone: () => void): Notice {
  let text = "";
  let ending: ReturnType<typeof setTimeout> | undefined;

  function say(words: string): void {
    text = words;
    clearTimeout(ending);
    if (!time || !words) return;
    ending = setTimeout(() => {
      text = "";
      gone();
    }, time);
  }

  return {
    get text() {
      return text;
    },
    say,
    pressed() {
      if (!time) text = "";
    },
    line: () =>
      html`<p class="module-notice ${prefix}-toast" id="${prefix}-toast" role="status" ${text ? "" : "hidden"}>
        <span>${text}</span>
        ${!time && DISMISS}
      </p>`,
  };
}

const DISMISS = html`<button type="button" class="btn icon-button" data-dismiss aria-label="Dismiss">
  ${icon("close")}
</button>`;
