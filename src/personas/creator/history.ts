import { numberOf, recordOf } from "../../kit/read";

/** How many steps ago the creator was opened, for the current entry of the browser's history. */
const stepsHere = (): number | null => {
  const { personaSteps } = recordOf(history.state);
  return typeof personaSteps === "number" ? numberOf(personaSteps) : null;
};

/** Numbers each entry that a step adds to the history. */
export function countSteps(): void {
  let last = stepsHere() ?? 0;
  const count = (fresh: number) => {
    if (stepsHere() === null) history.replaceState({ ...recordOf(history.state), personaSteps: fresh }, "");
    last = stepsHere() ?? fresh;
  };
  count(0);
  window.addEventListener("hashchange", () => count(last + 1));
}

/** Opens another page instead of all the steps. Its Back leads to the page from which the creator was opened. */
export function leaveSteps(address: string): void {
  const steps = stepsHere() ?? 0;
  const open = () => location.replace(address);
  if (steps > 0) {
    window.addEventListener("popstate", open, { once: true });
    history.go(-steps);
  } else open();
}
