import type { Page } from "@playwright/test";

/**
 * Measures how long the page's main thread works, from the member's action until the next frame is drawn. Time that
 * other programs take doesn't count, so a busy machine gives the same figures.
 */
export async function mainThread(page: Page) {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Performance.enable", { timeDomain: "threadTicks" });
  const read = async () => {
    const { metrics } = await devtools.send("Performance.getMetrics");
    return new Map(metrics.map(({ name, value }) => [name, value * 1000]));
  };
  return {
    async during(what: string, act: () => Promise<void>): Promise<string> {
      const before = await read();
      await act();
      const after = await read();
      const spent = (name: string) => Math.round((after.get(name) ?? 0) - (before.get(name) ?? 0));
      const [all, script, style, layout] = [
        "TaskDuration",
        "ScriptDuration",
        "RecalcStyleDuration",
        "LayoutDuration",
      ].map(spent);
      return `${String(all).padStart(5)} ms  ${what} (script ${script}, style ${style}, layout ${layout})`;
    },
  };
}

/**
 * Prepares a plain page with the same elements and styles, but without any of the page's own work. The returned
 * function shows it, so that this can be measured.
 */
export async function showPlainly(page: Page, selector: string): Promise<() => Promise<void>> {
  const address = await page.evaluate(plainPage, selector);
  return () => page.evaluate(showPlainPage, address);
}

function plainPage(selector: string): string {
  const shown = document.querySelector(selector);
  if (!shown) throw new Error(`The page shows no ${selector}.`);
  const plain = document.implementation.createHTMLDocument();
  for (const style of document.querySelectorAll<HTMLLinkElement>("link[rel=stylesheet]")) {
    const copy = plain.createElement("link");
    copy.rel = "stylesheet";
    copy.href = style.href;
    plain.head.append(copy);
  }
  plain.body.append(shown.cloneNode(true));
  return URL.createObjectURL(new Blob([plain.documentElement.outerHTML], { type: "text/html" }));
}

async function showPlainPage(address: string): Promise<void> {
  const frame = document.createElement("iframe");
  frame.style.cssText = "position: fixed; inset: 0; inline-size: 100vw; block-size: 100vh; border: 0";
  frame.src = address;
  const loaded = new Promise((done) => frame.addEventListener("load", done, { once: true }));
  document.body.append(frame);
  await loaded;
  await new Promise<void>((done) => requestAnimationFrame(() => setTimeout(done)));
  frame.remove();
}
