import "./library-page.css";
import type { ContentItem } from "../backend/transport/records";
import { findPublished, publish } from "../kit/publish";
import { openStartDialog } from "../start-story/start-rp";
import { resumeWantedStart } from "../start-story/wanted-start";
import { cataloguePage } from "./catalogue-page";
import { homePage } from "./home-page";
import { noItemsYet } from "./library-loader";
import { myRpsPage } from "./my-rps-page";
import { preview } from "./preview";
import { storyCards } from "./story-card";

declare global {
  interface Window {
    /** The stories behind the page's grid, for components that filter them. */
    RerozoraLiveLibrary?: {
      readonly active: true;
      readonly items: readonly ContentItem[];
      render(): void;
    };
    /** For other components that show library items. */
    RerozoraMobileContent?: {
      card(item: ContentItem): HTMLElement;
      preview: typeof preview;
      start: typeof openStartDialog;
    };
  }
}

/** Shows the stories on Library, Search, Home and My RPs. The page's markup tells which of these pages it is. */
export function liveLibrary(): void {
  const backend = findPublished("RerozoraBackend");
  if (!backend) return;
  const loaded = noItemsYet();
  publish("RerozoraLiveLibrary", {
    active: true,
    get items() {
      return loaded.items;
    },
    render: () => loaded.render(),
  });
  publish("RerozoraMobileContent", { card: storyCards.drawCard, preview, start: openStartDialog });

  const [grid, stories, rps] = ["story-grid", "home-stories", "rp-list"].map((id) => document.getElementById(id));
  if (grid) cataloguePage(backend, loaded, grid);
  else if (stories) void homePage(backend, loaded, stories);
  else if (rps) myRpsPage(backend, rps);
  if (grid || stories) resumeWantedStart();
}
