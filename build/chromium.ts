import sparticuz from "@sparticuz/chromium";

/**
 * The browser of the tests comes with the packages, so that a fresh machine needs nothing but Node. It is built for
 * 64-bit Linux; elsewhere the installed Chrome runs them. `CHROMIUM` names another one.
 */
export async function chromiumLaunch(): Promise<{ executablePath?: string; channel?: string; args: string[] }> {
  const args = ["--disable-quic", "--disable-background-networking", "--disable-component-update", "--disable-sync"];
  if (process.env.CHROMIUM) return { executablePath: process.env.CHROMIUM, args };
  if (process.platform === "linux" && process.arch === "x64") {
    return { executablePath: await sparticuz.executablePath(), args };
  }
  return { channel: "chrome", args };
}
