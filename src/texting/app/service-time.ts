/** How far the service's clock is ahead of this device's, which may be wrong by minutes. */
let ahead = 0;

/** The service's time: it decides which texts and typing signs show. */
export const serviceNow = (): number => Date.now() + ahead;

/** To be called with the time that the service has just told. */
export function setServiceTime(now: number): void {
  if (Number.isFinite(now)) ahead = now - Date.now();
}
