/**
 * Connects the social layer for the signed-in member. It runs before the other scripts of each page. The development
 * and preview servers add it to their pages; a built site gets it from its operator (README.md). The braces keep its
 * names separate from those of the other scripts.
 */
{
  /** Part of the production service's address, to which no host may connect. Here that means every hosted service. */
  const productionReference = ".supabase.co";

  window.RerozoraFrontendConfig = { ...window.RerozoraFrontendConfig, productionReference, socialHost: true };

  /** The member for whom the layer is connected, or is being connected. */
  let member = null;
  /** The member for whom it was connected last. */
  let last = null;

  async function follow() {
    // `host` and `data` exist only on pages that show members.
    const { RerozoraBackend: backend, RerozoraSocialHost: host, RerozoraSocialData: data } = window;
    const now = backend?.user()?.id ?? null;
    if (!host || now === member) return;
    if (member) host.disconnect();
    member = now;
    if (!now) return;
    try {
      await host.configure({ client: backend.sb, environment: "staging", serverPoliciesVerified: true });
      if (member !== now) return;
      // Only for another member. One who signs in again keeps the conversation that they had open.
      if (last && last !== now) data?.sessionChanged();
      last = now;
    } catch (failure) {
      console.warn("The members' pages could not be connected.", failure);
      // Lets the next call of `follow` try again, for instance when the connection is back.
      if (member === now) member = null;
    }
  }

  for (const event of ["rerozora:session", "online"]) window.addEventListener(event, follow);
  document.addEventListener("DOMContentLoaded", () => window.RerozoraBackend?.ready.then(follow, () => {}));
}
