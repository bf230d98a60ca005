/*
 * Opens each address in the list of promised names and waits until the names promised for it exist
 * on the page's window.
 */
import { PROMISED_NAMES } from "../src/kit/promised-names";
import { expect, test } from "./lived";

const hasHelpCenter = process.env.VITE_HELP_CENTER === "on";

test("the site's host finds every promised name on its page", async ({ page, backend, member }) => {
  test.slow();
  const rpId = await backend.newRp(member);
  for (const [address, promised] of Object.entries<readonly string[]>(PROMISED_NAMES)) {
    // Addresses without v2/index.html contain nothing to replace and are opened as they are.
    await page.goto(address.replace("v2/index.html", `v2/index.html?rp=${rpId}`), { waitUntil: "domcontentloaded" });
    const names = promised.filter((name) => hasHelpCenter || name !== "RerozoraHelpContent");
    const missing = () => page.evaluate((all) => all.filter((name) => !(name in window)), names);
    await expect.poll(missing, { message: address }).toEqual([]);
  }
});
