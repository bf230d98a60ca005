/* global RELEASE, SHELL: the build writes them before this file. */

const NAME = `rerozora-web-${RELEASE}`;
const SCOPE = self.registration.scope;
const STATIC = /\.(css|m?js|png|jpe?g|webp|svg|woff2?)$/i;

self.addEventListener("install", (event) => {
  // Another page in the place of a file would stay there, and so would the last release's from the browser's own store.
  const files = SHELL.map((file) => new Request(new URL(file, SCOPE), { redirect: "error", cache: "no-cache" }));
  const filled = caches.open(NAME).then((cache) => cache.addAll(files));
  event.waitUntil(filled.then(() => self.skipWaiting()));
});

self.addEventListener("activate", (event) => {
  const cleared = caches
    .keys()
    .then((names) => names.filter((name) => name.startsWith("rerozora-web-") && name !== NAME))
    .then((old) => Promise.all(old.map((name) => caches.delete(name))));
  event.waitUntil(cleared.then(() => self.clients.claim()));
});

self.addEventListener("fetch", (event) => {
  const { request } = event;
  const address = new URL(request.url);
  if (request.method !== "GET" || !request.url.startsWith(SCOPE)) return;
  // The service answers for itself, also where it shares the site's address.
  if (/^\/(auth|functions|rest|storage|realtime)\/v1\/|^\/__local\//.test(address.pathname)) return;
  if (request.mode === "navigate" || request.destination === "document") event.respondWith(page(event));
  else if (STATIC.test(address.pathname)) event.respondWith(file(event));
});

/**
 * From the network; without it as it was last seen, or the page that says so. What stands behind the ? and the # makes no
 * other page, and may be a search or a secret: the page is kept without it, also in the answer's own address.
 */
async function page(event) {
  try {
    const answer = await fetch(event.request);
    if (answer.ok) event.waitUntil(keepPage(event.request.url.replace(/[?#].*/, ""), answer.clone()));
    return answer;
  } catch {
    return (await caches.match(event.request, { ignoreSearch: true, ignoreVary: true })) ?? offlinePage();
  }
}

const keepPage = (address, { body, status, headers }) => keep(address, new Response(body, { status, headers }));

/** It answers for addresses in any folder: its own links and pictures begin where the site does. */
async function offlinePage() {
  const stored = await caches.match(new URL("offline.html", SCOPE).href);
  const text = (await stored.text()).replaceAll('"./', `"${SCOPE}`);
  return new Response(text, { headers: { "Content-Type": "text/html; charset=utf-8" } });
}

/** At once from the device, and renewed for the next time. What the build named after its content never changes. */
async function file(event) {
  const cache = await caches.open(NAME);
  const known = await cache.match(event.request, { ignoreVary: true });
  if (known && event.request.url.startsWith(`${SCOPE}code/`)) return known;
  const renewed = fetch(event.request).then((answer) => {
    // In the place of a missing file may come a page that says so, or another one.
    const isPage = answer.headers.get("Content-Type")?.includes("html");
    if (answer.ok && !isPage) event.waitUntil(keep(event.request, answer.clone()));
    return answer;
  });
  if (!known) return renewed;
  event.waitUntil(renewed.catch(() => {}));
  return known;
}

const keep = async (request, answer) => (await caches.open(NAME)).put(request, answer);
