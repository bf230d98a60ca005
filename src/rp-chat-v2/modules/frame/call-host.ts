import { reasonOf } from "../../../kit/reason";
import type { ModuleFrame } from "./module-frame";

/** Calls the host's function that leads to another screen. If there is none, or if it fails, the module says so. */
export const hostCaller =
  (frame: ModuleFrame, failed: string) =>
  async <Args extends unknown[]>(
    callback: ((...args: Args) => unknown) | undefined,
    args: Args,
    missing: string,
  ): Promise<void> => {
    try {
      if (callback) await callback(...args);
      else frame.showNotice(missing);
    } catch (failure) {
      frame.showNotice(reasonOf(failure, failed));
    }
  };
