/** A list of listeners. If one of them throws, the others are still called. */
export function listeners<News>() {
  const all = new Set<{ listen: (news: News) => void }>();
  return {
    notify(news: News): void {
      for (const { listen } of [...all]) {
        try {
          listen(news);
        } catch (failure) {
          reportError(failure);
        }
      }
    },
    /** Returns a function that removes the listener. */
    subscribe(listen: (news: News) => void): () => void {
      const listener = { listen };
      all.add(listener);
      return () => void all.delete(listener);
    },
  };
}
