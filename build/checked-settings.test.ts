/*
 * Checks by example which values faultsIn accepts or rejects, and which names unknownIn reports.
 */
import { expect, test } from "vitest";
import { faultsIn, unknownIn } from "./checked-settings";

/**
 * Builds three base64 parts joined by dots. The role is in the middle one, the only part that the
 * rule for keys decodes.
 */
const keyFor = (role: string): string => ["{}", JSON.stringify({ role }), "x"].map((part) => btoa(part)).join(".");

test("valid settings are accepted, even with an extra slash or space", () => {
  // The empty VITE_DISTRIBUTION passes because an empty value counts as not set, and only needed
  // settings are reported for that.
  const settings = {
    VITE_BACKEND_URL: "https://project.example.co/",
    VITE_BACKEND_KEY: keyFor("anon"),
    VITE_WEBSITE: "http://localhost:4400",
    VITE_DISTRIBUTION: "",
    VITE_HOST_SCRIPT: "host/connect.js",
    VITE_HOST_ADDRESSES: "https://telemetry.example/in wss://releases.example ",
  };
  expect(faultsIn(settings, ["VITE_BACKEND_URL"])).toEqual([]);
  expect(faultsIn({}, ["VITE_BACKEND_URL"])).toEqual([expect.stringContaining("VITE_BACKEND_URL is missing")]);
});

test.each([
  ["VITE_BACKEND_URL", "project.example.co"],
  ["VITE_BACKEND_URL", "http://project.example.co"],
  ["VITE_BACKEND_URL", "https://project.example.co/rest/v1"],
  ["VITE_BACKEND_URL", "https://"],
  ["VITE_BACKEND_KEY", "sb_secret_1234"],
  ["VITE_BACKEND_KEY", keyFor("service_role")],
  ["VITE_DISTRIBUTION", "Play"],
  ["VITE_DISTRIBUTION", "play "],
  ["VITE_HELP_CENTER", "true"],
  ["VITE_HOST_SCRIPT", "host.mjs"],
  ["VITE_HOST_ADDRESSES", "https://telemetry.example 'unsafe-inline'"],
])("%s can't be %s", (name, value) => {
  // Exactly one fault is expected, and it must name the setting.
  expect(faultsIn({ [name]: value })).toEqual([expect.stringContaining(name)]);
});

test("a misspelt name is reported, and the build tool's own names aren't", () => {
  // Only the first name is reported: the second is known even when empty, the third has a prefix
  // of the tool, and DEV doesn't start with VITE_.
  const settings = {
    VITE_HOST_SCRPT: "host.js",
    VITE_HOST_SCRIPT: "",
    VITE_CONFIG_NATIVE_IGNORE_WARNING: "true",
    DEV: true,
  };
  expect(unknownIn(settings)).toEqual(["VITE_HOST_SCRPT"]);
});
