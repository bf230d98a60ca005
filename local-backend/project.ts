import { resolve } from "node:path";

/**
 * The path of a file in this folder. It starts from the project's root, where npm runs every command: the server's
 * settings file is bundled before it runs, which moves this code elsewhere.
 */
export function projectFile(path: string): string {
  return resolve(process.cwd(), "local-backend", path);
}
