/** The task for one call after another, in their order. A failed one holds up nobody. */
export function oneByOne<Args extends unknown[], T>(
  task: (...args: Args) => Promise<T>,
): (...args: Args) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return (...args) => {
    const turn = last.then(() => task(...args));
    last = turn.catch(() => undefined);
    return turn;
  };
}
