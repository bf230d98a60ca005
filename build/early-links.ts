/**
 * What the page asks for only once its scripts run: the backend, and on the sign-in page the pictures that are drawn
 * there. Named in the head, they come meanwhile. Not so the faces: the styles name them soon enough, and earlier they
 * would only hold the scripts up.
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
