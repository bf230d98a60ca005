import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";

export interface Claim {
  folder: string;
  release(): void;
}

/**
 * Claims the data folder for this process. Returns null if another server uses it, since two servers would damage the
 * data.
 */
export function claimFolder(folder: string): Claim | null {
  mkdirSync(folder, { recursive: true });
  const mark = join(folder, "in-use-by");
  const holder = readHolder(mark);
  if (holder !== null && holder !== process.pid && isRunning(holder)) return null;
  writeFileSync(mark, String(process.pid));
  return { folder: join(folder, "data"), release: () => rmSync(mark, { force: true }) };
}

function readHolder(mark: string): number | null {
  try {
    return Number(readFileSync(mark, "utf8")) || null;
  } catch {
    return null;
  }
}

function isRunning(processId: number): boolean {
  try {
    process.kill(processId, 0);
    return true;
  } catch {
    return false;
  }
}
