import { nextFrame, pause, whenPageIsSetUp, whenPageRestored, withTimeout } from "../kit/wait";

declare global {
  interface Window {
    /** A timer that the page's head starts. It shows the page after three seconds, whatever happens. */
    __sorStartupFallback?: ReturnType<typeof setTimeout>;
  }
}

/** Shows the page once its fonts, icons and visible pictures are ready. */
export function startupReady(): void {
  let revealed = false;
  const reveal = () => {
    if (revealed) return;
    revealed = true;
    document.documentElement.classList.remove("sor-starting");
    clearTimeout(window.__sorStartupFallback);
    performance.mark("rerozora-ui-ready");
  };
  whenPageRestored(reveal);
  whenPageIsSetUp(() => void waitForContent().then(reveal, reveal));
}

async function waitForContent(): Promise<void> {
  await Promise.race([document.fonts?.ready, pause(600)]);
  await waitForFrames(3);
  const pictures = Array.from(document.images).filter(isInView);
  const decoded = Promise.allSettled(pictures.map((picture) => picture.decode?.()));
  await withTimeout(decoded, 900, () => undefined);
  await waitForFrames(2);
}

async function waitForFrames(count: number): Promise<void> {
  for (let frame = 0; frame < count; frame += 1) await nextFrame();
}

/**
 * Asks about `content-visibility` first: to measure a picture in a card that isn't rendered yet, the browser would
 * render the card and load its cover.
 */
function isInView(picture: HTMLImageElement): boolean {
  if (picture.checkVisibility?.({ contentVisibilityAuto: true }) === false) return false;
  const { width, height, top, bottom } = picture.getBoundingClientRect();
  return width > 0 && height > 0 && bottom > 0 && top < window.innerHeight;
}
