import { resolve } from "node:path";
import { defineConfig } from "vite";
import { checkedSettings } from "./build/checked-settings";
import { contentPolicy } from "./build/content-policy";
import { hostScript } from "./build/host-script";
import { leanClient } from "./build/lean-client";
import { missingPages } from "./build/missing-pages";
import { pageIcons } from "./build/page-icons";
import { pageFiles, pageFrames } from "./build/pages";
import { sharedStylesFirst } from "./build/shared-styles";
import { serviceWorker } from "./build/worker";
import { writtenTexts } from "./build/written-texts";
import { developmentHost } from "./local-backend/host/plugin";
import { localBackend } from "./local-backend/plugin";

const pages = resolve(import.meta.dirname, "pages");

/**
 * `npm run build` makes the site for the hosted service, by the settings of a `.env` file. All else that runs
 * here keeps to the local backend, since tests sign up members, and to a folder of its own, or what they need
 * would be published.
 */
const isForService = process.env.FOR_SERVICE === "yes";
// Another folder lets two builds stand side by side.
const site = resolve(import.meta.dirname, process.env.SITE_FOLDER ?? (isForService ? "dist" : "node_modules/.site"));

const SHARED_ROOMS =
  /node_modules|src[\\/](kit|page|backend|service|infrastructure|chrome|founder|device|account(?![\\/]look)|library[\\/]device-rps|social[\\/]mounts)[\\/]/;
const STORIES = /src[\\/](library|starting|discovery)[\\/]/;

const hasDesktop = process.platform !== "linux" || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);

export default defineConfig({
  root: pages,
  base: "./",
  publicDir: resolve(import.meta.dirname, "public"),
  envDir: isForService && import.meta.dirname,
  plugins: [
    checkedSettings(isForService ? ["VITE_BACKEND_URL", "VITE_BACKEND_KEY"] : []),
    writtenTexts(),
    leanClient(),
    pageFrames(pages),
    pageIcons(),
    sharedStylesFirst(),
    hostScript(),
    contentPolicy(),
    missingPages(pages),
    localBackend(),
    developmentHost(),
    serviceWorker(),
  ],
  server: { port: 4400, open: hasDesktop && "/home.html", fs: { allow: [import.meta.dirname] } },
  preview: { port: 4401 },
  build: {
    outDir: site,
    emptyOutDir: true,
    // Next to public/assets, whose names the pages rely on.
    assetsDir: "code",
    modulePreload: { polyfill: false },
    rolldownOptions: {
      input: pageFiles(pages),
      // What most pages load comes in one file, and not in twenty that wait for one another on a slow line.
      output: {
        codeSplitting: {
          groups: [
            { name: "app", test: SHARED_ROOMS, minShareCount: 4 },
            { name: "stories", test: STORIES, minShareCount: 3 },
            // What a page asks for later by itself stays apart.
            {
              name: "talk",
              test: /src[\\/](conversation[\\/]|texting[\\/](?!gate)|kit[\\/](sending-line|serial-queue))/,
              minShareCount: 2,
              tags: ["$initial"],
            },
            { name: "chat", test: /src[\\/]rp-chat-v2[\\/](?!features)/, minShareCount: 2, tags: ["$initial"] },
          ],
        },
      },
    },
  },
});
