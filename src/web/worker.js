/* global RELEASE, SHELL, SECRETS: the build writes them before this file. */

const NAME = `rerozora-web-${RELEASE}`;
const SCOPE = self.registration.scope;
const STATIC = /\.(css|m?js|png|jpe?g|webp|svg|woff2?)$/i;

self.addEventListener("install", (event) => {
  const filled = caches.open(NAME).then((cache) => cache.addAll(SHELL.map((file) => new URL(file, SCOPE).href)));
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
  if (request.mode === "navigate" || request.destination === "document") {
    event.respondWith(
      page(
        event,
        SECRETS.some((name) => address.searchParams.has(name)),
      ),
    );
  } else if (STATIC.test(address.pathname)) event.respondWith(file(event));
});

/** From the network; without it as it was last seen, or the page that says so. One that signs somebody in is nobody's to keep. */
async function page(event, isSecret) {
  try {
    const answer = await fetch(event.request);
    // What stands behind the # can be a secret too, and makes no other page.
    if (answer.ok && !isSecret) event.waitUntil(keep(event.request.url.replace(/#.*/, ""), answer.clone()));
    return answer;
  } catch {
    return (await caches.match(event.request, { ignoreVary: true })) ?? offlinePage();
  }
}

/** It answers for addresses in any folder: its own links and pictures begin where the site does. */
async function offlinePage() {
  const stored = await caches.match(new URL("offline.html", SCOPE).href);
  const text = (await stored.text()).replaceAll('"./', `"${SCOPE}`);
  return new Response(text, { headers: { "Content-Type": "text/html; charset=utf-8" } });
}

/** At once from the device, and renewed for the next time. */
async function file(event) {
  const cache = await caches.open(NAME);
  const known = await cache.match(event.request, { ignoreVary: true });
  const renewed = fetch(event.request).then((answer) => {
    if (answer.ok) event.waitUntil(keep(event.request, answer.clone()));
    return answer;
  });
  if (!known) return renewed;
  event.waitUntil(renewed.catch(() => {}));
  return known;
}

const keep = async (request, answer) => (await caches.open(NAME)).put(request, answer);
