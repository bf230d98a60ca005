import type { TestProject } from "vitest/node";
import { startBackend } from "./server";

declare module "vitest" {
  interface ProvidedContext {
    backendOrigin: string;
  }
}

/** Opening a database takes seconds, so all tests that need the service share one. */
export default async function ({ provide }: TestProject): Promise<() => Promise<void>> {
  const server = await startBackend();
  provide("backendOrigin", server.origin);
  return () => server.close();
}
