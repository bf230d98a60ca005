/*
 * Checks the policy text that policyOf builds from settings, here without inline scripts and so
 * without hashes.
 */
import { expect, test } from "vitest";
import { policyOf } from "./content-policy";

const settings = {
  VITE_BACKEND_URL: "https://project.example.co/",
  VITE_HOST_SCRIPT: "https://host.example/app/setup.js?v=2",
  VITE_HOST_ADDRESSES: "https://telemetry.example/in https://releases.example",
};

test("a page can connect to the service, also in real time, and to the host's addresses", () => {
  const rules = policyOf(settings, []).split("; ");
  expect(rules).toContain(
    "connect-src 'self' https://project.example.co wss://project.example.co https://telemetry.example https://releases.example",
  );
  // The file name and its query are dropped, which leaves the folder.
  expect(rules).toContain("script-src 'self' https://host.example/app/");
  // Unset addresses become empty strings, which are filtered out.
  expect(policyOf({}, [])).toContain("connect-src 'self';");
});
