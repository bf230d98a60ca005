/*
 * Mounts the founder sections in a real document with small hand-made adapters and presses their
 * buttons by label. The tests read the status line of a section, since both results and failures
 * are shown there. They cover a page without an adapter, reading on request, and the ways in which
 * a change is carried out or stopped. The sections are published anew before each test and taken
 * off the window after it.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { founderSections } from "./founder";
import type { FounderAdapter } from "./founder-operations";

const preview = { revision: "r2", auditId: "a1", summary: "Will change" };
const section = (id: string) => document.querySelector(`[data-section="${id}"]`) as HTMLElement;
const status = (id: string) => section(id).querySelector("[role=status]")?.textContent;
/**
 * A missing button is skipped silently, so a wrong label shows up later, as a status that doesn't
 * change.
 */
const press = (id: string, name: string) =>
  Array.from(section(id).querySelectorAll("button"))
    .find(({ textContent }) => textContent === name)
    ?.click();

beforeEach(() => {
  document.body.replaceChildren();
  founderSections();
});
afterEach(() => void Reflect.deleteProperty(window, "RerozoraFounderSections"));
const mount = (adapter?: FounderAdapter) => window.RerozoraFounderSections?.mount(document.body, adapter);

it("shows unconnected sections with disabled buttons, and removes them again", async () => {
  const unmount = await mount();
  expect(["health", "releases", "configuration", "models"].map(status)).toEqual(
    Array(4).fill("Unknown — service not connected"),
  );
  // Health has one button and the other three sections have three each: 1 + 3 × 3 = 10.
  expect(document.querySelectorAll("button:disabled")).toHaveLength(10);
  expect(document.querySelectorAll("button:enabled")).toHaveLength(0);
  expect(section("health").querySelectorAll("button")).toHaveLength(1);
  unmount?.();
  expect(document.body.childElementCount).toBe(0);
});

it("reads a section only if the founder asks for it and is allowed to see it", async () => {
  const authorize = vi.fn<(request: unknown) => unknown>(() => true);
  // The health summary is longer than the limit, so 2500 characters come back as 2000. The summary
  // 5 isn't a string and counts as no status.
  await mount({ authorize, read: (id) => (id === "health" ? { summary: "x".repeat(2500) } : { summary: 5 }) });
  expect(authorize).not.toHaveBeenCalled();
  press("health", "Refresh");
  await expect.poll(() => status("health")).toBe("x".repeat(2000));
  press("models", "Refresh");
  await expect.poll(() => status("models")).toBe("Unknown — no verified status");
  // "yes" is truthy, but just the value true grants access.
  authorize.mockReturnValue("yes");
  press("models", "Refresh");
  await expect.poll(() => status("models")).toBe("Unknown — access or service unavailable");
});

it.each([
  ["commits what was confirmed", {}, "Now r2", 1],
  ["commits nothing when the founder says no", { confirm: () => false }, "Will change", 0],
  [
    "commits nothing without a whole preview",
    { preview: () => ({ summary: "x" }) },
    "Action unavailable or unconfirmed",
    0,
  ],
  [
    "reports a commit that the service doesn't confirm",
    { commits: { committed: 1 } },
    "Action unavailable or unconfirmed",
    1,
  ],
  ["asks again right before the change", { rights: [true, false] }, "Action unavailable or unconfirmed", 0],
])(
  "%s",
  async (_, differs: {
    confirm?: () => unknown;
    preview?: () => unknown;
    commits?: object;
    rights?: boolean[];
  }, said, commits) => {
    // The answer of the service is renamed here, because the last column, the expected number of
    // commits, is called commits too.
    const { rights = [], commits: answer = { committed: true }, ...others } = differs;
    const commit = vi.fn(() => answer);
    await mount({
      // Uses up the listed rights in order and then allows everything. With [true, false] the
      // preview is allowed, and the second request, right before the commit, is refused.
      authorize: () => rights.shift() ?? true,
      read: () => ({ summary: "Now r2" }),
      preview: () => preview,
      confirm: () => true,
      commit,
      ...others,
    });
    press("releases", "Preview rollback");
    // "Now r2" comes from the fresh read after a commit. After a refusal nothing is read again, so
    // the summary of the preview stays.
    await expect.poll(() => status("releases")).toBe(said);
    expect(commit).toHaveBeenCalledTimes(commits);
    if (commits)
      expect(commit).toHaveBeenCalledWith({ section: "releases", action: "rollback", revision: "r2", auditId: "a1" });
  },
);
