import "./library-page.css";
import type { ContentItem } from "../backend/transport/records";
import { partner, publish } from "../kit/publish";
import { start } from "../starting/start-rp";
import { wantedStart } from "../starting/wanted-start";
import { cataloguePage } from "./catalogue-page";
import { homePage } from "./home-page";
import { myRpsPage } from "./my-rps-page";
import { preview } from "./preview";
import { emptyShelf } from "./shelf";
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
      start: typeof start;
    };
  }
}

/** Shows the stories on Library, Search, Home and My RPs. The page's markup tells which of these pages it is. */
export function liveLibrary(): void {
  const backend = partner("RerozoraBackend");
  if (!backend) return;
  const shelf = emptyShelf();
  publish("RerozoraLiveLibrary", {
    active: true,
    get items() {
      return shelf.items;
    },
    render: () => shelf.render(),
  });
  publish("RerozoraMobileContent", { card: storyCards.single, preview, start });

  const [grid, stories, rps] = ["story-grid", "home-stories", "rp-list"].map((id) => document.getElementById(id));
  if (grid) cataloguePage(backend, shelf, grid);
  else if (stories) void homePage(backend, shelf, stories);
  else if (rps) myRpsPage(backend, rps);
  if (grid || stories) wantedStart();
}
