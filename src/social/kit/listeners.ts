/** Whoever wants to hear of changes. A listener that fails keeps them from nobody else. */
export function listeners<News>() {
  const all = new Set<{ listen: (news: News) => void }>();
  return {
    tell(news: News): void {
      for (const { listen } of [...all]) {
        try {
          listen(news);
        } catch (failure) {
          reportError(failure);
        }
      }
    },
    /** What it answers ends that. */
    hear(listen: (news: News) => void): () => void {
      const listener = { listen };
      all.add(listener);
      return () => void all.delete(listener);
    },
  };
}
