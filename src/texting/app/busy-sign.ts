/** Says "Loading…" when something that the member has started takes longer than a moment. */
export interface BusySign {
  during(work: unknown): void;
}

const SLOW = 150;

export function busySign(): BusySign {
  const sign = document.createElement("p");
  sign.className = "tx-busy";
  sign.setAttribute("role", "status");
  document.body.append(sign);
  // Holds the work itself, so that one piece finishing leaves the sign up while another is still
  // slow.
  const slow = new Set<unknown>();
  const draw = () => {
    sign.textContent = slow.size > 0 ? "Loading…" : "";
  };
  return {
    during(work) {
      if (!(work instanceof Promise)) return;
      const timer = setTimeout(() => {
        slow.add(work);
        draw();
      }, SLOW);
      // Runs on success and failure alike. Work that settles before the timer fires never shows
      // the sign.
      const done = () => {
        clearTimeout(timer);
        slow.delete(work);
        draw();
      };
      work.then(done, done);
    },
  };
}
