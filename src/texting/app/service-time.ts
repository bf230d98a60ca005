/** How far the service's clock is ahead of this device's, which may be wrong by minutes. */
let ahead = 0;

/** The service's time: it decides which texts and typing signs show. */
export const serviceNow = (): number => Date.now() + ahead;

/** The service has just said what time it is there. */
export function hearTime(now: number): void {
  if (Number.isFinite(now)) ahead = now - Date.now();
}
