import type { Store } from "../kit/storage";

/**
 * Where two copies of a member's work collide and one wins, the other is kept on the device under a key of its own.
 * Recovery copies are never overwritten and never deleted by the app.
 */
const PREFIX = "rerozora.sync.backup.";

/** False when the device has no room for it: then the value must stay where it is. */
export function keepRecoveryCopy(device: Store, member: string, key: string, value: string): boolean {
  const place = `${PREFIX}${member}.${key}.`;
  if (device.keys().some((each) => each.startsWith(place) && device.read(each) === value)) return true;
  return device.write(place + freshSuffix(), value);
}

/** Tells keys of one kind apart, and sorts them by age. */
export function freshSuffix(): string {
  const random = Array.from({ length: 6 }, () => Math.floor(Math.random() * 36).toString(36)).join("");
  return `${Date.now().toString(36)}.${random}`;
}

/** The keys of all recovery copies, of every member of this device. */
export const recoveryCopies = (device: Store): string[] =>
  device
    .keys()
    .filter((key) => key.startsWith(PREFIX))
    .sort();
