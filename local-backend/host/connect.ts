/**
 * Runs first on every page that the development and the preview server show, and connects the social layer for whoever is
 * signed in. Built pages know nothing of it: there a host of the installation does the same.
 */
import type {} from "../../src/page/standard-page";
import type {} from "../../src/social/host";

// Only the stand-in on this machine is no hosted project.
const HOSTED = ".supabase.co";
Object.assign(window, {
  RerozoraFrontendConfig: { ...window.RerozoraFrontendConfig, productionReference: HOSTED, socialHost: true },
});

/** Whom the layer is connected for, or will be in a moment. */
let member: string | null = null;
/** For whom it was connected last. */
let last: string | null = null;

async function follow(): Promise<void> {
  const { RerozoraBackend: backend, RerozoraSocialHost: host } = window;
  const now = backend?.user()?.id ?? null;
  if (!backend || !host || now === member) return;
  if (member) host.disconnect();
  member = now;
  if (!now) return;
  try {
    await host.configure({ client: backend.sb, environment: "development", serverPoliciesVerified: true });
    if (member !== now) return;
    // Whoever comes back finds the conversation that they had open.
    if (last && last !== now) window.RerozoraSocialData?.sessionChanged();
    last = now;
  } catch (failure) {
    console.warn("The social layer could not be connected.", failure);
    if (member === now) member = null;
  }
}

window.addEventListener("rerozora:session", () => void follow());
window.addEventListener("online", () => void follow());
document.addEventListener("DOMContentLoaded", () => void window.RerozoraBackend?.ready.then(follow, () => {}));
