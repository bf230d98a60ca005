import type { Store } from "../kit/storage";

/**
 * When two versions of a member's work conflict and one wins, the other is kept on the device under a key of its own.
 * The app never overwrites or deletes these recovery copies.
 */
const PREFIX = "rerozora.sync.backup.";

/** Returns false if the device has no room for the copy: the value must then stay where it is. */
export function keepRecoveryCopy(device: Store, member: string, key: string, value: string): boolean {
  const place = `${PREFIX}${member}.${key}.`;
  if (device.keys().some((each) => each.startsWith(place) && device.read(each) === value)) return true;
  return device.write(place + freshSuffix(), value);
}

/** A unique ending for keys of the same kind. Sorted by name, such keys are in order of age. */
export function freshSuffix(): string {
  const random = Array.from({ length: 6 }, () => Math.floor(Math.random() * 36).toString(36)).join("");
  return `${Date.now().toString(36)}.${random}`;
}

export const isRecoveryCopy = (key: string): boolean => key.startsWith(PREFIX);

/** The keys of all recovery copies, of every member of this device. */
export const recoveryCopies = (device: Store): string[] => device.keys().filter(isRecoveryCopy).sort();
