/** Says something in a status line outside of running work. */
export function say(
  line: Element | null | undefined,
  text: string,
  state: "" | "running" | "done" | "failed" = "",
): void {
  if (!(line instanceof HTMLElement)) return;
  line.textContent = text;
  line.dataset.state = state;
}
