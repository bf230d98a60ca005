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
 * `npm run build` builds the site for the hosted service, with the settings in a `.env` file. Everything else uses the
 * local backend, because tests sign up members. It also builds into a different folder, so that nothing that only tests
 * need is published.
 */
const isForService = process.env.FOR_SERVICE === "yes";
// `SITE_FOLDER` makes it possible to have two builds at the same time.
const site = resolve(import.meta.dirname, process.env.SITE_FOLDER || (isForService ? "dist" : "node_modules/.site"));

const SHARED_FOLDERS =
  /node_modules|src[\\/](kit|page|backend|service|infrastructure|chrome|founder|device|account(?![\\/]look)|library[\\/]device-rps|social[\\/]mounts)[\\/]/;
const STORIES = /src[\\/](library|start-story|discovery)[\\/]/;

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
    // Not "assets", which is the folder of `public/assets`: the pages rely on the names of the files there.
    assetsDir: "code",
    modulePreload: { polyfill: false },
    rolldownOptions: {
      input: pageFiles(pages),
      // Puts what most pages load into one file. On a slow connection, twenty files would wait for one another.
      output: {
        codeSplitting: {
          groups: [
            { name: "app", test: SHARED_FOLDERS, minShareCount: 4 },
            { name: "stories", test: STORIES, minShareCount: 3 },
            // Without the modules that a page loads later, which stay separate.
            {
              name: "talk",
              test: /src[\\/](chat-ui[\\/]|texting[\\/](?!gate)|kit[\\/](send-queue|serial-queue))/,
              minShareCount: 2,
              tags: ["$initial"],
            },
            { name: "chat", test: /src[\\/]rp-chat-v2[\\/](?!modules)/, minShareCount: 2, tags: ["$initial"] },
          ],
        },
      },
    },
  },
});
