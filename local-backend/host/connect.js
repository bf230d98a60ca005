/**
 * Runs first on every page, and connects the members among themselves for whoever is signed in. The development and the
 * preview server add it to what they show; a site that is built gets it from its operator (README.md). The braces keep
 * its names out of the way of the page's other scripts.
 */
{
  /** A part of the production service's address, which is never connected. Here that is every hosted one. */
  const productionReference = ".supabase.co";

  window.RerozoraFrontendConfig = { ...window.RerozoraFrontendConfig, productionReference, socialHost: true };

  /** Whom the layer is connected for, or will be in a moment. */
  let member = null;
  /** For whom it was connected last. */
  let last = null;

  async function follow() {
    // The last two are on the pages that show members.
    const { RerozoraBackend: backend, RerozoraSocialHost: host, RerozoraSocialData: data } = window;
    const now = backend?.user()?.id ?? null;
    if (!host || now === member) return;
    if (member) host.disconnect();
    member = now;
    if (!now) return;
    try {
      await host.configure({ client: backend.sb, environment: "staging", serverPoliciesVerified: true });
      if (member !== now) return;
      // Whoever comes back finds the conversation that they had open.
      if (last && last !== now) data?.sessionChanged();
      last = now;
    } catch (failure) {
      console.warn("The members' pages could not be connected.", failure);
      // Tried again once the connection is back.
      if (member === now) member = null;
    }
  }

  for (const event of ["rerozora:session", "online"]) window.addEventListener(event, follow);
  document.addEventListener("DOMContentLoaded", () => window.RerozoraBackend?.ready.then(follow, () => {}));
}
