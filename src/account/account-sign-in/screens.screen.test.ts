/*
 * Runs the account screens against a fake service published on `window`, and checks what a visitor
 * or member sees. Each test opens screens through the published `mount`, as the router does, and
 * then reads or clicks the page. The fake reads `member` and `inForce` at call time, so a test
 * sets them before it opens a screen.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { Backend } from "../../backend/client";
import { appCallback } from "../../backend/transport/app-callback";
import { readLegalDocuments } from "../../backend/transport/registration";
import type { MemberSession } from "../../backend/transport/session";
import { pause } from "../../kit/wait";
import { connectedScreens } from "./screens";

/**
 * Row 0 gets a script address, because 0 is falsy, and the others get https ones. The rows pass
 * through the real reader, so the tests also cover which addresses it keeps.
 */
const policies = (count: number) =>
  readLegalDocuments(
    Array.from({ length: count }, (_, at) => ({
      acceptance_type: `type${at}`,
      document_key: `policy_${at}`,
      version: "1",
      public_url: at ? `https://policies.example/${at}` : "javascript:alert(1)",
    })),
  );

let member: { id: string; email: string } | null;
let inForce: number;
const signUp = vi.fn(async () => ({ user: null, session: null }));
const acceptLegal = vi.fn(async () => ({ accepted: true }));

// Restores the defaults before each test: a visitor, and five policies, the smallest set that
// counts as whole.
beforeEach(() => {
  member = null;
  inForce = 5;
  document.body.innerHTML = "";
  // `mount` looks for this id and draws no account screen without it.
  document.body.append(Object.assign(document.createElement("main"), { id: "connected-account" }));
  window.RerozoraBackend = {
    ready: Promise.resolve(null),
    user: () => member,
    providers: async () => ({ google: false }),
    legalDocuments: async () => policies(inForce),
    signUp,
    acceptLegal,
  } as unknown as Backend;
  // The first call takes the optional screens, here none. The second publishes the UI that `open`
  // uses.
  connectedScreens()();
});

afterEach(() => {
  Reflect.deleteProperty(window, "RerozoraBackend");
  Reflect.deleteProperty(window, "RerozoraConnectedUI");
  document.body.replaceChildren();
  location.hash = "";
});

/**
 * `mount` doesn't wait for the policy gate that it starts, so the pause gives the screen time to
 * load its data. The element returned is the same one for every screen.
 */
async function open(id: string, reload = () => {}): Promise<HTMLElement> {
  await window.RerozoraConnectedUI?.mount({ route: { id, section: "" }, reload });
  await pause(10);
  return document.getElementById("connected-account") as HTMLElement;
}

const submitOf = (page: HTMLElement) => page.querySelector("button[type=submit]") as HTMLButtonElement;
const fill = (page: HTMLElement, name: string, value: string) => {
  (page.querySelector(`[name=${name}]`) as HTMLInputElement).value = value;
};

it("nobody can sign up or accept the policies while one of them is missing", async () => {
  inForce = 4;
  const register = await open("register");
  expect(submitOf(register).disabled).toBe(true);
  expect(register.textContent).toContain("The current registration policy set could not be verified.");
  // Screens are appended to the shared element. Without this, the sign-up form's button would
  // still be there, and the last check of this test would find it.
  register.replaceChildren();
  member = { id: "a", email: "a@example.org" };
  const gate = await open("legal");
  expect(gate.textContent).toContain("The active legal policy set is incomplete. Please contact support.");
  expect(submitOf(gate)).toBeNull();
});

it("a sign-up is sent in the service's format, and only policies with an https address are links", async () => {
  const page = await open("register");
  // A row with a link gives its address and a row without one gives its text, so one list checks
  // both cases.
  expect(Array.from(page.querySelectorAll("li"), (row) => row.querySelector("a")?.href ?? row.textContent)).toEqual([
    "policy 0 · 1",
    ...[1, 2, 3, 4].map((at) => `https://policies.example/${at}`),
  ]);
  for (const [name, value] of Object.entries({
    email: "a@example.org",
    name: "Zoë",
    handle: "Night_Owl",
    country: "PT",
    birth_date: "1990-01-01",
    password: "a long password",
  })) {
    fill(page, name, value);
  }
  submitOf(page).click();
  // The required box is still unticked, so the browser's own form validation holds back the first
  // click.
  expect(signUp).not.toHaveBeenCalled();
  (page.querySelector("[name=accepted]") as HTMLInputElement).checked = true;
  submitOf(page).click();
  await pause(10);
  // The handle was typed as `Night_Owl` and must arrive in lower case, while the name keeps its
  // spelling.
  expect(signUp).toHaveBeenCalledWith(
    expect.objectContaining({ handle: "night_owl", country: "PT", accepted: true, name: "Zoë" }),
  );
  expect(page.querySelector("h2")?.textContent).toBe("Check your email");
  expect(page.textContent).toContain("a@example.org");
  expect(page.textContent).toContain("Check your email to confirm your account, then sign in.");
  page.querySelector<HTMLElement>("[data-again]")?.click();
  expect(page.querySelector("h2")?.textContent).toBe("Create your account");
  expect(page.textContent).not.toContain("a@example.org");
});

it("a visitor signs in before accepting policies, and requests a mail before choosing a new password", async () => {
  expect((await open("legal")).textContent).toContain("Welcome back");
  document.getElementById("connected-account")?.replaceChildren();
  expect((await open("password")).textContent).toContain("Recover your account");
});

it("a screen that was still loading draws nothing once a later one is open", async () => {
  // Deliberately not awaited: the second `mount` has to start while the first is still waiting for
  // the service.
  void open("register");
  const page = await open("recover");
  expect(page.querySelectorAll("section")).toHaveLength(1);
  expect(page.textContent).toContain("Recover your account");
});

it("in the installed app, a failed sign-in with a provider is reported once, and where members see it", async () => {
  const page = await open("login");
  const cameBack = appCallback({} as MemberSession);
  // Two different links both report an error, yet a single notice is expected below.
  for (const link of ["zeduzururizi://auth/callback?error=1", "zeduzururizi://auth/callback?error=2"])
    await cameBack(link);
  const notices = [...page.querySelectorAll("[role=alert]")];
  expect(notices.map(({ textContent }) => textContent)).toEqual([
    "Sign-in was cancelled or could not finish. Try again.",
  ]);
  // The notice must end within the window's height, so that it isn't below the visible part of the
  // page.
  expect(notices[0]?.getBoundingClientRect().bottom).toBeLessThanOrEqual(window.innerHeight);
});
