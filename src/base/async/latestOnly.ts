/**
 * Tells whether a response is still wanted. `begin` starts a turn and ends all earlier ones. The function that it
 * returns stays true until the next `begin`.
 *
 *     const isLatest = turns.begin();
 *     const quote = await readQuote(amount);
 *     if (isLatest()) show(quote);
 */
export function createLatestOnly() {
  let latest = 0;
  return {
    begin(): () => boolean {
      const turn = ++latest;
      return () => turn === latest;
    },
  };
}
