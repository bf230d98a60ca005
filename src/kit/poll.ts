/** Asks repeatedly until there is an answer. Returns undefined if the last attempt has none either. */
export async function poll<Answer>(
  { times, every, sleep }: { times: number; every: number; sleep: (ms: number) => Promise<void> },
  ask: (time: number) => Promise<Answer | undefined>,
): Promise<Answer | undefined> {
  for (let time = 1; time <= times; time += 1) {
    await sleep(every);
    const answer = await ask(time);
    if (answer !== undefined) return answer;
  }
  return undefined;
}
