/*
 * Reads policies, fills in requests, chooses cookies and searches for help as a visitor or member
 * would. Several tests keep a second tab open, because a choice or a sign-out in one tab has to
 * show in the other without a reload. Others check that typed text and earlier choices survive
 * when leaving or saving fails.
 */
import { expect, openPage, test } from "./fixtures";

const CENTRE = "/legal-center/index.html";

test("a visitor reads a policy in both languages and finds the right contact", async ({ page }) => {
  await page.goto("/legal.html?doc=privacy#anywhere");
  // The old address leads to the legal centre and keeps the document, while the fragment is
  // dropped: nothing may follow `doc=privacy`.
  await expect(page).toHaveURL(/legal-center\/index\.html\?doc=privacy$/);
  await expect(page).toHaveTitle("REROZORA · Privacy Policy");
  await page.getByRole("link", { name: "Português" }).click();
  await expect(page).toHaveTitle("REROZORA · Política de Privacidade do ZeduzuruRizi");
  await expect(page.getByRole("heading", { name: "Documentos legais" })).toBeVisible();

  // Capitals show that the search ignores case.
  await page.getByRole("searchbox", { name: "Pesquisar documentos" }).fill("REEMBOLSOS");
  const list = page.getByRole("navigation", { name: "Documentos legais" });
  await expect(list.getByRole("link")).toHaveCount(1);
  await list.getByRole("link").click();
  await expect(page).toHaveURL(/lang=pt&doc=refunds$/);

  await page.getByRole("link", { name: "Todos os pedidos e apoio" }).click();
  await page.getByRole("link", { name: "Eliminar a minha conta" }).click();
  await expect(page.getByRole("link", { name: "Contactar por email: legal@rerozora.example" })).toBeVisible();
});

test("leaving a half-written request asks first, and sending it by mail doesn't", async ({ page }) => {
  const asked: string[] = [];
  // Without a listener, Playwright would dismiss dialogs unseen. Dismissing the question about
  // leaving means staying on the page.
  page.on("dialog", (dialog) => {
    asked.push(dialog.type());
    void dialog.dismiss();
  });
  await page.goto(`${CENTRE}?request=complaint`);
  const reason = page.getByRole("textbox", { name: "Reason and description" });
  await reason.fill("Charged twice.");
  const mail = page.getByRole("link", { name: "Contact by email" });
  // The link carries the typed text, encoded: “Charged twice.” becomes `Charged%20twice.` in the
  // body.
  await expect(mail).toHaveAttribute("href", /subject=Formal%20Complaint&body=.*Charged%20twice\./);
  await mail.click();
  expect(asked).toEqual([]);
  // The dismissed question stops this navigation, so the click must not wait for it.
  await page.getByRole("link", { name: "Português" }).click({ noWaitAfter: true });
  await expect.poll(() => asked).toEqual(["beforeunload"]);
  await expect(reason).toHaveValue("Charged twice.");
  // An empty field has nothing to lose. If the page still asked, the dialog would be dismissed
  // again and the Portuguese heading would not appear.
  await reason.clear();
  await page.getByRole("link", { name: "Português" }).click();
  await expect(page.getByRole("heading", { name: "Reclamação formal" })).toBeVisible();
});

test("an address with an unknown document says so, and an unknown request leads to General Support", async ({
  page,
}) => {
  // Every plain object inherits a `constructor`, so a careless lookup by name would find something
  // here instead of nothing.
  await page.goto(`${CENTRE}?doc=constructor`);
  await expect(page.getByRole("heading", { name: "Document not found" })).toBeVisible();
  await page.goto(`${CENTRE}?request=constructor`);
  await expect(page.getByRole("heading", { name: "General Support" })).toBeVisible();
});

test("choices about cookies are kept, and a refused withdrawal says what still applies", async ({ page, context }) => {
  await page.goto(`${CENTRE}?view=cookies`);
  await page.getByRole("button", { name: "Accept optional" }).click();
  await expect(page.getByText("Your preferences have been saved.")).toBeVisible();
  await page.reload();
  await expect(page.getByRole("checkbox", { name: "Analytics" })).toBeChecked();

  const other = await context.newPage();
  await other.goto(`${CENTRE}?view=cookies`);
  await page.getByRole("button", { name: "Reject optional" }).click();
  // This tab isn't reloaded: it has to follow the choice made in the first one, and the next two
  // steps check the opposite direction.
  await expect(other.getByRole("checkbox", { name: "Analytics" })).not.toBeChecked();
  await other.getByRole("button", { name: "Accept optional" }).click();
  await expect(page.getByRole("checkbox", { name: "Analytics" })).toBeChecked();

  // The optional cookies are accepted at this point. With storing broken in this page, the
  // withdrawal can't be kept, and the page must not claim that it was.
  await page.evaluate(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException("full", "QuotaExceededError");
    };
  });
  await page.getByRole("button", { name: "Reject optional / Withdraw consent" }).click();
  await expect(page.getByText("Your earlier choices still apply.")).toBeVisible();
});

test("a member finds a short answer, and their own safety record in place of an appeal form", async ({
  page,
  context,
  member: _signedIn,
}) => {
  await openPage(page, "/support.html");
  const search = page.getByRole("searchbox", { name: "Search help topics" });
  // The topic's title doesn't contain this word, so the search has to look further than titles.
  await search.fill("retry");
  const topics = page.locator(".popular-topics a");
  await expect(topics).toHaveText(["Troubleshooting"]);
  await topics.click();
  await page.getByText("Troubleshooting").click();
  await expect(page.getByText("Your message won’t be lost")).toBeVisible();

  // Stays open until the end, to show that a sign-out in the other tab also takes the record off
  // this one.
  const record = await context.newPage();
  await record.goto(`${CENTRE}?request=appeal`);
  await expect(record.getByText("No safety strikes are recorded for your account.")).toBeVisible();

  // After a sign-out, the next person sees neither the safety record nor the search.
  await openPage(page, "/support.html");
  // Typed again, so that there is something for the sign-out to clear.
  await search.fill("retry");
  await page.evaluate(() => window.RerozoraBackend?.signOut({ scope: "local" }));
  await expect(search).toHaveValue("");
  await expect(record.getByRole("link", { name: "Sign in to view your private safety status" })).toBeVisible();
});
