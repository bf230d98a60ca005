/* global RELEASE, SHELL: the build writes them before this file. */

const NAME = `rerozora-web-${RELEASE}`;
const SCOPE = self.registration.scope;
const STATIC = /\.(css|m?js|png|jpe?g|webp|svg|woff2?)$/i;

self.addEventListener("install", (event) => {
  // Without "error", a page that the server redirects to would be kept in place of a file. Without "no-cache", the
  // browser's cache could return a file of the last release.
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
  // Calls to the service always go to the network, even if it shares the site's address.
  if (/^\/(auth|functions|rest|storage|realtime)\/v1\/|^\/__local\//.test(address.pathname)) return;
  if (request.mode === "navigate" || request.destination === "document") event.respondWith(loadPage(event));
  else if (STATIC.test(address.pathname)) event.respondWith(loadFile(event));
});

/**
 * Loads a page from the network. Without a connection, returns the page as it was last loaded, or the offline page.
 * Pages are kept without the query and the hash of their address: these don't change the page, and may hold a search or
 * a secret. `keepPage` removes them from the response as well.
 */
async function loadPage(event) {
  try {
    const answer = await fetch(event.request);
    if (answer.ok) event.waitUntil(keepPage(event.request.url.replace(/[?#].*/, ""), answer.clone()));
    return answer;
  } catch {
    return (await caches.match(event.request, { ignoreSearch: true, ignoreVary: true })) ?? offlinePage();
  }
}

const keepPage = (address, { body, status, headers }) => keep(address, new Response(body, { status, headers }));

/** The offline page is shown at addresses in any folder, so its links have to start at the site's root. */
async function offlinePage() {
  const stored = await caches.match(new URL("offline.html", SCOPE).href);
  const text = (await stored.text()).replaceAll('"./', `"${SCOPE}`);
  return new Response(text, { headers: { "Content-Type": "text/html; charset=utf-8" } });
}

/**
 * Returns a file from the cache at once, and loads it again for the next time. Files under `code/` never change, since
 * they are named after their content.
 */
async function loadFile(event) {
  const cache = await caches.open(NAME);
  const known = await cache.match(event.request, { ignoreVary: true });
  if (known && event.request.url.startsWith(`${SCOPE}code/`)) return known;
  const renewed = fetch(event.request).then((answer) => {
    // If a file is missing, the server may return an error page or another page in its place.
    const isPage = answer.headers.get("Content-Type")?.includes("html");
    if (answer.ok && !isPage) event.waitUntil(keep(event.request, answer.clone()));
    return answer;
  });
  if (!known) return renewed;
  event.waitUntil(renewed.catch(() => {}));
  return known;
}

const keep = async (request, answer) => (await caches.open(NAME)).put(request, answer);
