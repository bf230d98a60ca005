import { pageAddress } from "../../kit/address";
import { draw, html } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { findPublished } from "../../kit/publish";
import { messageOf } from "../../kit/read";
import { perMember } from "../per-member";
import { signInAddress } from "../sign-in-addresses";

const VIEWS = ["contact", "tickets", "ticket"];

/**
 * Draws the views of the support page that only members can see. The rest of the page is public and isn't drawn here.
 */
export function supportTickets(): void {
  const content = document.getElementById("support-content");
  const { searchParams } = new URL(location.href);
  const view = searchParams.get("view") ?? "";
  if (!content || !VIEWS.includes(view)) return;
  window.addEventListener("hashchange", follow);
  follow();

  draw(
    content,
    html`
      <a data-control="back" class="back support-back" href="${pageAddress("support")}" aria-label="Back to Support">
        ‹
      </a>
      <section></section>
    `,
  );
  const section = partOf(content, "section");
  const id = view === "ticket" ? (searchParams.get("id") ?? "") : "";
  perMember(async () => {
    section.replaceChildren();
    try {
      await findPublished("RerozoraConnectedUI")?.support?.(section, view === "contact" ? "contact" : "tickets", id);
    } catch (failure) {
      section.textContent = messageOf(failure, "This request could not be confirmed. Please try again.");
    }
  });
}

/**
 * The ticket screens link to each other by hash. On this page each screen has its own address, which replaces the hash
 * without a new step in the browser's history.
 */
function follow(): void {
  const address = routeAddress(location.hash);
  if (address) location.replace(address);
}

function routeAddress(hash: string): string | null {
  const [, area, view, id] = hash.split("/");
  if (area === "auth") return signInAddress();
  if (area !== "support") return null;
  return id ? pageAddress("support", { view: "ticket", id }) : pageAddress("support", { view: view || "tickets" });
}
