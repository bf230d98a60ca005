/**
 * What a page shows first would be found late: faces through its styles, pictures and the backend through its scripts.
 * Named in the head, they come together with these, and a page that is ready needn't wait for them.
 */
export function earlyLinks(root: string, markup: string, settings: Record<string, unknown>, isBuilt: boolean): string {
  const holds = (name: string) => markup.includes(`class="${name}"`);
  const isEntrance = holds("auth-app");
  const logo = settings.VITE_DISTRIBUTION === "play" ? "rerozora-logo-teal-supplied" : "rerozora-logo-gateway";

  const faces = ["figtree/files/figtree-latin-wght-normal"];
  faces.push(isEntrance ? "literata/files/literata-latin-wght-italic" : "literata/files/literata-latin-wght-normal");
  const pictures: string[] = [];
  if (isEntrance) pictures.push(logo, "rerozora-wordmark-supplied");
  if (holds("bottom-nav")) pictures.push(logo, ...TABS_AND_BUTTONS);

  const links = pictures.map((picture) => `rel="preload" as="image" href="${root}assets/${picture}.png"`);
  // The development server has the faces at another address.
  for (const face of isBuilt ? faces : []) {
    links.unshift(
      `rel="preload" as="font" crossorigin href="${root}../node_modules/@fontsource-variable/${face}.woff2"`,
    );
  }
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
