/*
 * Runs the report button and its dialog in a real browser page, from attaching the button to the
 * final status line. Each test starts with an empty card and a freshly published reporting object
 * whose adapter is a mock, so a test decides what the service answers. openWith takes the usual
 * path through the button and the form, and the tests then read the dialog's text, its controls
 * and the mock's calls. One test puts the real service adapter in place of the mock.
 */
import { afterEach, beforeEach, describe, expect, it, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { pause } from "../../kit/wait";
import { contentReporting } from "./content-reporting";
import { serviceAdapter } from "./service-adapter";

/**
 * Passes both checks: the kind and the lower-case visibility allow a button, and the UUID allows
 * sending.
 */
const content = {
  id: "3f1b7c52-9a41-4c6e-8d20-5b7e9f0a1c34",
  kind: "scenario",
  title: "Skerry Light",
  visibility: "public",
};
const submit = vi.fn();
const card = () => document.querySelector("article") as HTMLElement;
/**
 * The cast hides that the result is null when nothing matches, which the test of a closed dialog
 * relies on.
 */
const one = <Kind extends HTMLElement>(selector: string) => document.querySelector(selector) as Kind;
const status = () => one("dialog .status-line").textContent;

beforeEach(() => {
  document.body.replaceChildren(document.createElement("article"));
  contentReporting();
  window.RerozoraContentReporting?.configure({ submit });
});

// Removes the published objects, so that the next test publishes its own, and restores the real
// clock even if a test with fake timers failed.
afterEach(() => {
  for (const name of ["RerozoraContentReporting", "RerozoraBackend"]) Reflect.deleteProperty(window, name);
  submit.mockReset();
  vi.useRealTimers();
});

/**
 * May be called twice in a test, because attach leaves an existing button alone. Setting a
 * select's value from code fires no event, so a bubbling change event is sent to make the form
 * check the explanation again.
 */
async function openWith(reason: string, explanation = ""): Promise<void> {
  window.RerozoraContentReporting?.attach(card(), content);
  one<HTMLButtonElement>(".content-report-button").click();
  const list = one<HTMLSelectElement>("dialog select");
  list.value = reason;
  list.dispatchEvent(new Event("change", { bubbles: true }));
  if (explanation) await userEvent.fill(one("dialog textarea"), explanation);
  one<HTMLButtonElement>("dialog [type=submit]").click();
}

test.each([
  [{}, 1],
  [{ visibility: "Public" }, 0],
  [{ ownedByUser: true }, 0],
  [{ kind: "persona" }, 0],
])("content with %o gets %s report controls", (changed, count) => {
  const pressed = vi.fn();
  card().addEventListener("click", pressed);
  // Attaching twice must still give a single button.
  for (const _ of ["once", "twice"]) window.RerozoraContentReporting?.attach(card(), { ...content, ...changed });
  const controls = card().querySelectorAll("button");
  expect(controls).toHaveLength(count);
  controls[0]?.click();
  // The click must not reach the card around the button.
  expect(pressed).not.toHaveBeenCalled();
});

describe("a report", () => {
  it("needs a reason, and an explanation if that is 'Other'", async () => {
    await openWith("");
    one<HTMLButtonElement>("dialog [data-close]").click();
    await expect.poll(() => one("dialog")).toBeNull();
    // Without its outer spaces, "spam" has 4 of the 8 characters needed, so the adapter isn't
    // called.
    await openWith("other", "  spam  ");
    expect(submit).not.toHaveBeenCalled();
    await userEvent.fill(one("dialog textarea"), " spam and ads ");
    one<HTMLButtonElement>("dialog [type=submit]").click();
    await expect.poll(() => submit).toHaveBeenCalledOnce();
    expect(submit.mock.calls[0]?.[0]).toMatchObject({ reason: "other", explanation: "spam and ads" });
  });

  it("can't be closed while it is sent, counts only with a receipt, and is sent again with the same id", async () => {
    // Replaced by the promise's own resolve function below, so that the test chooses when the
    // answer comes.
    let answer = (_: unknown) => {};
    submit.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
    await openWith("spam", "Look at it.");
    await pause(10);
    // Pressed twice because some browsers let a page cancel the first Escape but close the dialog
    // on the next.
    await userEvent.keyboard("{Escape}{Escape}");
    expect(one<HTMLDialogElement>("dialog").open).toBe(true);
    // Accepted, but without a receipt, so it must count as unconfirmed and leave the text in
    // place.
    answer({ accepted: true });
    await expect.poll(() => status()).toMatch(/^Could not confirm your report was received\./);
    expect(one<HTMLTextAreaElement>("dialog textarea").value).toBe("Look at it.");

    // A plain value instead of a promise, which an adapter may also return.
    submit.mockReturnValueOnce({ accepted: true, receiptId: "r1" });
    one<HTMLButtonElement>("dialog [type=submit]").click();
    await expect.poll(() => status()).toMatch(/^Report received\./);
    const [first, second] = submit.mock.calls.map(([report]) => report.requestId);
    expect(first).toBe(second);
    one<HTMLButtonElement>("dialog [data-close]").click();
    await expect.poll(() => document.activeElement).toBe(one(".content-report-button"));
  });

  it("is sent with the service's own name for its reason", async () => {
    const edge = vi.fn(async (_name: string, _action: string, _report: { reason: string }) => ({
      ok: true,
      report: { id: "r1" },
    }));
    // With a backend already published, the adapter uses it and doesn't set up a connection.
    Object.assign(window, { RerozoraBackend: { edge, user: () => null } });
    window.RerozoraContentReporting?.configure(serviceAdapter);
    await openWith("rights");
    await expect.poll(() => status()).toMatch(/^Report received\./);
    expect(edge.mock.lastCall?.[2].reason).toBe("copyright_ip");
  });

  it("fails if there is no answer within 15 seconds", async () => {
    // Must come before the report is sent, so that the time limit runs on the fake clock. The two
    // steps reach 14.9 and 15.1 seconds, just before and after the limit.
    vi.useFakeTimers();
    submit.mockReturnValue(new Promise(() => {}));
    await openWith("rights");
    await vi.advanceTimersByTimeAsync(14_900);
    expect(status()).toBe("Sending report…");
    await vi.advanceTimersByTimeAsync(200);
    expect(status()).toMatch(/^Could not confirm/);
  });

  it("can't be sent about a sample, and the dialog says so", () => {
    // Opened directly, without a button. The id isn't a UUID and an adapter is set, so the dialog
    // points to Support.
    window.RerozoraContentReporting?.open({ ...content, id: "sample-1" });
    expect(status()).toMatch(/Support/);
    expect(one<HTMLButtonElement>("dialog [type=submit]").disabled).toBe(true);
  });
});
