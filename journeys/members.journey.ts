/*
 * Checks the social pages while the conditions around them change: no host, no session, a sign-in,
 * a sign-out, and another member in the same tab. Sessions are changed through the browser context
 * or `window.RerozoraBackend` instead of a form, and the page's headings and handles show whether
 * it followed.
 */
import { expect, openPage, signInOn, test } from "./fixtures";

test("without a host, the pages say what has to be connected", async ({ page, backend }) => {
  // An empty script takes the host's place. The route has to be set before the first page opens,
  // and it stays, so the retry below can't connect either.
  await page.route("**/__host.js", (route) => route.fulfill({ contentType: "text/javascript", body: "" }));
  await openPage(page, "social.html?view=messages");
  await expect(page.getByRole("heading", { name: "Sign in to use Social" })).toBeVisible();
  await expect(page.getByRole("link", { name: "Log In / Sign Up" })).toBeVisible();
  await signInOn(page.context(), await backend.newMember());
  await page.reload();
  await expect(page.getByRole("heading", { name: "Social is not connected" })).toBeVisible();
  await page.getByRole("button", { name: "Retry Social connection" }).click();
  await page.getByRole("tab", { name: "Discover" }).click();
  // The tabs have to work without a connection: the address changes although the heading stays.
  await expect(page).toHaveURL(/view=discover/);
  await expect(page.getByRole("heading", { name: "Social is not connected" })).toBeVisible();
});

test("a conversation can be started from a community page, and its old link still opens it", async ({
  page,
  backend,
  member,
}) => {
  const ben = await backend.newMember({ name: "Ben Okafor" });
  await openPage(page, `community.html?user=${ben.handle}`);
  await page.getByRole("button", { name: "Message" }).click();
  await page.getByRole("button", { name: "Send request" }).click();
  await expect(page).toHaveURL(/social\.html\?view=thread&id=/);
  const [thread] = await backend.sql<{ id: string }>(
    "select id from zeduzururizi_social_threads where owner_user_id = $1",
    [member.id],
  );
  const before = await page.evaluate(() => history.length);
  await page.goto(`messages.html?thread=${thread?.id}`);
  await expect(page).toHaveURL(`social.html?view=thread&id=${thread?.id}`);
  // The old link may add one entry, not two. If its own address stayed in the history, going back
  // would lead to it and forward again.
  expect(await page.evaluate(() => history.length)).toBe(before + 1);

  await page.goto("community.html?user=nobody_of_that_name");
  await expect(page.getByText("Profile not found")).toBeVisible();
  await page.evaluate(() => window.RerozoraBackend?.signOut());
  await expect(page.getByText("Sign in with your REROZORA account to use this feature.")).toBeVisible();
});

test("a member who signs out is gone from the social pages at once, and the next one sees only themself", async ({
  page,
  backend,
  member,
}) => {
  await openPage(page, "social.html?view=discover");
  await expect(page.getByText(`@${member.handle}`)).toBeVisible();
  const connection = () => page.evaluate(() => window.RerozoraSocialData?.mode());
  expect(await connection()).toBe("live");
  await page.evaluate(() => window.RerozoraBackend?.signOut());
  // Asked once, without polling, so the mode has to be changed by the time the sign-out is done.
  expect(await connection()).toBe("disconnected");
  await expect(page.getByRole("heading", { name: "Sign in to use Social" })).toBeVisible();

  const cleo = await backend.newMember({ name: "Cleo Marsh" });
  await page.evaluate(
    ({ email, password }) => window.RerozoraBackend?.sb.auth.signInWithPassword({ email, password }),
    cleo,
  );
  await expect(page.getByText(`@${cleo.handle}`)).toBeVisible();
  // This comes after the new handle is visible, because a page that is still empty would pass as
  // well.
  await expect(page.getByText(`@${member.handle}`)).toHaveCount(0);
});
