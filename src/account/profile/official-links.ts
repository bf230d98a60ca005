import { installation } from "../../backend/frontend-config";
import { storedMember } from "../../backend/transport/session-storage";
import { assetAddress, isHttps, pageAddress } from "../../kit/address";
import { draw, html, type Markup } from "../../kit/html";
import { textOf } from "../../kit/read";

const NETWORKS = [
  ["discord", "Discord"],
  ["tiktok", "TikTok"],
  ["x", "X"],
] as const;

/**
 * The operator's website and social accounts. If the installation has no address for one, its button is disabled and
 * says so.
 */
export function drawOfficialLinks(): void {
  const { officialUrl, social } = installation();
  const website = document.querySelector<HTMLButtonElement>("#official-website");
  if (website && isHttps(officialUrl)) {
    website.disabled = false;
    website.removeAttribute("title");
    website.addEventListener("click", () => location.assign(textOf(officialUrl)));
  }
  const follow = document.querySelector(".follow-rerozora > div");
  if (follow) draw(follow, html`${NETWORKS.map(([key, name]) => networkLink(key, name, social?.[key]))}`);
}

/** The page's last button signs a member out, and leads a visitor to the sign-in. */
export function drawSignInOrOut(): void {
  const control = document.getElementById("sign-out");
  if (!control) return;
  const isMember = storedMember() !== null;
  control.textContent = isMember ? "Sign out" : "Sign in";
  control.dataset.control = isMember ? "sign-out" : "sign-in";
  control.onclick = isMember ? null : () => location.assign(pageAddress("auth"));
}

function networkLink(key: string, name: string, address: unknown): Markup {
  const face = html`<img src="${assetAddress(`social/${key}.svg`)}" width="28" height="28" alt=""><span>${name}</span>`;
  return isHttps(address)
    ? html`<a href="${textOf(address)}" target="_blank" rel="noopener noreferrer" aria-label="${name}">${face}</a>`
    : html`<button type="button" disabled title="Not open yet">${face}</button>`;
}
