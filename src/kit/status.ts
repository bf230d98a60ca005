export type StatusState = "" | "running" | "done" | "failed";

/** Shows a text in a status line. The style sheets colour the line by its state. */
export function say(line: HTMLElement | null | undefined, text: string, state: StatusState = ""): void {
  if (!line) return;
  line.textContent = text;
  line.dataset.state = state;
}
