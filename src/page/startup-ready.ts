import { nextFrame, pause, whenBroughtBack, whenPageIsSetUp, withTimeout } from "../kit/wait";

declare global {
  interface Window {
    /** Shows the page after three seconds, whatever happens; started in the page's head. */
    __sorStartupFallback?: ReturnType<typeof setTimeout>;
  }
}

/** Reveals the page once its fonts, decorators and visible pictures have settled. */
export function startupReady(): void {
  let revealed = false;
  const reveal = () => {
    if (revealed) return;
    revealed = true;
    document.documentElement.classList.remove("sor-starting");
    clearTimeout(window.__sorStartupFallback);
    performance.mark("rerozora-ui-ready");
  };
  whenBroughtBack(reveal);
  whenPageIsSetUp(() => void settled().then(reveal, reveal));
}

/** Runs once the page shows, at once when it does already: what is hidden can't take the focus. */
export function whenRevealed(run: () => void): void {
  const root = document.documentElement;
  const hidden = () => root.classList.contains("sor-starting");
  if (!hidden()) {
    run();
    return;
  }
  const observer = new MutationObserver(() => {
    if (hidden()) return;
    observer.disconnect();
    run();
  });
  observer.observe(root, { attributeFilter: ["class"] });
}

async function settled(): Promise<void> {
  await Promise.race([document.fonts?.ready, pause(600)]);
  await frames(3);
  const pictures = Array.from(document.images).filter(isInView);
  const decoded = Promise.allSettled(pictures.map((picture) => picture.decode?.()));
  await withTimeout(decoded, 900, () => undefined);
  await frames(2);
}

async function frames(count: number): Promise<void> {
  for (let frame = 0; frame < count; frame += 1) await nextFrame();
}

function isInView(picture: HTMLImageElement): boolean {
  const { width, height, top, bottom } = picture.getBoundingClientRect();
  return width > 0 && height > 0 && bottom > 0 && top < window.innerHeight;
}
