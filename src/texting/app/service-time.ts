/** How far the service's clock is ahead of this device's, which may be wrong by minutes. */
let ahead = 0;

/** The service's time. It decides which messages are shown, and who is shown as typing. */
export const serviceNow = (): number => Date.now() + ahead;

/** Call this with the time in an answer that has just arrived from the service. */
export function setServiceTime(now: number): void {
  if (Number.isFinite(now)) ahead = now - Date.now();
}
