import { resolve } from "node:path";

/**
 * A file of this folder. The server's settings file is bundled before it runs, which moves this
 * code elsewhere, so files are found from the project's root, where npm starts every command.
 */
export function projectFile(path: string): string {
  return resolve(process.cwd(), "local-backend", path);
}
