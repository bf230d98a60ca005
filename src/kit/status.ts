export type StatusState = "" | "running" | "done" | "failed";

/** Says something in a status line, which shows by its state how things stand. */
export function say(line: HTMLElement | null | undefined, text: string, state: StatusState = ""): void {
  if (!line) return;
  line.textContent = text;
  line.dataset.state = state;
}
