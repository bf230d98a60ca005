import type { FormValues } from "../app-types";

/**
 * A record can change while its editor is open: the story goes on, and its continuity writes too. Only what the member
 * changed since `opened` is laid over the record as it is `now`.
 */
export const typedOver = (now: FormValues, opened: FormValues, typed: FormValues): FormValues => ({
  ...now,
  ...Object.fromEntries(Object.entries(typed).filter(([name, value]) => value !== opened[name])),
});
