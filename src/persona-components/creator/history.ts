import { numberOf, recordOf } from "../../kit/read";

/** How many steps of the creator lie between the history's entry and the one with which the creator was opened. */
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

/** Opens another page in place of all steps: its Back leads to where the creator was opened from. */
export function leaveSteps(address: string): void {
  const steps = stepsHere() ?? 0;
  const open = () => location.replace(address);
  if (steps > 0) {
    window.addEventListener("popstate", open, { once: true });
    history.go(-steps);
  } else open();
}
