/**
 * Tells whether a response is still wanted. `begin` starts a turn and ends all earlier ones. It returns a function that
 * says whether this turn is still the latest.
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
