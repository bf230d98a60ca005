import { inject } from "vitest";

/**
 * Where the one backend of this test run answers. Tests bring members of their own, so that they don't
 * meet; one that counts the calls of everybody opens a backend for itself (`startBackend`).
 */
export const origin = inject("backendOrigin");
