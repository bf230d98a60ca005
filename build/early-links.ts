/**
 * Adds links to the page's head, so that the browser requests some things before the scripts run: the backend, and the
 * pictures that the sign-in page draws. Fonts aren't included. The styles request them early enough, and even earlier
 * they would delay the scripts.
 */
export function earlyLinks(root: string, markup: string, settings: Record<string, unknown>): string {
  const pictures = markup.includes('class="auth-app"')
    ? [logoOf(settings), "assets/rerozora-wordmark-supplied.svg"]
    : [];
  const links = pictures.map((picture) => `rel="preload" as="image" href="${root}${picture}"`);
  if (settings.VITE_BACKEND_URL) links.unshift(`rel="preconnect" crossorigin href="${settings.VITE_BACKEND_URL}"`);
  return links.map((link) => `\n    <link ${link}>`).join("");
}

/** The logo of the distribution that is being built, from the app's root folder. */
export function logoOf({ VITE_DISTRIBUTION: distribution }: Record<string, unknown>): string {
  return `assets/rerozora-logo-${distribution === "play" ? "teal-supplied" : "gateway"}.svg`;
}
