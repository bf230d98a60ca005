/**
 * Scripts draw the tabs, the logo and the buttons beside it, and ask the backend. Named in the head, the pictures and the
 * connection come while the scripts do, so that a page that is ready needn't wait for them. Not so the faces: the styles
 * name them soon enough, and earlier they would only hold the scripts up.
 */
export function earlyLinks(root: string, markup: string, settings: Record<string, unknown>): string {
  const holds = (name: string) => markup.includes(`class="${name}"`);
  const logo = settings.VITE_DISTRIBUTION === "play" ? "rerozora-logo-teal-supplied" : "rerozora-logo-gateway";
  const pictures: string[] = [];
  if (holds("auth-app")) pictures.push(logo, "rerozora-wordmark-supplied");
  if (holds("bottom-nav")) pictures.push(logo, ...TABS_AND_BUTTONS);

  const links = pictures.map((picture) => `rel="preload" as="image" href="${root}assets/${picture}.png"`);
  if (settings.VITE_BACKEND_URL) links.unshift(`rel="preconnect" crossorigin href="${settings.VITE_BACKEND_URL}"`);
  return links.map((link) => `\n    <link ${link}>`).join("");
}

const TABS_AND_BUTTONS = [
  "home",
  "library",
  "create",
  "my_rps",
  "profile",
  "search",
  "notifications",
  "header_app_options",
].map((key) => `rerozora-icons/compact/${key}`);
