import { inject } from "vitest";

/**
 * The address of the backend that all tests of a run share. Each test creates its own members, so that tests don't
 * affect each other. A test that counts the calls of all members needs its own backend (`startBackend`).
 */
export const origin = inject("backendOrigin");
