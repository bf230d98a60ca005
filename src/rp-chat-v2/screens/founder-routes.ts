import { partner } from "../../kit/publish";

/** Decides, on the installation host's word alone, whether the founder's own screens may open. */
export interface InternalAccess {
  canOpen(): boolean;
  isRestricted(route: string): boolean;
  refresh(): Promise<void>;
}

declare global {
  interface Window {
    RerozoraInternalAccess?: InternalAccess;
  }
}

export function mayOpen(route: string): boolean {
  const access = partner("RerozoraInternalAccess");
  return !access?.isRestricted(route) || access.canOpen();
}
